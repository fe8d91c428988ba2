#!/usr/bin/env bash
# Starts the server alone, with maintenance under way and for newer games only, and looks whether a login hears of both.
set -uo pipefail
cd "$(dirname "$0")/../.."
log=$(mktemp)
program=artifacts/bin/Desktop/debug/Kesh.Desktop
start() {
  # Below those that systems lend to whoever needs one; somebody may have it all the same.
  port=$((20000 + RANDOM % 12000))
  "$program" serve --fresh --port "$port" --maintenance 0,60 --min-build 7 >"$log" 2>&1 &
  server=$!
  until grep -q 'Players join' "$log"; do
    kill -0 "$server" 2>/dev/null || return 1
    sleep 0.1
  done
}
trap 'kill "$server" 2>/dev/null; wait "$server"; rm -f "$log"' EXIT
start || start || start || { cat "$log"; exit 1; }

body='{"auth":{"mob":{"device_id":"somebody"}},"lang":"en"}'
exec 3<>"/dev/tcp/127.0.0.1/$port"
printf 'POST /api/client.php?action=Auth:auth HTTP/1.0\r\nHost: 127.0.0.1:%s\r\nContent-Length: %s\r\n\r\n%s' "$port" "${#body}" "$body" >&3
answer=$(cat <&3)
failed=0
for part in '"isMaintenance":true' '"minClientVersion":"\?7'; do
  grep -q "$part" <<<"$answer" || { echo "The login's answer lacks $part: $answer"; failed=1; }
done
for wrong in '--maintenance 30' '--maintenance 30,0' '--maintenance soon,60' '--min-build new'; do
  # shellcheck disable=SC2086
  "$program" serve --fresh --port "$port" $wrong >/dev/null 2>&1
  [ $? -eq 2 ] || { echo "\"serve $wrong\" isn't refused"; failed=1; }
done
exit "$failed"
