# Shared by ./play, ./test and ./bench: finds or installs what the machine needs, builds, and offers a display.
# shellcheck shell=bash
export DOTNET_CLI_TELEMETRY_OPTOUT=1 DOTNET_NOLOGO=1 DOTNET_SYSTEM_GLOBALIZATION_INVARIANT=1

# Nothing that a script starts outlives it.
trap 'kill $(jobs -p) 2>/dev/null' EXIT

say() { printf '%s\n' "$*"; }
fail() { printf '%s\n' "$*" >&2; exit 1; }

# Debian keeps ldconfig where only root looks for programs.
has_library() { local PATH=$PATH:/usr/sbin:/sbin; [[ $(ldconfig -p 2>/dev/null) == *"$1 "* ]]; }

# Prints the Debian packages that are missing, one a line.
missing_packages() {
    # What the SDK itself stands on.
    has_library libssl.so.3 || say libssl3
    [ -e /etc/ssl/certs/ca-certificates.crt ] || say ca-certificates
    has_library liblua5.1.so.0 || say liblua5.1-0
    has_library libopencore-amrnb.so.0 || say libopencore-amrnb0
    has_library libfontconfig.so.1 || say libfontconfig1
    command -v fc-list >/dev/null || say fontconfig
    [ -n "$(fc-list :lang=zh 2>/dev/null | head -n 1)" ] || say fonts-droid-fallback
    [ -n "$(fc-list :lang=en 2>/dev/null | head -n 1)" ] || say fonts-dejavu-core
    has_library libGL.so.1 || say libgl1
    compgen -G '/usr/lib/*/dri/*_dri.so' >/dev/null || say libgl1-mesa-dri
    has_library libEGL.so.1 || say libegl1
    has_library libX11.so.6 || say libx11-6
    has_library libXext.so.6 || say libxext6
    has_library libXcursor.so.1 || say libxcursor1
    has_library libXi.so.6 || say libxi6
    has_library libXrandr.so.2 || say libxrandr2
    has_library libxkbcommon.so.0 || say libxkbcommon0
    [ -n "${DISPLAY:-}${WAYLAND_DISPLAY:-}" ] || command -v Xvfb >/dev/null || say xvfb
}

# Installs what is missing. Asks first when somebody sits at a terminal.
prepare() {
    command -v dotnet >/dev/null || fail "The .NET 10 SDK is missing: install it, put 'dotnet' on the PATH and start again."
    local missing answer rights=()
    missing=$(missing_packages | tr '\n' ' ')
    [ -n "$missing" ] || return 0

    # Other systems keep their libraries in other places and under other names, so the list above proves nothing there.
    if ! command -v apt-get >/dev/null; then
        say "This isn't Debian, so nothing is installed. If the game doesn't start, install what your system calls: $missing" >&2
        return 0
    fi
    if [ "$(id -u)" -ne 0 ]; then
        if [ -t 0 ]; then rights=(sudo); else rights=(sudo -n); fi
        command -v sudo >/dev/null && { [ -t 0 ] || sudo -n true 2>/dev/null; } ||
            fail "These packages are missing, and this user may not install them: $missing"
    fi
    if [ -t 0 ]; then
        read -r -p "Install from Debian's packages: $missing? [Y/n] " answer
        case "$answer" in [nN]*) fail "Nothing was installed. Missing: $missing" ;; esac
    else
        say "Installing from Debian's packages: $missing"
    fi
    # shellcheck disable=SC2086 # a list of names
    "${rights[@]}" env DEBIAN_FRONTEND=noninteractive \
        sh -c "apt-get update -qq && apt-get install -y -qq --no-install-recommends $missing" >/tmp/corelay-install.$$ 2>&1 ||
        { tail -n 5 /tmp/corelay-install.$$ >&2; rm -f /tmp/corelay-install.$$; fail "Could not install: $missing"; }
    rm -f /tmp/corelay-install.$$
}

# quick_build PROJECT: the same without analysers, which take two thirds of the time. ./test without a name runs them all.
quick_build() { build "$1" -p:RunAnalyzers=false; }

# build PROJECT [OPTION]: skips the build when no source is newer than the last one. The demo's content is packed, not built.
build() {
    local stamp=run/built-$(basename "$1")${2:+-quickly}
    mkdir -p run
    if [ -e "$stamp" ] && [ -z "$(find . \( -name bin -o -name obj -o -name run -o -name .git -o -path ./demo/Content \) \
        -prune -o -type f -newer "$stamp" -print -quit)" ]; then
        return 0
    fi
    say "Building ..."
    touch "$stamp.next"
    if ! dotnet build "$1" -c Release -v quiet -clp:NoSummary "${@:2}" >run/build.log 2>&1; then
        grep -E 'error|warning' run/build.log | sort -u | head -n 20 >&2 || tail -n 5 run/build.log >&2
        fail "The build failed; all of it is in run/build.log."
    fi
    mv "$stamp.next" "$stamp"
}

# Starts a virtual display when there is none, and ends it with the script.
offer_display() {
    [ -z "${DISPLAY:-}${WAYLAND_DISPLAY:-}" ] || return 0
    local number
    mkdir -p run
    rm -f run/display
    Xvfb -displayfd 3 -screen 0 1920x1200x24 -nolisten tcp -noreset 3>run/display >/dev/null 2>&1 &
    for _ in $(seq 100); do
        number=$(cat run/display 2>/dev/null)
        [ -n "$number" ] && break
        sleep 0.05
    done
    rm -f run/display
    [ -n "$number" ] || fail "The virtual display did not start."
    export DISPLAY=":$number" CORELAY_VIRTUAL_DISPLAY=1
}

# tour [--watch]: plays the demo from its first start to its end. The last line tells how many stations passed.
tour() {
    mkdir -p run/tour
    timeout --foreground 1200 tests/Tour/bin/Release/net10.0/Corelay.Tour run/tour "$@" 2>run/tour/log.txt
}
