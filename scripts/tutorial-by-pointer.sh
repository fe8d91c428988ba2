#!/usr/bin/env bash
# tutorial-by-pointer.sh [FOLDER [LANG [SIZE...]]]
# Plays the tutorial in the real window with the mouse, for each window size, until the second battle begins. Clicks
# where the tutorial's hand points. Saves a picture of each dialog in FOLDER. LANG is a locale like ru_RU.UTF-8.
# shellcheck source=scripts/by-pointer.sh
source "$(dirname "$(readlink -f "$0")")/by-pointer.sh"
folder=${1:-}
export LC_ALL=${2:-en_US.UTF-8} LANG=${2:-en_US.UTF-8}
shift $(($# > 2 ? 2 : $#))
[ $# -gt 0 ] || set -- 360x640 562x1000 1280x720 1600x900
by_pointer tutorial_by_pointer.py "$folder" --tutorial --command tell_buttons -- "$@"
