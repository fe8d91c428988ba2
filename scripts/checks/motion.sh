#!/usr/bin/env bash
# Plays short scenes of the game and fails if a large part of the window flashes in one of them.
set -uo pipefail
cd "$(dirname "$0")/../.."
source scripts/setup.sh
need_sdk || exit 1
artifacts/bin/Ui.Tool/debug/Kesh.Ui.Tool ui motion check
