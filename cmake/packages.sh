# Installs the Debian packages that the build or the tests need, and builds; ./install and ./test source this file.

# Only an absolute path counts, as in the plug-ins: "~" would become a folder of that name.
case $HOME in
    /*) ;;
    *) export HOME="$(getent passwd "$(id -u)" | cut -d : -f 6)" ;;
esac

build_packages="g++ python3 cmake ninja-build pkg-config
    libfreetype-dev libfontconfig-dev libpng-dev libjpeg-dev zlib1g-dev libcurl4-openssl-dev libvorbis-dev libpango1.0-dev
    libx11-dev libxext-dev libxrandr-dev libxinerama-dev libxcursor-dev libxcomposite-dev libgl-dev"

test_packages="libgtest-dev libxtst-dev xvfb openbox xsettingsd"

juce_package=juce-modules-source-data
juce_version=$(sed -n 's/^set (JUCE_VERSION \(.*\))/\1/p' cmake/Juce.cmake)

fail()
{
    echo "$0: $*" >&2
    exit 1
}

# Everything that is made on the way lies here.
need_build_folder()
{
    mkdir -p build 2>/dev/null || fail "can't write to $PWD"
    owner=$(find build ! -user "$(id -u)" ! -writable -printf %u -quit 2>/dev/null)
    [ -z "$owner" ] || fail "the folder $PWD/build has files of $owner, who built here: delete it as $owner"

    # What is built with sudo belongs to whoever called it, also when he stops it.
    [ "$(id -u)" != 0 ] || [ -z "$SUDO_UID" ] || trap 'chown -R "$SUDO_UID:$SUDO_GID" build' EXIT
    trap 'exit 130' INT HUP
}

# need_packages <package>...: and JUCE
need_packages()
{
    [ -r /etc/debian_version ] || fail "this needs Debian 12 or 13, or a relative of them: the packages are fetched with apt-get"
    missing=""

    for package in "$@"; do
        dpkg-query -W -f '${Status}' "$package" 2>/dev/null | grep -q "ok installed" || missing="$missing $package"
    done

    if [ -n "$missing" ]; then
        echo "Installing what is missing:$missing"
        # Where one of the machine's own sources fails, the others may have all that is needed.
        apt_get update -o APT::Update::Error-Mode=any || tail -n 3 build/packages.txt >&2
    fi

    has_juce || case $(apt-cache show --no-all-versions $juce_package 2>/dev/null | sed -n 's/^Version: //p') in
        $juce_version*) missing="$missing $juce_package" ;;
        *) fetch_juce ;;
    esac

    # Recommended packages would bring in foreign plug-in headers.
    [ -z "$missing" ] || apt_get install -y --no-install-recommends $missing \
        || { tail -n 5 build/packages.txt >&2; fail "these packages can't be installed:$missing"; }
}

# apt_get <argument>...: as the administrator, and when no other program is at it. A new system's own updates take minutes.
apt_get()
{
    if [ "$(id -u)" = 0 ]; then
        as_root=""
    elif command -v sudo >/dev/null; then
        as_root="sudo"
    else
        fail "these packages are missing, and installing them needs root or sudo:$missing"
    fi

    tries=0

    until $as_root env LC_ALL=C DEBIAN_FRONTEND=noninteractive apt-get -qq "$@" >build/packages.txt 2>&1; do
        grep -q "Could not get lock" build/packages.txt && [ $tries -lt 120 ] || return 1
        [ $tries != 0 ] || echo "Waiting for another program that installs or updates packages."
        tries=$((tries + 1))
        sleep 5
    done
}

has_juce()
{
    grep -qsE "version: +$juce_version" build/juce/juce_core/juce_core.h /usr/share/juce/modules/juce_core/juce_core.h
}

# Where the system has another version, Debian 12's is unpacked into the build folder. The system doesn't notice: lists and cache
# lie there, too, and only the addresses are its own.
fetch_juce()
(
    rm -rf build/apt build/juce
    mkdir -p build/apt/lists/partial build/apt/archives/partial
    cd build/apt
    apt-get indextargets --format '$(SITE)' "Created-By: Packages" | sort -u \
        | sed 's|.*|deb [signed-by=/usr/share/keyrings/debian-archive-keyring.gpg] & bookworm main|' >sources.list

    set -- -qq -o Dir::Etc::SourceList=./sources.list -o Dir::Etc::SourceParts=/dev/null -o Dir::State::Lists=./lists \
        -o Dir::State::status=/dev/null -o Dir::Cache=. -o Acquire::Languages=none

    { apt-get "$@" update; apt-get "$@" download $juce_package/bookworm && dpkg-deb -x $juce_package*.deb .; } >../packages.txt 2>&1 \
        || fail "JUCE $juce_version can't be fetched: that works on Debian 12 and 13, while they reach their archive"

    mv usr/share/juce/modules ../juce
    rm -rf ../apt
)

# A file takes up to 0.6 GB to compile, and one of JUCE's twice as much.
count_jobs()
{
    awk -v cores="$(nproc)" '/^MemAvailable/ { jobs = int ($2 / 600000) - 1; print jobs < 1 ? 1 : jobs < cores ? jobs : cores }' /proc/meminfo
}

# A wrong clock leaves files from the future, newer than whatever is made of them, and Ninja gives up. They get today's date. That
# hides which of them are out of date, so Ninja loses its log, and builds all again. A server's clock may be a little ahead.
leave_the_future()
{
    find . -path ./.git -prune -o -type f -newermt "1 minute" -print0 \
        | xargs -0 -r sh -c 'touch "$@" && rm -f build/.ninja_log' sh || true
}

# build <target>...: configures when needed, builds, and shows the compiler's words only when it fails.
build()
{
    leave_the_future
    { cmake -S . -B build -G Ninja && cmake --build build --parallel "$(count_jobs)" --target "$@"; } >build/log.txt 2>&1 || {
        grep -E -A 5 "error:|FAILED:|CMake Error" build/log.txt | cut -c 1-200 | head -n 60 >&2
        fail "the build failed; all of its output is in build/log.txt"
    }
}
