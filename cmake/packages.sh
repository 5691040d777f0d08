# Installs the Debian packages that the build or the tests need; ./install and ./test source this file.

build_packages="g++ python3 cmake ninja-build pkg-config juce-modules-source-data
    libfreetype-dev libpng-dev libjpeg-dev zlib1g-dev libcurl4-openssl-dev libvorbis-dev libpango1.0-dev
    libx11-dev libxext-dev libxrandr-dev libxinerama-dev libxcursor-dev libxcomposite-dev libgl-dev"

test_packages="libgtest-dev libxtst-dev xvfb openbox xsettingsd"

fail()
{
    echo "$0: $*" >&2
    exit 1
}

need_packages()
{
    missing=""

    for package in "$@"; do
        dpkg-query -W -f '${Status}' "$package" 2>/dev/null | grep -q "ok installed" || missing="$missing $package"
    done

    [ -z "$missing" ] && return

    echo "Installing:$missing"

    if [ "$(id -u)" = 0 ]; then
        as_root=""
    elif command -v sudo >/dev/null; then
        as_root="sudo"
    else
        fail "these packages are missing, and installing them needs root or sudo:$missing"
    fi

    # Recommended packages would bring in foreign plug-in headers.
    export DEBIAN_FRONTEND=noninteractive
    log=$(mktemp) || fail "no temporary file can be made"
    { $as_root apt-get update -qq && $as_root apt-get install -y -qq --no-install-recommends $missing; } >"$log" 2>&1 \
        || { tail -n 5 "$log" >&2; rm -f "$log"; fail "these packages can't be installed:$missing"; }
    rm -f "$log"
}

# build <folder> <target>...: configures when needed, builds, and shows the compiler's words only when it fails.
build()
{
    folder=$1
    shift
    mkdir -p "$folder"

    { cmake -S . -B "$folder" -G Ninja && cmake --build "$folder" --target "$@"; } >"$folder/log.txt" 2>&1 || {
        grep -E -A 5 "error|FAILED|Error" "$folder/log.txt" | head -n 60 >&2
        fail "the build failed; all of its output is in $folder/log.txt"
    }
}
