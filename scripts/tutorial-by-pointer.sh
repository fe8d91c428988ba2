#!/usr/bin/env bash
# Plays a newcomer's first start in the real window with the pointer of a virtual display, up to the second fight, touching
# only what the hand shows. tutorial-by-pointer.sh [FOLDER [LANG [SIZE...]]] leaves a picture of each dialog in the folder.
set -uo pipefail
cd "$(dirname "$0")/.."
source scripts/setup.sh
need Xvfb xvfb
need libXtst.so.6 libxtst6
need python3 python3
folder=${1:-}
[ -z "$folder" ] || mkdir -p "$folder"
language=${2:-en_US.UTF-8}
shift $(($# > 2 ? 2 : $#))
[ $# -gt 0 ] || set -- 360x640 562x1000 1280x720 1600x900
start_display --virtual || exit 1
log=$(mktemp)
game=
trap '[ -z "$game" ] || kill "$game" 2>/dev/null; stop_display; rm -f "$log"' EXIT
failed=0
for size; do
  echo "$size"
  LC_ALL=$language LANG=$language artifacts/bin/Desktop/debug/Kesh.Desktop --fresh --dev --tutorial --command tell_buttons --size "$size" >"$log" 2>&1 &
  game=$!
  python3 scripts/tutorial_by_pointer.py "$log" ${folder:+"$folder/$size"} || failed=1
  kill "$game" 2>/dev/null
  wait "$game" 2>/dev/null
done
exit $failed
