#!/usr/bin/env bash
# Checks that the tools that draw windows refuse options and print their help. They must not write files called "--help".
set -uo pipefail
cd "$(dirname "$0")/../.."
source scripts/setup.sh
need_sdk || exit 1
program=$PWD/artifacts/bin/Ui.Tool/debug/Kesh.Ui.Tool
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
cd "$folder" || exit 1

failed=0
for tool in home schema; do
  help=$("$program" ui "$tool" --help 2>&1)
  code=$?
  if [ "$code" -ne 2 ] || [[ $help != 'ui shot '* ]] || [ -n "$(ls -A)" ]; then
    echo "ui $tool --help ended with $code, wrote these files: $(ls -A), and printed: $help"
    failed=1
  fi
done
exit "$failed"
