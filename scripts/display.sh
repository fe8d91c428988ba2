# Sourced by what opens the game's window: gives it a display, a virtual one where there is no screen.
# Sets display_pid when it started one; stop_display ends it.
display_pid=
start_display() {
  [ "$(uname -s)" = Linux ] || return 0
  [ -z "${DISPLAY:-}${WAYLAND_DISPLAY:-}" ] || [ "${1:-}" = --virtual ] || return 0
  local number
  number=$(mktemp)
  Xvfb -displayfd 3 -screen 0 1280x1400x24 -nolisten tcp 3>"$number" 2>/dev/null &
  display_pid=$!
  for _ in $(seq 100); do
    [ -s "$number" ] && break
    sleep 0.05
  done
  DISPLAY=:$(cat "$number")
  rm -f "$number"
  [ "$DISPLAY" != : ] || { echo "The virtual display didn't start." >&2; return 1; }
  # Software OpenGL, no sound, and the real window system's settings out of the way.
  export DISPLAY LIBGL_ALWAYS_SOFTWARE=1 SDL_VIDEODRIVER=x11 ALSOFT_DRIVERS=null
  unset WAYLAND_DISPLAY
}
stop_display() { [ -z "$display_pid" ] || kill "$display_pid" 2>/dev/null; }
