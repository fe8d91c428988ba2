#!/usr/bin/env bash
# Checks that ./play and ./check can be called through links from other folders, and that ./play builds the game only after
# a change that needs it. A folder with a space in its name has only their files and an SDK that does nothing.
set -uo pipefail
cd "$(dirname "$0")/../.."
folder=$(cd "$(mktemp -d)" && pwd -P)
trap 'rm -rf "$folder"' EXIT
export HOME=$folder/home
game="$folder/the game"
mkdir -p "$game"/{src,assets/facts,artifacts/bin/Desktop/debug} "$HOME/.dotnet/shared/Microsoft.AspNetCore.App"
touch "$game"/assets/facts/{Sounds,UiInspectionChecklist}.json
cp -R play check scripts "$game"
echo '{ "sdk": { "version": "99.1.200" } }' >"$game/global.json" # No machine has this one.
cat >"$HOME/.dotnet/dotnet" <<'END'
#!/bin/sh
[ "$1" != --list-sdks ] || { echo "99.1.200 [$HOME/.dotnet/sdk]"; exit; }
echo "$PWD $2" >>"$HOME/builds"
[ "$2" != Kesh.slnx ] # Stops ./check.
END
printf '#!/bin/sh\necho "$1"\n' >"$game/artifacts/bin/Desktop/debug/Kesh.Desktop"
chmod +x "$HOME/.dotnet/dotnet" "$game/artifacts/bin/Desktop/debug/Kesh.Desktop"
ln -s "$game/play" "$folder/kesh"
ln -s kesh "$folder/again"
ln -s "$game/check" "$folder/test"
cd "$HOME" || exit 1

failed=0
expect() { # BUILT COMMAND...: what the command has to build
  local built=$1 output
  shift
  : >"$HOME/builds"
  output=$("$@" 2>&1)
  [ "$(cat "$HOME/builds")" = "$built" ] || { printf '%s built "%s" and printed: %s\n' "$*" "$(cat "$HOME/builds")" "$output"; failed=1; }
}
expect "$game Kesh.slnx" ../test
expect "$game src/Desktop" ../kesh duel
expect '' ../again duel
sleep 0.1
touch "$game/assets/facts/UiInspectionChecklist.json" # ./play ui checklist writes into this file.
expect '' ../kesh duel
touch "$game/assets/facts/Sounds.json"
expect "$game src/Desktop" ../kesh duel
exit "$failed"
