import { readdir, realpath, stat } from 'node:fs/promises'
import { availableParallelism } from 'node:os'
import { basename, dirname, join } from 'node:path'
import { isLeftByPrograms } from '../../base/left-by-programs'
import { comparePlain } from '../../base/text'
import type { DropItem } from '../../documents/model/drop'
import { checkImportPath } from '../../kernel/import-source'
import { JobCancelledError } from '../../kernel/model/errors'
import { isInside } from '../../kernel/workspace-path'
import { StudyError } from '../../records/model/errors'
import { nullIfMissing } from '../../system/null-if-missing'
import { inBackground } from '../convert/in-background'

const MOST_FILES = 200
/** Folders below a dropped one. */
const DEEPEST = 4
const AT_ONCE = Math.min(4, availableParallelism())

const underWay = new Set<AbortController>()

/** Stops the sorting that is under way: nobody waits for it any more. */
export function cancelDetectDrop(): void {
  for (const each of underWay) each.abort()
}

/** Sorts every dropped file, and every file in dropped folders, into what it most likely is. */
export async function detectDrop(paths: readonly string[]): Promise<DropItem[]> {
  const cancelling = new AbortController()
  underWay.add(cancelling)
  try {
    return await sortDropped(paths, cancelling.signal)
  } finally {
    underWay.delete(cancelling)
  }
}

async function sortDropped(paths: readonly string[], signal: AbortSignal): Promise<DropItem[]> {
  const files: string[] = []
  const links = new Set<string>()
  for (const path of paths) {
    const dropped = checkImportPath(path)
    await collect(
      { files, links, home: await realpath(dirname(dropped)).catch(nullIfMissing) },
      dropped,
      0,
    )
  }
  if (files.length > MOST_FILES)
    throw new StudyError(
      "That is more than 200 files: drop fewer at once, or the folder that holds just the Study's files.",
    )
  const items: (DropItem | null)[] = []
  const queue = files.entries()
  const sortSome = async () => {
    for (const [index, file] of queue)
      items[index] = links.has(file) ? linkItem(file) : await sorted(file, signal)
  }
  await Promise.all(Array.from({ length: AT_ONCE }, sortSome))
  return items.filter((item) => item !== null)
}

/** Null for a file that went away meanwhile. */
async function sorted(file: string, cancelled: AbortSignal): Promise<DropItem | null> {
  return inBackground('sortFile', file, cancelled).catch(async () => {
    if (cancelled.aborted) throw new JobCancelledError()
    const { sortByName } = await import('./sort-file')
    return sortByName(file).catch(nullIfMissing)
  })
}

/**
 * Somebody else's folder may hold a link to a private key by the name of field notes: what leads out
 * is told as what it is, and never read.
 */
const linkItem = (path: string): DropItem => ({
  path,
  name: basename(path),
  size: 0,
  kind: 'skip',
  reason: 'A link that leads out of the folder',
  ask: false,
  document: 'other',
  documentReason: 'A link',
  stakeholder: false,
  date: null,
  options: ['skip'],
})

interface Collected {
  files: string[]
  /** Those of them that lead out. */
  links: Set<string>
  /** The real folder that everything has to be in. */
  home: string | null
}

async function collect(collected: Collected, path: string, depth: number): Promise<void> {
  const { files, links, home } = collected
  const real = await realpath(path).catch(() => null)
  // What can't be reached inside a dropped folder is no reason to refuse the rest.
  if (real === null && depth > 0) return
  if (real === null || home === null) throw new StudyError(`Not found: ${path}`)
  if (!isInside(home, real)) {
    links.add(path)
    files.push(path)
    return
  }
  const found = await stat(real)
  if (found.isFile()) files.push(path)
  if (!found.isDirectory() || depth >= DEEPEST || files.length > MOST_FILES) return
  const names = await readdir(path).catch((problem) => {
    if (depth > 0) return []
    throw problem
  })
  const shown = names.filter((name) => !isLeftByPrograms(name) && name !== 'node_modules')
  const inside = depth > 0 ? collected : { ...collected, home: real }
  for (const name of shown.sort(comparePlain)) await collect(inside, join(path, name), depth + 1)
}
