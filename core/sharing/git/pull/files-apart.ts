import { dirname, extensionOf, freeName, nameKey } from '../../../base/text'
import type { Repository } from '../repository'
import { treeFiles } from './changed-files'
import { type Files, pathAndAbove } from './record-folders'

/** Whether the disk takes `Ideas.md` and `ideas.md` for one file, as a Mac's does. */
export const ignoresCapitals = async (repo: Repository): Promise<boolean> =>
  (await repo.isSet('core.ignorecase')) === true

/**
 * Files of which a disk would keep only the one that was written last, or that have the name of a
 * folder there. Another one that is here already keeps its name.
 */
export function twinsOf(
  files: Iterable<string>,
  here: Pick<Files, 'has'> = new Set(),
  /** What the disk goes by. */
  keyOf: (path: string) => string = nameKey,
): string[] {
  const paths = new Map<string, string[]>()
  for (const path of files) {
    const key = keyOf(path)
    paths.set(key, [...(paths.get(key) ?? []), path])
  }
  const folders = new Set([...paths.keys()].flatMap((key) => pathAndAbove(dirname(key))))
  return [...paths].flatMap(([key, same]) => {
    if (folders.has(key)) return same
    const [first] = same.filter((path) => here.has(path))
    return same.filter((path) => path !== (first ?? same[0]) && !here.has(path))
  })
}

export async function twinsIn(repo: Repository, tree: string, here: string): Promise<string[]> {
  if (!(await ignoresCapitals(repo))) return []
  return twinsOf((await treeFiles(repo, tree)).keys(), await treeFiles(repo, here))
}

/** A free name for each of them, among all files. */
export function namesApart(twins: readonly string[], files: Iterable<string>): Map<string, string> {
  const names = new Map<string, string>()
  if (twins.length === 0) return names
  const taken = new Set([...files].flatMap(pathAndAbove))
  for (const path of twins) {
    const extension = extensionOf(path)
    const name = path.slice(0, path.length - extension.length)
    const free = freeName(name, taken, path.slice(name.length))
    taken.add(free)
    names.set(path, free)
  }
  return names
}
