#!/usr/bin/env bash
# Plays a whole duel in the real window, with the pointer of a virtual display. Takes some minutes, as a duel does.
set -uo pipefail
cd "$(dirname "$0")/.."
source scripts/setup.sh
need Xvfb xvfb
need libXtst.so.6 libxtst6
need python3 python3
start_display --virtual || exit 1
log=$(mktemp)
artifacts/bin/Desktop/debug/Kesh.Desktop --fresh --dev --command pve --size 562x1000 >"$log" 2>&1 &
game=$!
trap 'kill "$game" 2>/dev/null; stop_display; rm -f "$log"' EXIT
python3 scripts/duel_by_pointer.py "$log"
