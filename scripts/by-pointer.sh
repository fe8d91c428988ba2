# Sourced by scripts that play in the real window. They move the mouse pointer of a virtual display.
set -uo pipefail
scripts=$(dirname "${BASH_SOURCE[0]}")
# shellcheck source=scripts/setup.sh
source "$scripts/setup.sh"
need_sdk && need_window || exit 1

# Starts the virtual display. It ends with the script.
open_display() {
  need Xvfb xvfb
  need libXtst.so.6 libxtst6
  need python3 python3
  start_display --virtual || exit 1
  log=$(mktemp)
  game=
  trap '[ -z "$game" ] || kill "$game" 2>/dev/null; stop_display; rm -f "$log"' EXIT
}

# play OPTION... -- HAND ARGUMENT...
# Starts the game with these options, and lets HAND play it. HAND is a Python script in this folder. It gets the game's log
# as its first argument. Returns its exit code.
play() {
  local options=() code
  while [ "$1" != -- ]; do
    options+=("$1")
    shift
  done
  local hand=$2
  shift 2
  : >"$log" # Otherwise the hand could read the log of the previous game.
  "$scripts/../artifacts/bin/Desktop/debug/Kesh.Desktop" --dev "${options[@]}" >"$log" 2>&1 &
  game=$!
  GAME=$game python3 "$scripts/$hand" "$log" "$@"
  code=$?
  kill "$game" 2>/dev/null
  wait "$game" 2>/dev/null
  return $code
}

# by_pointer HAND FOLDER OPTION... -- SIZE...
# For each size, starts the game with these options in a window of that size, and lets HAND play it. Its pictures are saved
# in FOLDER, or not at all if FOLDER is "". Then the whole script exits, with the code 1 if HAND failed for one of the sizes.
by_pointer() {
  local hand=$1 folder=$2 options=() size failed=0
  shift 2
  while [ "$1" != -- ]; do
    options+=("$1")
    shift
  done
  shift
  [ -z "$folder" ] || mkdir -p "$folder"
  open_display
  for size; do
    echo "$size"
    play --fresh "${options[@]}" --size "$size" -- "$hand" ${folder:+"$folder/$size"} || failed=1
  done
  exit $failed
}
