# Sourced by what opens the game's window: gives it a display, a virtual one where there is no screen.
# Sets display_pid when it started one; stop_display ends it.
display_pid=

# A local display has a socket; one that was left over in the environment has none.
has_display() {
  [ -z "${WAYLAND_DISPLAY:-}" ] || return 0
  case "${DISPLAY:-}" in
    '') return 1 ;;
    :*) local number=${DISPLAY#:}; [ -S "/tmp/.X11-unix/X${number%%.*}" ] ;;
  esac
}

start_display() {
  [ "$(uname -s)" = Linux ] || return 0
  if [ "${1:-}" != --virtual ] && has_display; then return 0; fi
  local number
  number=$(mktemp)
  Xvfb -displayfd 3 -screen 0 1600x1400x24 -nolisten tcp 3>"$number" 2>/dev/null &
  display_pid=$!
  until [ -s "$number" ] || ! kill -0 "$display_pid" 2>/dev/null; do sleep 0.05; done
  DISPLAY=:$(cat "$number")
  rm -f "$number"
  [ "$DISPLAY" != : ] || { echo "The virtual display didn't start." >&2; return 1; }
  # Software OpenGL, no sound, and the real window system's settings out of the way. Textures are memory here, which
  # comes much faster in large pieces.
  export DISPLAY GLIBC_TUNABLES=glibc.malloc.hugetlb=1 LIBGL_ALWAYS_SOFTWARE=1 SDL_VIDEODRIVER=x11 ALSOFT_DRIVERS=null
  unset WAYLAND_DISPLAY
}
stop_display() { [ -z "$display_pid" ] || kill "$display_pid" 2>/dev/null; }
