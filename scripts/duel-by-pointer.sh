#!/usr/bin/env bash
# Plays whole duels in the real window, with the pointer of a virtual display. Each takes some minutes, as a duel does.
# duel-by-pointer.sh [FOLDER [SIZE...]] leaves pictures of each round and of the results in the folder.
# shellcheck source=scripts/by-pointer.sh
source "$(dirname "$0")/by-pointer.sh"
folder=${1:-}
shift $(($# > 1 ? 1 : $#))
[ $# -gt 0 ] || set -- 562x1000 1280x720 1600x900
by_pointer duel_by_pointer.py "$folder" --command "tell_buttons; pve" -- "$@"
