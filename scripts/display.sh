# start_display makes sure that there is a display. On Linux without a screen, or with --virtual, it starts a virtual one
# and sets display_pid. stop_display ends it.
display_pid=

# Whether the environment names a display. A local X display must also be running, so that it has a socket.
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
  # Use software OpenGL and no sound, and ignore the settings of the real window system. Without a graphics card,
  # textures are in main memory, and huge pages make it faster to allocate. Nobody could close a message box.
  export KESH_UNSEEN=1 DISPLAY GLIBC_TUNABLES=glibc.malloc.hugetlb=1 LIBGL_ALWAYS_SOFTWARE=1 SDL_VIDEODRIVER=x11 ALSOFT_DRIVERS=null
  unset WAYLAND_DISPLAY
}
stop_display() { [ -z "$display_pid" ] || kill "$display_pid" 2>/dev/null; }
