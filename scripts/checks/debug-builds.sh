#!/usr/bin/env bash
# Checks that a usual build optimises a library again that was last built for debuggers. Otherwise, the game and the tests
# would stay slow, and debuggers would skip the code of libraries that were last built for the game.
set -uo pipefail
cd "$(dirname "$0")/../.."
source scripts/setup.sh
need_sdk || exit 1
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
mkdir -p "$folder/src/One"
echo 'public static class One;' >"$folder/src/One/One.cs"
echo '<Project Sdk="Microsoft.NET.Sdk" />' >"$folder/src/One/One.csproj"
cp Directory.* BannedSymbols.txt global.json .editorconfig "$folder"

library=$folder/artifacts/bin/One/debug/Kesh.One.dll
dotnet build "$folder/src/One" -v quiet -clp:NoSummary -p:Optimize=false && cp "$library" "$folder/debug.dll" || exit 1
dotnet build "$folder/src/One" -v quiet -clp:NoSummary || exit 1
if cmp -s "$library" "$folder/debug.dll"; then
  echo "The library wasn't compiled again"
  exit 1
fi
