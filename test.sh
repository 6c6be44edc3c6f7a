#!/usr/bin/env bash
# Builds the plug-in with its tests and runs them all: on the code that ships, then once more under sanitizers.
set -euo pipefail
root=$(cd "$(dirname "$0")" && pwd)
source "$root/scripts/setup.sh"

setUp libgtest-dev xauth xvfb
build "QuorvaneTests QuorvaneSanitized QuorvaneBenchmark QuorvaneWindowBenchmark QuorvaneEditorPictures" \
    -DQUORVANE_SANITIZE=ON

say "Running the tests"
# Some tests open the editor's window, on a display that nobody sees.
display=()
! command -v xvfb-run > /dev/null || display=(xvfb-run --auto-servernum)
${display[@]+"${display[@]}"} ctest --test-dir "$releaseFolder" --output-on-failure --no-tests=error \
    --parallel "$(getconf _NPROCESSORS_ONLN)" || fail "Some tests did not pass: see above."
