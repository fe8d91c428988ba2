#!/usr/bin/env bash
# Publishes the game for each system that the README names, and checks that the folders contain all important files.
# Leaves out compiling to machine code and the runtime, because they take minutes. If this machine can run the Linux
# folder, that folder gets the runtime, and its server must answer a login.
set -uo pipefail
cd "$(dirname "$0")/../.."
source scripts/setup.sh
source scripts/serve.sh
need_sdk || exit 1
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT

failed=0
built=
own=
[ "$(uname -sm)" != 'Linux x86_64' ] || own=linux-x64
publish() { # SYSTEM PROGRAM LIBRARY...
  local system=$1 file
  shift
  dotnet publish src/Desktop -c Debug -r "$system" -o "$folder/$system" -v quiet -clp:NoSummary \
    -p:SelfContained="$([ "$system" = "$own" ] && echo true || echo false)" -p:PublishReadyToRun=false $built || { echo "$system can't be published"; failed=1; return; }
  for file in "$@" Kesh.Desktop.dll content/config_en.amf content/Storage assets/screens assets/art assets/phrases; do
    [ -e "$folder/$system/$file" ] || { echo "$system lacks $file"; failed=1; }
  done
  [ -z "$(find "$folder/$system" -name 'Kesh.*Compiler*' -o -name '*.md')" ] || { echo "$system brings along what only developers need"; failed=1; }
}
publish win-x64 Kesh.Desktop.exe SDL2.dll openal.dll libSkiaSharp.dll libHarfBuzzSharp.dll e_sqlite3.dll
built=-p:BuildProjectReferences=false # The referenced projects are the same for all systems.
publish linux-x64 Kesh.Desktop libSDL2-2.0.so.0 libopenal.so libSkiaSharp.so libHarfBuzzSharp.so libe_sqlite3.so
publish osx-arm64 Kesh.Desktop libSDL2-2.0.0.dylib libopenal.dylib libSkiaSharp.dylib libHarfBuzzSharp.dylib libe_sqlite3.dylib

# Published games are built as "Release". Their libraries must not contain the path of this folder. One library is
# enough to check, because all have the same settings.
if ! dotnet publish src/Runtime -c Release -o "$folder/release" -v quiet -clp:NoSummary || grep -rlF "$PWD" "$folder/release"; then
  echo "Libraries to give away can't be built, or name their builder's folder"
  failed=1
fi

# Windows opens a terminal for programs whose subsystem is 3, but not for those whose subsystem is 2.
number() { od -An -t u"$2" -j "$1" -N "$2" "$folder/win-x64/Kesh.Desktop.exe" | tr -d ' '; }
[ "$(number $(($(number 60 4) + 92)) 2)" = 2 ] || { echo "On Windows a terminal opens behind the game"; failed=1; }

if [ -n "$own" ]; then
  log=$folder/log
  serve "$folder/$own/Kesh.Desktop" && log_in | grep -q '"uid"' || { echo "The published server answers no login"; failed=1; }
  kill "$server"
  wait "$server"
fi
exit "$failed"
