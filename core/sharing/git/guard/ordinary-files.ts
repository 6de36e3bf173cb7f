import { readdir, realpath } from 'node:fs/promises'
import { homedir } from 'node:os'
import { basename, dirname, join, resolve } from 'node:path'
import { ReadableError } from '../../../base/errors'
import { isThere } from '../../../kernel/workspace-path'
import { nullIfMissing } from '../../../system/null-if-missing'
import { quickStat } from '../../../system/quick-stat'
import { readFile } from '../../../system/read-file'
import type { GitSetting } from './settings'

/** Git checks objects itself, and repositories inside this one are looked at for themselves. */
const NOT_READ_WHOLE = ['objects', 'lfs', 'modules']
/** Files there tell sizes that aren't theirs. */
const SYSTEM = /^\/(dev|proc|sys)\//

/**
 * Git reads most of its files until they end, however much memory that takes: a link to a device
 * in their place would never end. Gives the folders that hold them: a second work tree shares
 * those of the first.
 */
export async function requireOrdinaryFiles(gitFolder: string): Promise<string[]> {
  const shared = await readFile(join(gitFolder, 'commondir'), 'utf8').catch(nullIfMissing)
  const folders = [gitFolder, ...(shared ? [resolve(gitFolder, shared.trimEnd())] : [])]
  const seen = new Set<string>()

  async function look(folder: string, skipped: readonly string[] = []): Promise<void> {
    const place = await realpath(folder).catch(() => folder)
    if (seen.has(place)) return
    seen.add(place)
    for (const entry of await readdir(place, { withFileTypes: true }).catch(() => [])) {
      if (entry.isFile() || skipped.includes(entry.name)) continue
      const path = join(place, entry.name)
      if (!entry.isDirectory() && ((await isEndless(path)) || (await leadsAstray(path))))
        throw new ReadableError(
          `${path} isn't an ordinary file, and git would read it without end. Remove it, then open the Workspace again.`,
        )
      if (entry.isDirectory() || (await quickStat(path))?.isDirectory()) await look(path)
    }
  }

  for (const folder of folders) {
    await look(folder, NOT_READ_WHOLE)
    await look(join(folder, 'objects', 'info'))
  }
  return folders
}

async function isEndless(path: string): Promise<boolean> {
  const found = await quickStat(path)
  if (!found || found.isDirectory()) return false
  return !found.isFile() || SYSTEM.test(await realpath(path).catch(() => ''))
}

/** Repositories may share folders by links; any other could lead through the whole disk. */
async function leadsAstray(link: string): Promise<boolean> {
  if (!(await quickStat(link))?.isDirectory()) return false
  const folder = await realpath(link)
  return basename(folder) !== basename(link) || !(await isThere(join(dirname(folder), 'HEAD')))
}

/** The same for files that a repository's settings name, such as one with more attributes. */
export async function requireOrdinaryValues(
  place: string,
  settings: readonly GitSetting[],
): Promise<void> {
  for (const { name, value } of settings) {
    const path = resolve(place, value.replace(/^:\(optional\)/, '').replace(/^~(?=\/)/, homedir()))
    if (path !== '/dev/null' && onDiskOf(place, path) && (await isEndless(path)))
      throw new ReadableError(
        `The repository's setting ${name} leads to ${path}, which isn't an ordinary file, and git would read it without end. Remove the setting, then open the Workspace again.`,
      )
  }
}

/** The top of another disk than the system's own, which may not answer. */
const diskOf = (path: string): string | undefined =>
  /^\/(Volumes|mnt|media|net)\/[^/]+/.exec(path)?.[0]

export const onDiskOf = (place: string, path: string): boolean => diskOf(path) === diskOf(place)
