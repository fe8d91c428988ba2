#!/usr/bin/env bash
# duel-by-pointer.sh [FOLDER [SIZE...]]
# Plays a whole duel in the real window with the mouse, for each window size. That takes a few minutes each. Saves
# pictures of each round and of the results in FOLDER.
# shellcheck source=scripts/by-pointer.sh
source "$(dirname "$(readlink -f "$0")")/by-pointer.sh"
folder=${1:-}
shift $(($# > 1 ? 1 : $#))
[ $# -gt 0 ] || set -- 562x1000 1280x720 1600x900
by_pointer duel_by_pointer.py "$folder" --command "tell_buttons; pve" -- "$@"
