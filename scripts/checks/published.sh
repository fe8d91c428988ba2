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

# Prints the packages of all libraries that have no licence in the folder: neither a LICENSE file in a folder with the
# package's name nor a line that begins with it. A library that belongs to no package is treated as one. Also prints such
# fonts.
list_unlicensed() { # FOLDER
  local name
  find "$1" -maxdepth 1 -type f \( -name '*.dll' -o -name '*.so*' -o -name '*.dylib' \) ! -name 'Kesh.*' | sed 's|.*/||' |
    awk -F'"' '
      NR == FNR && /^      "[^"]*": [{]/ { package = $2; sub(/\/.*/, "", package); sub(/^runtimepack\./, "", package) }
      NR == FNR && /^          "[^"]*": [{]/ { file = $2; sub(/.*\//, "", file); packages[file] = package }
      NR != FNR { print ($0 in packages ? packages[$0] : $0) }' "$1/Kesh.Desktop.deps.json" - | sort -u |
    while read -r name; do
      compgen -G "$1/licences/$name/LICENSE*" >/dev/null || grep -q "^$name  " "$1"/licences/*.txt || echo "$name"
    done
  for name in "$1"/fonts/*.ttf; do
    [ -s "${name%-*}-licence.txt" ] || basename "$name"
  done
}

publish() { # SYSTEM PROGRAM LIBRARY...
  local system=$1 file unlicensed
  shift
  # Act as if a language and a sound had been removed since the last build, and since a game was published here.
  mkdir -p "$folder/$system"/{content,assets/sounds} "artifacts/bin/Desktop/debug_$system/content"
  touch {"$folder/$system","artifacts/bin/Desktop/debug_$system"}/content/config_removed.amf "$folder/$system/assets/sounds/removed.json"
  dotnet publish src/Desktop -c Debug -r "$system" -o "$folder/$system" -v quiet -clp:NoSummary \
    -p:SelfContained="$([ "$system" = "$own" ] && echo true || echo false)" -p:PublishReadyToRun=false $built || { echo "$system can't be published"; failed=1; return; }
  for file in "$@" Kesh.Desktop.dll content/config_en.amf content/Storage assets/screens assets/art assets/phrases; do
    [ -e "$folder/$system/$file" ] || { echo "$system lacks $file"; failed=1; }
  done
  [ -z "$(find "$folder/$system" -name '*removed.*')" ] || { echo "$system contains files that were removed"; failed=1; }
  [ -z "$(find "$folder/$system" -name 'Kesh.*Compiler*' -o -name '*.md')" ] || { echo "$system brings along what only developers need"; failed=1; }
  unlicensed=$(list_unlicensed "$folder/$system")
  [ -z "$unlicensed" ] || { printf '%s lacks the licences of these. Add them to src/Desktop/Licences:\n%s\n' "$system" "$unlicensed"; failed=1; }
}
publish win-x64 Kesh.Desktop.exe SDL2.dll openal.dll alsoft.ini libSkiaSharp.dll libHarfBuzzSharp.dll e_sqlite3.dll
built=-p:BuildProjectReferences=false # The referenced projects are the same for all systems.
publish linux-x64 Kesh.Desktop libSDL2-2.0.so.0 libopenal.so alsoft.conf libSkiaSharp.so libHarfBuzzSharp.so libe_sqlite3.so
publish osx-arm64 Kesh.Desktop libSDL2-2.0.0.dylib libopenal.dylib alsoft.conf libSkiaSharp.dylib libHarfBuzzSharp.dylib libe_sqlite3.dylib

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
