#!/usr/bin/env bash
# Starts only the server, during maintenance and for newer games only, and checks that the answer to a login contains
# both. Also checks that the server refuses older games than its own by default, that it tells its host how to let in
# other machines and where its files are, and that it refuses invalid values for its options.
set -uo pipefail
cd "$(dirname "$0")/../.."
source scripts/setup.sh
source scripts/serve.sh
need_sdk || exit 1
log=$(mktemp)
program=artifacts/bin/Desktop/debug/Kesh.Desktop
trap 'kill "$server" 2>/dev/null; wait "$server"; rm -f "$log"' EXIT
serve "$program" --maintenance 0,60 --min-build 7 || exit 1

# Log in again if the answer came too early, because the maintenance doesn't count as started during its first second.
for _ in {1..20}; do
  answer=$(log_in)
  grep -q '"isMaintenance":true' <<<"$answer" && break
  sleep 0.1
done
failed=0
for part in '"isMaintenance":true' '"minClientVersion":"\?7'; do
  grep -q "$part" <<<"$answer" || { echo "The login's answer lacks $part: $answer"; failed=1; }
done

grep -q -- '--address' "$log" || { echo "The host doesn't learn how other machines can join: $(cat "$log")"; failed=1; }
for kind in 'data are in' 'log is'; do
  [ -e "$(sed -n "s/.* $kind //p" "$log")" ] || { echo "The host doesn't learn where the $kind: $(cat "$log")"; failed=1; }
done
grep -q 'letters' <<<"$("$program" --profile 'my friend' 2>&1 | head -n 1)" || { echo "The player doesn't learn which names profiles can have"; failed=1; }

build=$(sed -n 's/.* Version = "[0-9.]*\.\([0-9]*\)";/\1/p' src/Core/App/BuildConfig.cs)
for least in "$build" 0; do
  kill "$server"
  wait "$server"
  # shellcheck disable=SC2046
  serve "$program" $([ "$least" = 0 ] && echo --min-build 0) || exit 1
  answer=$(log_in)
  grep -q "\"minClientVersion\":\"\?$least\b" <<<"$answer" || { echo "Games older than build $least should be refused: $answer"; failed=1; }
done

for wrong in '--maintenance 30' '--maintenance 30,0' '--maintenance soon,60' '--min-build new' '--address localhost' '--server http://127.0.0.1:7070'; do
  # shellcheck disable=SC2086
  "$program" serve --fresh --port "$port" $wrong >/dev/null 2>&1
  [ $? -eq 2 ] || { echo "\"serve $wrong\" isn't refused"; failed=1; }
done
refuse() { # REASON OPTION...: the options are refused with a text that contains the reason
  local reason=$1 text
  shift
  text=$("$program" --fresh --seconds 1 "$@" 2>&1)
  [ $? -eq 2 ] && grep -qe "$reason" <<<"$text" || { echo "\"$*\" isn't refused because of \"$reason\": $text"; failed=1; }
}
refuse encrypted --server https://192.168.1.5:7070
refuse 'use --address' serve --address 0.0.0.0
for wrong in 192.168.1.5:7070 http://192.168.1.5 http://192.168.1.5:7070/api 'http://[::1]:7070'; do refuse 'such as http://' --server "$wrong"; done
exit "$failed"
