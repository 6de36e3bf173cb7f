import { readdir, readlink, realpath } from 'node:fs/promises'
import { basename, dirname, join, resolve } from 'node:path'
import { ReadableError } from '../../../base/errors'
import { isThere } from '../../../kernel/workspace-path'
import { nullIfMissing } from '../../../system/null-if-missing'
import { quickLstat, quickStat } from '../../../system/quick-stat'
import { readFile } from '../../../system/read-file'
import { pathFrom, withHome } from './paths'
import type { GitSetting } from './settings'

/** Git checks objects itself, and repositories inside this one are looked at for themselves. */
const NOT_READ_WHOLE = ['objects', 'lfs', 'modules']
/** Git only reads what is there, and many keep theirs elsewhere. */
const ONLY_READ = ['hooks', 'info']
/** Files there tell sizes that aren't theirs. */
const SYSTEM = /^\/(dev|proc|sys)\//

/**
 * Git reads most of its files until they end, however much memory that takes: a link to a device
 * in their place would never end. A link to any other file would have git write over that, as it
 * does with `FETCH_HEAD` whenever it looks for news. Gives the folders that hold them: a second work tree shares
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
      const isFolder = entry.isDirectory() || (await quickStat(path))?.isDirectory()
      if (!isFolder && (await isEndless(path)))
        throw new ReadableError(
          `${path} isn't an ordinary file, and git would read it without end. Remove it, then open the Workspace again.`,
        )
      const mayLead = !isFolder && ONLY_READ.includes(basename(place))
      if (entry.isSymbolicLink() && !mayLead && (await leadsAstray(path)))
        throw new ReadableError(
          `${path} leads out of the repository, and git would write there. Remove it, then open the Workspace again.`,
        )
      if (isFolder) await look(path)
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

/** Repositories may share files and folders by links, also such as aren't there yet. */
async function leadsAstray(link: string): Promise<boolean> {
  const found = await realpath(link).catch(nullIfMissing)
  const target = found ?? pathFrom(dirname(link), await readlink(link))
  const isOther = basename(target) !== basename(link) || !(await isThere(`${dirname(target)}/HEAD`))
  return isOther || (!found && (await quickLstat(target)) !== null)
}

/** The same for files that a repository's settings name, such as one with more attributes. */
export async function requireOrdinaryValues(
  place: string,
  settings: readonly GitSetting[],
): Promise<void> {
  for (const { name, value } of settings) {
    const path = pathFrom(place, withHome(value.replace(/^:\(optional\)/, '')))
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
