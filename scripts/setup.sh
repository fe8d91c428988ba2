# Installs what the game's window needs on Linux. Installs nothing on other systems.
export DOTNET_CLI_TELEMETRY_OPTOUT=1 DOTNET_NOLOGO=1

# shellcheck source=scripts/display.sh
source "$(dirname "${BASH_SOURCE[0]}")/display.sh"

# ldconfig is in one of these folders, which are often missing from an ordinary user's PATH.
PATH=$PATH:/usr/sbin:/sbin

# need COMMAND-OR-LIBRARY PACKAGE...
# Installs the packages if there is no such command or library.
need() {
  local what=$1
  shift
  command -v "$what" >/dev/null 2>&1 && return
  [[ $(ldconfig -p 2>/dev/null) == *"$what"* ]] && return
  local sudo=()
  [ "$(id -u)" -eq 0 ] || sudo=(sudo)
  if ! command -v apt-get >/dev/null 2>&1 || ! command -v "${sudo[0]:-apt-get}" >/dev/null 2>&1; then
    echo "Please install $what ($*)." >&2
    return 1
  fi
  echo "Installing $* …" >&2
  "${sudo[@]}" apt-get update -qq && "${sudo[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq "$@" >/dev/null
}

if [ "$(uname -s)" = Linux ]; then
  need libGL.so.1 libgl1 libgl1-mesa-dri
  need libXext.so.6 libxext6
  # The virtual display for machines without a screen
  has_display || need Xvfb xvfb libgl1-mesa-dri
fi
