const mac = process.platform === 'darwin'

/** What a package unpacks to, in the folder where somebody puts it. */
export const PACKAGE_FOLDER = mac ? 'Quillmoor.app' : 'Quillmoor'

/** Starts the app, from that folder. */
export const LAUNCHER = mac ? 'Contents/MacOS/Quillmoor' : 'Quillmoor'

/** Node itself, from that folder. */
export const NODE = mac ? 'Contents/MacOS/node' : 'bin/node'

/** The app's own files, from that folder. */
export const APP_FILES = mac ? 'Contents/Resources/app' : '.'

/** Below the data folder. A package stays as it was downloaded: its updates lie here. */
export const UPDATES_FOLDER = 'updates'

/** Of a package's updates, a link to the one that starts in its place. */
export const CURRENT = 'current'

/**
 * Starts the package, or the update that took its place. Each package looks for its own updates
 * only: somebody who downloads another version gets that one.
 */
export const launcherText = (version: string): string => `#!/bin/sh
here=$(dirname "$(readlink -f "$0")")
data=\${QUILLMOOR_DATA:-"$HOME/Library/Application Support/Quillmoor"}
update="$data/${UPDATES_FOLDER}/${version}/${CURRENT}/${LAUNCHER}"
if [ -x "$update" ]; then exec "$update" "$@"; fi
exec "$here/${mac ? 'node' : NODE}" "$here/${mac ? '../Resources/app/' : ''}dist/main.js" "$@"
`
