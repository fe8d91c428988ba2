#!/usr/bin/env bash
# Plays a newcomer's first start in the real window with the pointer of a virtual display, up to the second fight, touching
# only what the hand shows. tutorial-by-pointer.sh [FOLDER [LANG [SIZE...]]] leaves a picture of each dialog in the folder.
# shellcheck source=scripts/by-pointer.sh
source "$(dirname "$0")/by-pointer.sh"
folder=${1:-}
export LC_ALL=${2:-en_US.UTF-8} LANG=${2:-en_US.UTF-8}
shift $(($# > 2 ? 2 : $#))
[ $# -gt 0 ] || set -- 360x640 562x1000 1280x720 1600x900
by_pointer tutorial_by_pointer.py "$folder" --tutorial --command tell_buttons -- "$@"
