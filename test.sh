#!/usr/bin/env bash
# Builds the plug-in with its tests and runs them all: on the code that ships, then once more under sanitizers.
set -euo pipefail
root=$(cd "$(dirname "$0")" && pwd)
source "$root/scripts/setup.sh"

setUp
build "QuorvaneTests QuorvaneSanitized QuorvaneBenchmark" -DQUORVANE_TESTS=ON -DQUORVANE_SANITIZE=ON

say "Running the tests"
ctest --test-dir "$releaseFolder" --output-on-failure --no-tests=error --parallel "$(getconf _NPROCESSORS_ONLN)" \
    || fail "Some tests did not pass: see above."
