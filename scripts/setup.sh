# Sourced by scripts that build or start the game. Defines functions that install what is missing.
export DOTNET_CLI_TELEMETRY_OPTOUT=1 DOTNET_NOLOGO=1
# Otherwise the SDK would need a library for languages, which small systems lack.
export DOTNET_SYSTEM_GLOBALIZATION_INVARIANT=1
# MSBuild would take these as the configuration to build, but the scripts start the usual one.
unset CONFIGURATION Configuration PLATFORM Platform

# shellcheck source=scripts/sdk.sh
source "$(dirname "${BASH_SOURCE[0]}")/sdk.sh"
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
  add_packages "$@" || { echo "Please install $what ($*)." >&2; return 1; }
}

# Installs packages of the system. Returns 1 if that fails or if the system uses another package manager than apt.
add_packages() {
  local sudo=
  [ "$(id -u)" -eq 0 ] || sudo=sudo
  command -v apt-get >/dev/null 2>&1 && command -v "${sudo:-apt-get}" >/dev/null 2>&1 || return 1
  echo "Installing $* …" >&2
  # Install even if the update fails, because one broken source of packages is enough for that.
  $sudo sh -c 'apt-get update -qq; DEBIAN_FRONTEND=noninteractive apt-get install -y -qq "$@" >/dev/null' sh "$@"
}

# Installs what the game's window needs on Linux. Other systems have it.
need_window() {
  [ "$(uname -s)" = Linux ] || return 0
  need libGL.so.1 libgl1 libgl1-mesa-dri && need libXext.so.6 libxext6 || return
  # The virtual display for machines without a screen
  has_display || need Xvfb xvfb libgl1-mesa-dri
}
