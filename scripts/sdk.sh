# need_sdk makes sure that there is a .NET SDK that fits global.json, and that dotnet and the built programs find it.
# Installs one if the system's packages have it. Otherwise prints how to get one, and returns 1.
need_sdk() {
  local wanted series folder others
  wanted=$(sed -n 's/.*"version": "\([^"]*\)".*/\1/p' "$(dirname "${BASH_SOURCE[0]}")/../global.json")
  series=${wanted%.*}
  folder=$(find_sdk "$wanted")
  if [ -z "$folder" ] && add_packages "dotnet-sdk-$series"; then
    folder=$(find_sdk "$wanted")
  fi
  if [ -z "$folder" ]; then
    others=$(list_sdks | sed 's/ .*//' | sort -u | paste -sd ' ' -)
    cat >&2 <<END
Kesh needs the .NET SDK $series with ASP.NET Core${others:+, but this machine only has $others}.
Get it from https://dotnet.microsoft.com/download/dotnet/$series, or install it into ~/.dotnet with
    curl -fsSL https://dot.net/v1/dotnet-install.sh | bash -s -- --channel $series
END
    return 1
  fi
  # Built programs look for the runtime in DOTNET_ROOT and the system's folder, not in PATH. The other two variables would
  # replace DOTNET_ROOT.
  unset DOTNET_ROOT_X64 DOTNET_ROOT_ARM64
  export DOTNET_ROOT=$folder PATH=$folder:$PATH
}

# Prints the folder of the first SDK of the wanted series, such as 10.0, that isn't older than the wanted version.
find_sdk() {
  local wanted=$1 version folder number
  while read -r version folder; do
    [[ $version == "${wanted%.*}".* ]] || continue
    number=${version#"${wanted%.*}".}
    if { [ "$version" = "$wanted" ] || [ "${number%%[!0-9]*}" -gt "${wanted##*.}" ]; } &&
        [ -x "$folder/dotnet" ] && [ -d "$folder/shared/Microsoft.AspNetCore.App" ]; then
      echo "$folder"
      return
    fi
  done < <(list_sdks)
}

# Prints the version and the folder of each SDK in PATH, DOTNET_ROOT and the folders that installers use.
list_sdks() {
  local program version folder
  while IFS= read -r program; do
    [ ! -x "$program" ] || "$program" --list-sdks 2>/dev/null </dev/null
  done < <(type -aP dotnet
    printf '%s/dotnet\n' "${DOTNET_ROOT:-}" ~/.dotnet /usr/share/dotnet /usr/lib/dotnet /usr/local/share/dotnet) |
    # On Windows, the lines have backslashes and end with a carriage return.
    sed -n 's|^\([^ ]*\) \[\(.*\)[/\\]sdk\]\r*$|\1 \2|p' |
    while read -r version folder; do
      # PATH can't contain C:\…, because a colon separates its folders.
      ! command -v cygpath >/dev/null || folder=$(cygpath -u "$folder")
      echo "$version $folder"
    done
}
