import { realpath } from 'node:fs/promises'
import { homedir } from 'node:os'
import { resolve } from 'node:path'
import { teamDrive } from './drive/drives'
import { findGit, repoHost, repoOf } from './git/git'
import type { Sharing } from './model/sharing'
import { GIT_WARNING, ICLOUD_WARNING } from './sharing-warnings'

/** How a folder is shared, told from where it lies; null for one that isn't. */
export async function sharingOf(
  folder: string,
  { home = homedir(), git = findGit }: { home?: string; git?: typeof findGit } = {},
): Promise<Sharing | null> {
  const here = await real(folder)
  const drive = teamDrive(here)
  const repo = await repoOf(here, await real(home))
  if (drive) {
    const warnings = drive === 'iCloud Drive' ? [ICLOUD_WARNING] : []
    return { via: 'drive', drive, warnings: repo ? [...warnings, GIT_WARNING] : warnings }
  }
  if (!repo) return null
  const bin = await git()
  const host = bin ? await repoHost({ program: bin, root: repo }) : null
  return { via: 'git', repo, host, git: bin !== null, warnings: [] }
}

/** The same for whoever needs to know no more, without asking git. */
export const isSharedByGit = async (folder: string, home = homedir()): Promise<boolean> =>
  !teamDrive(folder) && (await repoOf(folder, await real(home))) !== null

/** Teammates see each other only through a drive, which carries their records at once. */
export const keepsPresence = (sharing: Sharing | null): boolean => sharing?.via === 'drive'

/** With links resolved, as far as the folder is there. */
export const real = (folder: string): Promise<string> =>
  realpath(folder).catch(() => resolve(folder))
