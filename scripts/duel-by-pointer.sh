#!/usr/bin/env bash
# Plays whole duels in the real window, with the pointer of a virtual display. Each takes some minutes, as a duel does.
# duel-by-pointer.sh [FOLDER [SIZE...]] leaves pictures of each round and of the results in the folder.
set -uo pipefail
cd "$(dirname "$0")/.."
source scripts/setup.sh
need Xvfb xvfb
need libXtst.so.6 libxtst6
need python3 python3
folder=${1:-}
[ -z "$folder" ] || mkdir -p "$folder"
shift $(($# > 1 ? 1 : $#))
[ $# -gt 0 ] || set -- 562x1000 1280x720 1600x900
start_display --virtual || exit 1
log=$(mktemp)
game=
trap '[ -z "$game" ] || kill "$game" 2>/dev/null; stop_display; rm -f "$log"' EXIT
failed=0
for size; do
  echo "$size"
  artifacts/bin/Desktop/debug/Kesh.Desktop --fresh --dev --command "tell_buttons; pve" --size "$size" >"$log" 2>&1 &
  game=$!
  python3 scripts/duel_by_pointer.py "$log" ${folder:+"$folder/$size"} || failed=1
  kill "$game" 2>/dev/null
  wait "$game" 2>/dev/null
done
exit $failed
