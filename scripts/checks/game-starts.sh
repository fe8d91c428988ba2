#!/usr/bin/env bash
# Starts the real game on a virtual display. Fails if the game logs an error, saves no picture or doesn't end by itself.
# Also tries unusual window sizes and a display with a high scale, and checks that the game ends cleanly when it gets the
# signal SIGTERM, and that it says why it can't start.
set -uo pipefail
cd "$(dirname "$0")/../.."
source scripts/setup.sh
need_sdk && need_window || exit 1
[ "$(uname -s)" != Linux ] || need Xvfb xvfb
start_display --virtual || exit 1
folder=$(mktemp -d)
trap 'stop_display; rm -rf "$folder"' EXIT

export http_proxy=http://127.0.0.1:9 # The game must reach its own server even if the system's proxy can't be reached.
failed=0
limit=$(command -v timeout || true) # macOS has no timeout. The limit is high, because the machine may be busy.
run() {
  ${limit:+"$limit" 240} artifacts/bin/Desktop/debug/Kesh.Desktop --strict --fresh "$@"
  local code=$?
  [ "$code" -eq 0 ] || { echo "Kesh.Desktop --strict $* ended with $code (124: not by itself)"; failed=1; }
}
run --screenshot "$folder/game.png" --seconds 6
[ -s "$folder/game.png" ] || { echo "No picture was saved"; failed=1; }

# Start on a display with a scale of 200 %.
echo 'Xft.dpi: 192' >"$folder/resources"
XENVIRONMENT=$folder/resources run --dev --size 1000x562 --seconds 1 >"$folder/log" 2>&1
cat "$folder/log"
[ "$(uname -s)" != Linux ] || grep -q 'at a scale of 2$' "$folder/log" || { echo "The game ignores the display's scale"; failed=1; }
run --size 562x1 --seconds 1

refuse() { # REASON COMMAND...: the game can't start, says why, and ends by itself
  local reason=$1 text code
  shift
  text=$(${limit:+"$limit" 240} "$@" --fresh 2>&1)
  code=$?
  [ "$code" -eq 1 ] && grep -q "$reason" <<<"$text" || { echo "\"$*\" ended with $code instead of a message about \"$reason\": $text"; failed=1; }
}
refuse 'no folder /missing/' env TMPDIR=/missing/ artifacts/bin/Desktop/debug/Kesh.Desktop
[ "$(uname -s)" != Linux ] ||
  refuse 'no display can be reached' env -u SDL_VIDEODRIVER DISPLAY=localhost:10.0 artifacts/bin/Desktop/debug/Kesh.Desktop
if [ "$(uname -s)" = Linux ]; then
  # A broken graphics driver is a reason, too. Some systems don't follow this variable, and the game simply starts.
  LIBGL_DRIVERS_PATH=/missing ${limit:+"$limit" 240} artifacts/bin/Desktop/debug/Kesh.Desktop --fresh --seconds 1 >"$folder/log" 2>&1 ||
    grep -q 'The game ends by an error: .*NoSuitableGraphicsDevice' "$folder/log" ||
    { echo 'Nothing explains that the graphics driver is broken:'; tail "$folder/log"; failed=1; }
fi
cp -R artifacts/bin/Desktop/debug "$folder/game" # Without the assets
refuse 'has to be copied again' "$folder/game/Kesh.Desktop"

mkdir "$folder/players"
: >"$folder/log" # Otherwise the loop could read the log of the previous game.
TMPDIR=$folder/players ${limit:+"$limit" 240} artifacts/bin/Desktop/debug/Kesh.Desktop --fresh --dev >"$folder/log" 2>&1 &
until grep -q 'First frame after' "$folder/log" || ! kill -0 $! 2>/dev/null; do sleep 0.1; done
kill $!
wait $!
code=$?
left=$(find "$folder/players" -name 'kesh-*')
if [ "$code" -ne 0 ] || [ -n "$left" ] || ! grep -q 'The game ends: .*SIGTERM' "$folder/log"; then
  echo "After SIGTERM Kesh.Desktop ended with $code and left these files: $left"
  tail "$folder/log"
  failed=1
fi
exit "$failed"
