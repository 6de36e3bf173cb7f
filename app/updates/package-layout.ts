import { dirname, join, relative } from 'node:path'

const mac = process.platform === 'darwin'

/** What a package unpacks to, in the folder where somebody puts it. */
export const PACKAGE_FOLDER = mac ? 'Quillmoor.app' : 'Quillmoor'

/** Starts the app, from that folder. */
export const LAUNCHER = mac ? 'Contents/MacOS/Quillmoor' : 'Quillmoor'

/** What it runs: `launcherText`. */
export const LAUNCH_SCRIPT = mac ? 'Contents/Resources/launch' : 'bin/launch'

/** Node itself, from that folder. */
export const NODE = mac ? 'Contents/MacOS/node' : 'bin/node'

/** The app's own files, from that folder. */
export const APP_FILES = mac ? 'Contents/Resources/app' : '.'

/** Below the data folder. A package stays as it was downloaded: its updates lie here. */
export const UPDATES_FOLDER = 'updates'

/** Of a package's updates, a link to the one that starts in its place. */
export const CURRENT = 'current'

/** A link to the one that started until then: it does so again when the newest doesn't come up. */
export const BEFORE = 'before'

/** The folder that names, by a file each, the versions that didn't come up. */
export const FAILED_STARTS = 'failed'

/** Beside an unpacked version: the starts that haven't shown a window yet, a line each. */
export const STARTS = 'starts'

/** What that file is called from the first window on. */
export const CAME_UP = 'came-up'

/** The exit code of an app that this machine keeps from starting, as any version of it would be. */
export const MACHINE_LACKS = 69

/** What the launcher tells the app that it starts. */
export const LAUNCHER_ENV = 'QUILLMOOR_LAUNCHER'
export const FAILED_UPDATE_ENV = 'QUILLMOOR_FAILED_UPDATE'

/**
 * Starts the package, or the update that took its place. Each package looks for its own updates
 * only: somebody who downloads another version gets that one.
 *
 * An update's first start is watched. When it crashes, shows no window for two minutes, or was
 * started three times in vain, the version before starts, at last the package itself.
 */
export const launcherText = (version: string): string => `#!/bin/sh
root=$(cd "$(dirname "$(readlink -f "$0")")/${relative(dirname(LAUNCH_SCRIPT), '.')}" && pwd -P)
data=\${QUILLMOOR_DATA:-"$HOME/Library/Application Support/Quillmoor"}
updates="$data/${UPDATES_FOLDER}/${version}"
: "\${${LAUNCHER_ENV}:="$root/${LAUNCHER}"}"
export ${LAUNCHER_ENV}

for link in ${CURRENT} ${BEFORE}; do
  version=$(readlink "$updates/$link") || continue
  version=\${version%%/*}
  update="$updates/$version"
  start="$update/${PACKAGE_FOLDER}/${LAUNCHER}"
  if [ ! -x "$start" ]; then continue; fi
  if [ -e "$update/${CAME_UP}" ]; then exec "$start" "$@"; fi
  if [ -e "$updates/${FAILED_STARTS}/$version" ]; then continue; fi
  starts="$update/${STARTS}"
  echo started >>"$starts" || exec "$start" "$@"
  if [ "$(wc -l <"$starts")" -le 3 ]; then
    "$start" "$@" &
    app=$!
    stopped=
    trap 'stopped=yes; kill $app' HUP INT TERM
    waits=0
    while kill -0 $app 2>/dev/null && [ -e "$starts" ]; do
      if [ $waits -eq 600 ]; then kill -9 $app; fi
      waits=$((waits + 1))
      sleep 0.2
    done
    wait $app
    code=$?
    # A signal ends the waiting, and the app takes a moment to end.
    while kill -0 $app 2>/dev/null; do wait $app; code=$?; done
    trap - HUP INT TERM
    if [ $code -eq ${MACHINE_LACKS} ]; then rm -f "$starts"; fi
    if [ $code -eq 0 ] || [ -n "$stopped" ] || [ ! -e "$starts" ]; then exit $code; fi
  fi
  mkdir -p "$updates/${FAILED_STARTS}"
  : >"$updates/${FAILED_STARTS}/$version"
  export ${FAILED_UPDATE_ENV}="$version"
done
exec "$root/${NODE}" "$root/${join(APP_FILES, 'dist/main.js')}" "$@"
`
