import { homedir, tmpdir } from 'node:os'
import { join } from 'node:path'
import { readFileNow } from '../../../core/system/read-file'
import type { Folders } from '../platform'

/**
 * The researcher's own folders. On Linux the desktop keeps their places, which follow its language.
 * While developing, another home can stand in for the home and documents folders.
 */
export function knownFolders(otherHome?: string, system = process.platform): Folders {
  const home = homedir()
  const places = system === 'linux' ? desktopPlaces(home) : {}
  return {
    home: otherHome || home,
    documents: otherHome
      ? join(otherHome, 'Documents')
      : (places.DOCUMENTS ?? join(home, 'Documents')),
    desktop: places.DESKTOP ?? join(home, 'Desktop'),
    downloads: places.DOWNLOAD ?? join(home, 'Downloads'),
    appDataParent: join(home, 'Library', 'Application Support'),
    temporary: tmpdir(),
  }
}

function desktopPlaces(home: string): Record<string, string | undefined> {
  try {
    const lines = String(readFileNow(join(home, '.config', 'user-dirs.dirs')))
    const entries = lines.matchAll(/^XDG_(\w+)_DIR="(\$HOME)?([^"]*)"/gm)
    return Object.fromEntries(
      [...entries].map(([, name, inHome, path = '']) => [name, inHome ? join(home, path) : path]),
    )
  } catch {
    return {}
  }
}
