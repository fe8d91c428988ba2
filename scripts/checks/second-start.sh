#!/usr/bin/env bash
# Starts the real game twice at the same time, as players do. Only one of the two may open a window, and the other must end.
set -uo pipefail
cd "$(dirname "$0")/../.."
source scripts/setup.sh
need_sdk && need_window || exit 1
[ "$(uname -s)" != Linux ] || need Xvfb xvfb
start_display --virtual || exit 1
unset KESH_UNSEEN # Games that nobody sees don't look for others.
folder=$(mktemp -d)
first=
second=
trap 'kill $first $second 2>/dev/null; wait $first $second 2>/dev/null; stop_display; rm -rf "$folder"' EXIT

export HOME=$folder XDG_DATA_HOME=$folder # The folder for the player's files
limit=$(command -v timeout || true) # macOS has no timeout. The limit is high, because the machine may be busy.
${limit:+"$limit" 240} artifacts/bin/Desktop/debug/Kesh.Desktop >"$folder/first" 2>&1 &
first=$!
${limit:+"$limit" 240} artifacts/bin/Desktop/debug/Kesh.Desktop >"$folder/second" 2>&1 &
second=$!

count_windows() { find "$folder" -name 'log*.txt' -exec grep -l 'First frame after' {} + | wc -l; }
count_games() { kill -0 "$first" 2>/dev/null; local one=$?; kill -0 "$second" 2>/dev/null; echo $((2 - one - $?)); }
# One game ends as soon as the other one answers, perhaps before that one has a window.
until [ "$(count_windows)" -ge "$(count_games)" ]; do sleep 0.1; done

ended=$(cat "$folder/first" "$folder/second")
if [ "$(count_windows)" -ne 1 ] || [ "$ended" != 'The game is already open, so its window has come to the front' ]; then
  echo "Two starts opened $(count_windows) windows and said: $ended"
  find "$folder" -name 'log*.txt' -exec tail {} +
  exit 1
fi
