#!/bin/sh
# Starts the given program offscreen in a temporary folder and checks how it exits.
set -eu
cd "$(dirname "$0")/../.."
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
cp "$1" "$folder/brimwall"
cp -rL "$(dirname "$1")/data" "$folder" # in the checked build, it is a link
cd "$folder"
export SDL_VIDEODRIVER=offscreen SDL_AUDIODRIVER=dummy
export MESA_GL_VERSION_OVERRIDE=4.3 MESA_GLSL_VERSION_OVERRIDE=430 # the oldest OpenGL that may suffice
export ASAN_OPTIONS=exitcode=99 # differs from the game's own exit codes

# Waits until the game runs, then ends it with SIGTERM.
start_and_close() {
    rm -f memory.log
    ./brimwall memdump "$@" &
    until grep -qs 'Main: Game started' memory.log; do
        kill -0 $!
        sleep 0.05
    done
    kill -TERM $!
    wait $!
    grep -q 'Main: Leaving main' memory.log
}

set -x
./brimwall --help | grep -q -e -client
mkdir data/patch.tmp
echo new >data/patch.tmp/notes.txt
start_and_close
test "$(cat notes.txt)" = new
test ! -e data/patch.tmp
grep -q 'Build v4.0.18.135 Retail' brimwall.log
test -s data/options.xml
test -s data/keys.xml

start_and_close -autoserve # must not log any error now
test "$(grep -c ERROR brimwall.log)" = 0

status=0
SDL_VIDEODRIVER=none ./brimwall || status=$?
test $status = 1
grep -q 'Could not initialize UI_MGR' brimwall.log

head -c 3000 data/shell/quarro.bfres >damaged
mv damaged data/shell/quarro.bfres
status=0
./brimwall || status=$?
test $status = 1
grep -q 'quarro.bfres is damaged' brimwall.log
