# Sourced by checks that start only the server.

# serve PROGRAM OPTION...
# Starts the server on a free port and waits until players can join. Sets $server to the process id and $port to the
# port. The server writes its output to the file $log, which the caller must set.
serve() {
  local program=$1 attempt
  shift
  for attempt in 1 2 3; do
    # Systems give higher ports to programs that ask for any port. Another program may still use this one, so try again
    # if the server ends.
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

# Logs in and prints the server's answer.
log_in() {
  local body='{"auth":{"mob":{"device_id":"somebody"}},"lang":"en"}'
  exec 3<>"/dev/tcp/127.0.0.1/$port"
  printf 'POST /api/client.php?action=Auth:auth HTTP/1.0\r\nHost: 127.0.0.1:%s\r\nContent-Length: %s\r\n\r\n%s' "$port" "${#body}" "$body" >&3
  cat <&3
  exec 3>&-
}
