# Sourced by checks that start the server alone.

# serve PROGRAM OPTION...: starts it on a port that was free just now, and sets $server, its process, and $port. What it says is in $log.
serve() {
  local program=$1 attempt
  shift
  for attempt in 1 2 3; do
    # Below those that systems lend to whoever needs one; somebody may have it all the same.
    port=$((20000 + RANDOM % 12000))
    : >"$log"
    "$program" serve --fresh --port "$port" "$@" >"$log" 2>&1 &
    server=$!
    until grep -q 'Players join' "$log"; do
      kill -0 "$server" 2>/dev/null || continue 2
      sleep 0.1
    done
    return
  done
  cat "$log"
  return 1
}

# log_in: prints the server's answer to a login.
log_in() {
  local body='{"auth":{"mob":{"device_id":"somebody"}},"lang":"en"}'
  exec 3<>"/dev/tcp/127.0.0.1/$port"
  printf 'POST /api/client.php?action=Auth:auth HTTP/1.0\r\nHost: 127.0.0.1:%s\r\nContent-Length: %s\r\n\r\n%s' "$port" "${#body}" "$body" >&3
  cat <&3
  exec 3>&-
}
