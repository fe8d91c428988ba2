#!/usr/bin/env bash
# Spaces and line ends as .editorconfig says. "dotnet format whitespace" puts them right.
cd "$(dirname "$0")/../.." && dotnet format whitespace . --folder --verify-no-changes --exclude artifacts
