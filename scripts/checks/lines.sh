#!/usr/bin/env bash
# In C# files, comments have at most 120 columns and other lines 160, and usings are sorted as "dotnet format" does it.
set -uo pipefail
cd "$(dirname "$0")/../.."
export LC_ALL=C.UTF-8 # Counts letters, not bytes.

failed=0
report() { # TEXT: what the command's output lists breaks this rule
  local found
  found=$(cat)
  [ -z "$found" ] || { printf '%s:\n%s\n' "$1" "$found"; failed=1; }
}
# Copies of the project without its history are checked, too, so don't ask git for the files.
search() { grep -rnE --include='*.cs' --exclude-dir=artifacts "$1" .; }
report 'Comments longer than 120 columns' < <(search '^.{121,}$' | grep -E '^[^:]*:[0-9]+:(.*[ ;{})])?//')
report 'Lines longer than 160 columns' < <(search '^.{161,}$')
# Namespaces come first, then classes (static), then aliases. System is the first of each.
report 'Usings in the wrong order, which "dotnet format" corrects' < <(find . -name artifacts -prune -o -name '*.cs' -print0 | xargs -0 awk '
  FNR == 1 { last = "" }
  /^using (static )?[A-Z][A-Za-z0-9_.]*( = .*)?;/ {
    name = $2 == "static" ? $3 : $2
    key = ($2 == "static" ? 1 : $3 == "=" ? 2 : 0) (name ~ /^System[.;]/ ? 0 : 1) tolower(name)
    gsub(/[.]/, "\001", key)
    sub(/;/, "", key)
    if (key < last) { print FILENAME ":" FNR ": " $0 }
    last = key
  }')
exit "$failed"
