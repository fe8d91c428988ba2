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

${limit:+"$limit" 60} dotnet restore Kesh.slnx -v quiet -p:NuGetAudit=true -p:TreatWarningsAsErrors=false -p:ArtifactsPath="$folder" >"$folder/log" ||
  echo 'warning: The package source gave no answer about unsafe packages'
# Each project that uses a package repeats its warning.
sed -nE 's/.*: (warning NU190[0-4]: .*) \[.*/\1/p' "$folder/log" | sort -u
