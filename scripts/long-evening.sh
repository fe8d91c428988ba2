#!/usr/bin/env bash
# long-evening.sh FOLDER [MINUTES]
# Plays for an hour in the real window without a restart, to show what only old games have: leaks, slow frames and damaged
# pictures. Every ten minutes, it saves the same pictures in FOLDER and prints how much the game takes. At the end, a new
# game of the same player is the comparison; its pictures end in "new".
# shellcheck source=scripts/by-pointer.sh
source "$(dirname "$(readlink -f "$0")")/by-pointer.sh"
folder=${1:?"Which folder are the pictures for?"}
mkdir -p "$folder"
open_display
XDG_DATA_HOME=$(mktemp -d)
export XDG_DATA_HOME
trap 'kill "$game" 2>/dev/null; wait "$game" 2>/dev/null; stop_display; rm -rf "$log" "$XDG_DATA_HOME"' EXIT
commands="tell_buttons; tell_frames; tweak SkipPopupsOnStart 1; close_all_popups; disable_debug_info"
play --command "$commands" -- long_evening.py "$folder" "${2:-60}" && play --command "$commands" -- long_evening.py "$folder"
