#!/usr/bin/env bash
# Checks which .NET SDK the scripts choose if the one in the system's folder is too old, also on Windows, and how ./check
# ends without any.
set -uo pipefail
cd "$(dirname "$0")/../.."
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
export HOME=$folder/home
mkdir -p "$folder/bin" "$HOME/.dotnet/shared/Microsoft.AspNetCore.App"
cp -R check scripts "$folder"
echo '{ "sdk": { "version": "99.1.200" } }' >"$folder/global.json" # No machine has this one.
for program in apt-get sudo; do # They install nothing here.
  printf '#!/bin/sh\nexit 1\n' >"$folder/bin/$program"
done
chmod +x "$folder"/bin/*
export PATH=$folder/bin:$PATH

failed=0
ending=$("$folder/check" 2>"$folder/errors" | tail -n 1)
if [ "$ending" != '0 passed, 1 failed' ] || ! grep -q 'https://.*/99\.1' "$folder/errors"; then
  echo "Without an SDK, ./check ended with \"$ending\" after these messages: $(cat "$folder/errors")"
  failed=1
fi

# shellcheck disable=SC2016
printf '#!/bin/sh\ncat "$HOME/.dotnet/sdks"\n' >"$HOME/.dotnet/dotnet"
chmod +x "$HOME/.dotnet/dotnet"
expect() { # VERSION FOLDER [LINE]: the folder that is chosen, or nothing, if ~/.dotnet has this version and lists it so
  printf '%s\n' "${3:-$1 [$HOME/.dotnet/sdk]}" >"$HOME/.dotnet/sdks"
  local chosen
  # shellcheck disable=SC2016
  chosen=$(bash -c 'source "$0/scripts/setup.sh"; need_sdk && [ "$(command -v dotnet)" = "$DOTNET_ROOT/dotnet" ] && echo "$DOTNET_ROOT"' "$folder" 2>/dev/null)
  [ "$chosen" = "$2" ] || { echo "With the SDK $1 in ~/.dotnet, this folder is chosen: $chosen"; failed=1; }
}
for version in 99.1.200 99.1.1000; do expect "$version" "$HOME/.dotnet"; done
for version in 99.1.199 99.1.200-rc.1 99.10.200; do expect "$version" ''; done

# Git Bash on Windows has the program cygpath.
# shellcheck disable=SC2016
printf '#!/bin/sh\n[ "$1 $2" = "-u C:\\Program Files\\dotnet" ] && echo "$HOME/.dotnet"\n' >"$folder/bin/cygpath"
chmod +x "$folder/bin/cygpath"
expect 99.1.200 "$HOME/.dotnet" $'99.1.200 [C:\\Program Files\\dotnet\\sdk]\r'
rm "$folder/bin/cygpath"

rmdir "$HOME/.dotnet/shared/Microsoft.AspNetCore.App"
expect 99.1.200 ''
exit "$failed"
