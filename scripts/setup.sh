# Sourced by install.sh and test.sh: puts what the build needs on this machine. A second run finds it all there.

buildFolder="$root/build"
releaseFolder="$buildFolder/release"
juceFolder="$buildFolder/juce"

say()  { printf '\n== %s\n' "$*"; }
fail() { printf '\nFAILED: %s\n' "$*" >&2; exit 1; }

asRoot()
{
    if [ "$(id -u)" = 0 ]; then "$@"
    elif command -v sudo > /dev/null; then sudo "$@"
    else fail "This needs root: $*"
    fi
}

packages=(build-essential ca-certificates ccache cmake dpkg-dev ninja-build pkg-config
          libfontconfig-dev libfreetype-dev libjpeg-dev libpng-dev libx11-dev libxcomposite-dev libxcursor-dev
          libxext-dev libxinerama-dev libxrandr-dev zlib1g-dev)

installPackages()
{
    local missing=() package
    for package in "$@"; do
        dpkg-query -W -f '${Status}' "$package" 2> /dev/null | grep -q 'ok installed' || missing+=("$package")
    done
    [ ${#missing[@]} != 0 ] || return 0
    say "Installing ${missing[*]}"
    asRoot apt-get update -qq || fail "apt could not read its package lists."
    asRoot env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" \
        > /dev/null || fail "apt could not install the packages above."
}

juceByHand="Get JUCE 8 yourself and name its folder: JUCE_SOURCE=/path/to/JUCE $0"

# Debian 12 has no JUCE 8 of its own, and the programs of Debian 13's package do not run there, but its source builds.
# The lists and the cache are this function's own, so the user's apt keeps knowing only its own suites.
fetchJuce()
{
    say "Fetching the source of JUCE 8"
    local work archive keyring=/usr/share/keyrings/debian-archive-keyring.gpg signedBy=""
    archive=$(debianArchive)
    [ -n "$archive" ] || { asRoot apt-get update -qq && archive=$(debianArchive); }
    [ -n "$archive" ] || fail "apt knows no Debian archive to take the source from. $juceByHand"
    work=$(mktemp -d "$buildFolder/fetch.XXXXXX")
    [ ! -f "$keyring" ] || signedBy="[signed-by=$keyring]"
    mkdir -p "$work/lists/partial" "$work/cache/archives/partial"
    echo "deb-src $signedBy $archive trixie main" > "$work/sources.list"
    local apt=(apt-get -qq -o "Dir::Etc::SourceList=$work/sources.list" -o Dir::Etc::SourceParts=/dev/null
               -o "Dir::State::Lists=$work/lists" -o "Dir::Cache=$work/cache" -o "APT::Sandbox::User=$(id -un)")
    (cd "$work" && "${apt[@]}" update && "${apt[@]}" source --download-only juce && dpkg-source -x juce_*.dsc source) \
        > "$work/log" 2>&1 \
        || { cat "$work/log"; rm -rf "$work"; fail "The source of JUCE could not be fetched. $juceByHand"; }
    mv "$work/source" "$juceFolder"
    rm -rf "$work"
}

# The address that this machine's own packages come from.
debianArchive()
{
    apt-get indextargets --format '$(REPO_URI)' 'Origin: Debian' 'Label: Debian' 'Component: main' | sed -n 1p
}

hasJuce()
{
    [ -n "${JUCE_SOURCE:-}" ] || [ -d "$juceFolder" ] \
        || compgen -G '/usr/lib/*/cmake/JUCE-8*' > /dev/null || compgen -G '/usr/local/lib/cmake/JUCE-8*' > /dev/null
}

# setUp [more packages]
setUp()
{
    mkdir -p "$buildFolder"
    command -v apt-get > /dev/null || return 0
    installPackages "${packages[@]}" "$@"
    hasJuce || fetchJuce
}

# build "<targets>" [options for CMake]
build()
{
    local targets=$1 options=(-S "$root" -B "$releaseFolder" --log-level=WARNING "${@:2}")
    [ -z "${JUCE_SOURCE:-}" ] || options+=("-DJUCE_SOURCE=$JUCE_SOURCE")
    # CMake refuses to go on in a folder that was moved.
    local begun
    begun=$(sed -n 's/^CMAKE_CACHEFILE_DIR:INTERNAL=//p' "$releaseFolder/CMakeCache.txt" 2> /dev/null) || true
    [ -z "$begun" ] || [ "$begun" -ef "$releaseFolder" ] || rm -rf "$releaseFolder"
    [ -f "$releaseFolder/CMakeCache.txt" ] || ! command -v ninja > /dev/null || options+=(-G Ninja)
    say "Configuring (the first time takes a minute or two)"
    cmake "${options[@]}" || fail "The build could not be configured."
    say "Building $targets"
    # shellcheck disable=SC2086
    cmake --build "$releaseFolder" --parallel --target $targets || fail "The build stopped at the errors above."
}
