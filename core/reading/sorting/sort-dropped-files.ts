import { readdir, stat } from 'node:fs/promises'
import { availableParallelism } from 'node:os'
import { join } from 'node:path'
import { isLeftByPrograms } from '../../base/left-by-programs'
import { comparePlain } from '../../base/text'
import type { DropItem } from '../../documents/model/drop'
import { checkImportPath } from '../../kernel/import-source'
import { JobCancelledError } from '../../kernel/model/errors'
import { StudyError } from '../../records/model/errors'
import { nullIfMissing } from '../../system/null-if-missing'
import { inBackground } from '../convert/in-background'

const MOST_FILES = 200
/** Folders below a dropped one. */
const DEEPEST = 4
/** A crafted file can keep its reader busy for ever: it is then sorted by its name alone. */
const SORT_MS = 5000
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
  for (const path of paths) await collect(checkImportPath(path), files, 0)
  if (files.length > MOST_FILES)
    throw new StudyError(
      "That is more than 200 files: drop fewer at once, or the folder that holds just the Study's files.",
    )
  const items: (DropItem | null)[] = []
  const queue = files.entries()
  const sortSome = async () => {
    for (const [index, file] of queue) items[index] = await sorted(file, signal)
  }
  await Promise.all(Array.from({ length: AT_ONCE }, sortSome))
  return items.filter((item) => item !== null)
}

/** Null for a file that went away meanwhile. */
async function sorted(file: string, cancelled: AbortSignal): Promise<DropItem | null> {
  const signal = AbortSignal.any([cancelled, AbortSignal.timeout(SORT_MS)])
  return inBackground('sortFile', file, signal).catch(async () => {
    if (cancelled.aborted) throw new JobCancelledError()
    const { sortByName } = await import('./sort-file')
    return sortByName(file).catch(nullIfMissing)
  })
}

async function collect(path: string, files: string[], depth: number): Promise<void> {
  const found = await stat(path).catch(() => null)
  // What can't be reached inside a dropped folder is no reason to refuse the rest.
  if (!found && depth > 0) return
  if (!found) throw new StudyError(`Not found: ${path}`)
  if (found.isFile()) files.push(path)
  if (!found.isDirectory() || depth >= DEEPEST || files.length > MOST_FILES) return
  const names = await readdir(path).catch((problem) => {
    if (depth > 0) return []
    throw problem
  })
  const shown = names.filter((name) => !isLeftByPrograms(name) && name !== 'node_modules')
  for (const name of shown.sort(comparePlain)) await collect(join(path, name), files, depth + 1)
}
