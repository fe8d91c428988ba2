#!/usr/bin/env bash
# Warns of packages with known security faults, but doesn't fail. Builds don't look for them, because if the package source
# never answers, a build would wait for more than ten minutes.
set -uo pipefail
cd "$(dirname "$0")/../.."
source scripts/setup.sh
need_sdk || exit 1
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
limit=$(command -v timeout || true) # macOS has no timeout.

# Not every package source has data about such faults, and a restore says nothing if they are missing. So look for them
# among the files that it has fetched.
export NUGET_HTTP_CACHE_PATH=$folder/fetched
${limit:+"$limit" 60} dotnet restore Kesh.slnx -v quiet -p:NuGetAudit=true -p:TreatWarningsAsErrors=false -p:ArtifactsPath="$folder" >"$folder/log" &&
  [ -n "$(find "$folder" -name 'vuln_data*')" ] ||
  echo "warning: Packages with security faults wouldn't be noticed, because the package source gave no data about them"
# Each project that uses a package repeats its warning.
sed -nE 's/.*: (warning NU190[0-4]: .*) \[.*/\1/p' "$folder/log" | sort -u
