#!/usr/bin/env bash
# Builds Quorvane and puts it where every host looks for the user's own VST3 plug-ins.
set -euo pipefail
root=$(cd "$(dirname "$0")" && pwd)
source "$root/scripts/setup.sh"

setUp
build Quorvane_VST3

case "$(uname -s)" in
    Darwin) target="$HOME/Library/Audio/Plug-Ins/VST3" ;;
    *)      target="$HOME/.vst3" ;;
esac
say "Installing into $target"
mkdir -p "$target"
rm -rf "$target/Quorvane.vst3"
cp -R "$releaseFolder/Quorvane_artefacts/Release/VST3/Quorvane.vst3" "$target/" || fail "The bundle could not be copied."
echo "Quorvane is ready: start your host, or let it scan its plug-ins again."
