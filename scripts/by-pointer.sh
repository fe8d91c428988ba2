# Sourced by what plays in the real window with the pointer of a virtual display.
set -uo pipefail
cd "$(dirname "$0")/.." || exit 1
# shellcheck source=scripts/setup.sh
source scripts/setup.sh

# by_pointer HAND FOLDER OPTION... -- SIZE...: starts the game with the options in a window of each size, and lets the hand, a
# script beside this one, play it. Its pictures go into the folder, if that isn't empty. Ends the script, with 1 if a hand failed.
by_pointer() {
  local hand=$1 folder=$2 options=() size failed=0
  shift 2
  while [ "$1" != -- ]; do
    options+=("$1")
    shift
  done
  shift
  need Xvfb xvfb
  need libXtst.so.6 libxtst6
  need python3 python3
  [ -z "$folder" ] || mkdir -p "$folder"
  start_display --virtual || exit 1
  log=$(mktemp)
  game=
  trap '[ -z "$game" ] || kill "$game" 2>/dev/null; stop_display; rm -f "$log"' EXIT
  for size; do
    echo "$size"
    artifacts/bin/Desktop/debug/Kesh.Desktop --fresh --dev "${options[@]}" --size "$size" >"$log" 2>&1 &
    game=$!
    python3 "scripts/$hand" "$log" ${folder:+"$folder/$size"} || failed=1
    kill "$game" 2>/dev/null
    wait "$game" 2>/dev/null
  done
  exit $failed
}
