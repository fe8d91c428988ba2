#!/usr/bin/env bash
# Builds a library that uses two others in a folder whose name contains characters with a meaning in MSBuild, with the
# settings of all projects. Players have names such as O'Brien, and so have their folders. The environment contains
# variables for other programs that MSBuild would take as properties.
set -uo pipefail
cd "$(dirname "$0")/../.."
export VERSION=latest CONFIGURATION=Release PLATFORM=x64 TARGETFRAMEWORKS=net8.0 OUTPUTPATH=elsewhere/ OUTDIR=elsewhere/
source scripts/setup.sh
need_sdk || exit 1
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
root="$folder/O'Brien & Söhne; 100% (new)"
for name in One Two Both; do
  mkdir -p "$root/src/$name"
  echo "public static class $name;" >"$root/src/$name/$name.cs"
  echo '<Project Sdk="Microsoft.NET.Sdk" />' >"$root/src/$name/$name.csproj"
done
cat >"$root/src/Both/Both.csproj" <<'END'
<Project Sdk="Microsoft.NET.Sdk">
  <ItemGroup>
    <ProjectReference Include="../One/One.csproj;../Two/Two.csproj" />
  </ItemGroup>
</Project>
END
echo '<Solution><Project Path="src/Both/Both.csproj" /></Solution>' >"$root/All.slnx"
cp Directory.* BannedSymbols.txt global.json .editorconfig "$root"
dotnet build "$root/All.slnx" -v quiet -clp:NoSummary && [ -e "$root/artifacts/bin/Both/debug/Kesh.Two.dll" ]
