#!/usr/bin/env bash
# In C# files, comments have at most 120 columns and other lines 160, and System comes first among the usings.
set -uo pipefail
cd "$(dirname "$0")/../.."
export LC_ALL=C.UTF-8 # Counts letters, not bytes.

failed=0
report() { # TEXT: what the command's output lists breaks this rule
  local found
  found=$(cat)
  [ -z "$found" ] || { printf '%s:\n%s\n' "$1" "$found"; failed=1; }
}
report 'Comments longer than 120 columns' < <(git grep -nE -e '^.{121,}$' --and -e '(^|[ ;{})])//' -- '*.cs')
report 'Lines longer than 160 columns' < <(git grep -nE '^.{161,}$' -- '*.cs')
report 'System comes after other usings' < <(git ls-files -z -- '*.cs' | xargs -0 awk '
  FNR == 1 { others = 0 }
  /^using System[.;]/ && others { print FILENAME ":" FNR ": " $0 }
  /^using [A-Z][A-Za-z0-9_.]*;/ && !/^using System[.;]/ { others = 1 }')
exit "$failed"
