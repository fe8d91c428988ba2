#!/usr/bin/env bash
# Checks spaces and line ends against .editorconfig. "dotnet format whitespace" corrects them.
cd "$(dirname "$0")/../.." && source scripts/setup.sh && need_sdk && dotnet format whitespace . --folder --verify-no-changes --exclude artifacts
