# Shared by the commands play, test and measure: what they need installed, and how they build.
# Sourced with the current folder at the top of the project.

fail() {
    printf '%s\n' "$@" >&2
    exit 1
}

say() { printf '== %s\n' "$*"; }

# What is built and saved under sudo belongs to root, and the player himself can't change it afterwards.
refuse_sudo() {
    [ "$(id -u)" = 0 ] && [ "${SUDO_UID:-0}" != 0 ] || return 0
    fail "Start this without sudo: what it builds and saves would otherwise belong to root, and not to you." \
        "If it needs a password, it asks for it."
}

packages_to_build="clang-19 cmake ninja-build ccache mold pkg-config libsdl2-dev zlib1g-dev libminizip-dev
    libjsoncpp-dev libavformat-dev libavcodec-dev libavutil-dev libswresample-dev libopenal-dev libvorbis-dev
    libcurl4-openssl-dev libfreetype-dev libjpeg-dev ffmpeg libgl1-mesa-dri libegl1 libgles2
    fonts-dejavu-core fonts-ebgaramond"
as_players_get_it="-DCMAKE_BUILD_TYPE=Release -DBRELVANDOR_TESTS=OFF -DBRELVANDOR_FILES_AT_ONCE=4"
packages_to_measure="libgtest-dev liblua5.4-dev rapidjson-dev libbullet-dev libboost-graph-dev"

# Prints those of the named Debian packages that are missing.
missing_packages() {
    # dpkg-query itself fails when a package is unknown to it, and says so in the user's language.
    { LC_ALL=C dpkg-query -W -f '${db:Status-Status} ${Package}\n' "$@" 2>&1 || true; } |
        sed -nE 's/^dpkg-query: no packages found matching (.*)$/\1/p; s/^not-installed (.*)$/\1/p; s/^config-files (.*)$/\1/p'
}

# Installs those of the named Debian packages that are missing. Other systems must have what they hold.
need_packages() {
    command -v apt-get >/dev/null || return 0
    local missing
    missing=$(missing_packages "$@")
    [ -n "$missing" ] || return 0
    # Where Debian no longer has clang-19, its own version will do, whose packages have no number.
    local has_19="apt-cache show clang-19 2>/dev/null | grep -q ."
    sh -c "$has_19" || [ -n "$(missing_packages "${@//-19/}")" ] || return 0

    # An update that fails is no reason to stop: often the packages can be had all the same.
    local install as_root log
    install="apt-get update; $has_19 && v=-19 || v=; apt-get -o DPkg::Lock::Timeout=$longest_wait install -y"
    install+=" --no-install-recommends $(echo ${missing//-19/\$v})"
    choose_way_to_root "$install"
    wait_for_other_installations
    say "installing" $missing
    log=$(mktemp)
    # What asks for a password reads it from the terminal and writes to the error output, so both stay as they are.
    if ! $as_root "{ export DEBIAN_FRONTEND=noninteractive; $install; } </dev/null 2>&1" >"$log"; then
        tail -n 15 "$log" >&2
        fail "The packages could not be installed: see above, and the whole log in $log." \
            "Often the network is missing, or the disk is full. Mend that, then start again."
    fi
    rm -f "$log"
}

# Sets as_root to what runs a shell command as root. Where a password is needed and nobody can be asked for it, this
# ends with the command to run.
choose_way_to_root() {
    if [ "$(id -u)" = 0 ]; then
        as_root="sh -c"
    elif sudo -n true 2>/dev/null; then
        as_root="sudo sh -c"
    elif ! [ -t 0 ] || ! [ -t 2 ]; then
        fail "Some packages are missing, and installing them needs root. Run one of these once, then start again:" \
            "" "sudo sh -c '$1'" "su -lc '$1'" ""
    else
        say "some packages are missing, and installing them needs a password"
        as_root="sudo sh -c"
        # After Ctrl+C, sudo ends as it does after a wrong password.
        trap 'exit 130' INT
        if ! command -v sudo >/dev/null || ! sudo true; then
            say "sudo can't be used here, so this needs the password of root"
            as_root="su -lc"
        fi
        trap - INT
    fi
}

longest_wait=600 # in seconds

# apt itself waits for others who install, but not for those who only fetch, as automatic updates do first.
wait_for_other_installations() {
    local locks seconds=0
    locks=$(stat -c ':%i ' /var/lib/dpkg/lock* /var/lib/apt/lists/lock /var/cache/apt/archives/lock 2>/dev/null) || true
    [ -n "$locks" ] || return 0
    while grep -qF "$locks" /proc/locks && [ $seconds -lt $longest_wait ]; do
        [ $seconds -gt 0 ] || say "waiting for another program that installs packages, such as an automatic update"
        sleep 1
        seconds=$((seconds + 1))
    done
}

# A build that was moved or copied with the project still points to where it was before. Nor does CMake go on with a
# compiler that is gone, as after an upgrade of the system. In both cases this removes what CMake remembers, and all is
# built anew. It removes nothing else: the folder may be a link, or hold files that somebody keeps there.
forget_stale_setup() {
    local folder=$1 cache=$1/CMakeCache.txt
    [ -f "$cache" ] || return 0
    ! grep -qxF "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "$cache" ||
        [ ! -x "$(sed -n 's/^CMAKE_CXX_COMPILER:[A-Z]*=//p' "$cache")" ] || return 0
    grep -qxF "CMAKE_PROJECT_NAME:STATIC=Brelvandor" "$cache" || fail \
        "$PWD/$folder holds the build of another project. Move that away, then start again."
    rm -rf "$cache" "$folder/CMakeFiles"
}

# build_folder FOLDER MEGABYTES TARGET [cmake option ...]: configures on the first run, then builds what changed.
build_folder() {
    local folder=$1 space=$2 target=$3
    shift 3
    mkdir -p "$folder" 2>/dev/null && [ -w "$folder" ] || fail \
        "$PWD/$folder can't be written to. Copy the project to a folder of your own, and start it there."
    forget_stale_setup "$folder"
    if [ ! -f "$folder/.complete" ]; then
        local free
        free=$(df -Pm "$folder" | awk 'NR == 2 { print $4 }')
        [ "$free" -ge "$space" ] || fail \
            "Building needs about $space MB of free disk space in $folder, and only $free MB are free."
        say "building for the first time, which takes some minutes"
    fi
    # Without either, CMake takes the system's own compiler.
    if command -v clang++-19 >/dev/null; then
        export CC=clang-19 CXX=clang++-19
    elif command -v clang++ >/dev/null; then
        export CC=clang CXX=clang++
    fi
    cmake -S . -B "$folder" -G Ninja "$@" >"$folder/configure.log" 2>&1 || {
        tail -n 20 "$folder/configure.log" >&2
        fail "The build could not be set up: see above, and the whole log in $folder/configure.log."
    }
    cmake --build "$folder" --target "$target" ||
        fail "" "The build failed: see above. Mend that, or make room if the disk is full (df -h), and run this again:" \
            "it goes on where it stopped."
    touch "$folder/.complete"
}
