import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { comparePlain } from '../../base/text'
import { isThere } from '../../kernel/workspace-path'

const ICLOUD = 'iCloud Drive'
const ICLOUD_DOCUMENTS = /\/Library\/Mobile Documents\/com~apple~CloudDocs(\/|$)/
/** In the home folder: where macOS gathers the drives. */
export const CLOUD_STORAGE = 'Library/CloudStorage'

/** Provider folders in `Library/CloudStorage`, by how their names begin. */
const PROVIDERS: [name: RegExp, drive: string][] = [
  [/^OneDrive\b/, 'OneDrive'],
  [/^GoogleDrive\b/, 'Google Drive'],
  [/^Dropbox\b/, 'Dropbox'],
]

/** The synced drive a path lies in, whichever provider's it is. */
export function teamDrive(folder: string): string | null {
  if (ICLOUD_DOCUMENTS.test(folder)) return ICLOUD
  const provider = /\/Library\/CloudStorage\/([^/]+)/.exec(folder)?.[1]
  if (!provider) return null
  const known = PROVIDERS.find(([name]) => name.test(provider))
  return known?.[1] ?? (provider.split('-', 1)[0] || provider)
}

/**
 * The drive whose names for conflict copies hold in a Workspace. It also knows
 * the folders that drives kept before macOS gathered them in one place.
 */
export function driveOf(root: string): string | null {
  const marks: [place: RegExp, drive: string][] = [
    [/\/Library\/Mobile Documents\//, ICLOUD],
    [/\/CloudStorage\/OneDrive|\/OneDrive( - [^/]+)?(\/|$)/, 'OneDrive'],
    [/\/CloudStorage\/GoogleDrive-|\/Google Drive(\/|$)/, 'Google Drive'],
    [/\/CloudStorage\/Dropbox|\/Dropbox( \([^/]+\))?(\/|$)/, 'Dropbox'],
  ]
  return marks.find(([place]) => place.test(root))?.[1] ?? null
}

/** The first Google Drive account's folder for files of one's own. */
export async function googleDrive(
  home: string,
): Promise<{ folder: string; sharedDrives: boolean } | null> {
  const storage = join(home, CLOUD_STORAGE)
  const accounts = (await readdir(storage).catch(() => []))
    .filter((name) => name.startsWith('GoogleDrive-'))
    .sort(comparePlain)
  if (accounts.length === 0) return null
  const account = join(storage, accounts[0]!)
  const own = join(account, 'My Drive')
  return {
    folder: (await isThere(own)) ? own : account,
    sharedDrives: await isThere(join(account, 'Shared drives')),
  }
}

/** Hidden folders, and where OneDrive gathers the libraries that others share: it takes no files itself. */
const NO_DRIVE = /^\.|^OneDrive-SharedLibraries\b/

/** Where a new team Workspace goes unless the researcher picks another place. */
export async function teamFolder(home: string): Promise<string> {
  const google = await googleDrive(home)
  if (google) return google.folder
  const storage = join(home, CLOUD_STORAGE)
  const entries = await readdir(storage, { withFileTypes: true }).catch(() => [])
  const drives = entries
    .filter((entry) => entry.isDirectory() && !NO_DRIVE.test(entry.name))
    .map(({ name }) => name)
    .sort(comparePlain)
  const known = PROVIDERS.flatMap(([begins]) => drives.filter((name) => begins.test(name)))
  const drive = known[0] ?? drives[0]
  // What lies beside the drives' folders is synced by none of them.
  return drive ? join(storage, drive) : home
}
