import { dirname, extensionOf, freeName, nameKey } from '../../../base/text'
import { MEDIA_EXTENSIONS } from '../../../sessions/model/recording-formats'
import type { Repository } from '../repository'
import type { Trees } from './align-folders'
import { renamedTree, treeFiles } from './changed-files'
import type { Merged } from './keep-records-whole'
import { everyPath, type Files, pathAndAbove } from './record-folders'

/**
 * The same trees without a file that has the name of another one's folder: it gets a free name in all
 * of them. Git would ask whether `ideas~3f2a…` should be deleted.
 */
export async function filesApart(repo: Repository, trees: Trees): Promise<Trees> {
  const { base, ours, theirs } = trees
  const all = [
    await treeFiles(repo, base),
    await treeFiles(repo, ours),
    await treeFiles(repo, theirs),
  ]
  // Of a folder that nobody has written in, nothing will be left beside the file.
  const written = all.flatMap((files) =>
    [...files].flatMap(([path, version]) => (all[0]!.get(path) === version ? [] : [path])),
  )
  const folders = new Set(written.flatMap((path) => pathAndAbove(dirname(path))))
  const inTheWay = [...folders].filter((path) => all.some((files) => files.has(path)))
  if (inTheWay.length === 0) return trees

  const taken = new Set(all.flatMap((files) => [...everyPath(files)]))
  const names = new Map<string, string>()
  for (const path of inTheWay) {
    const free = freeName(path, taken)
    taken.add(free)
    names.set(path, free)
  }
  const nameOf = (path: string) => names.get(path) ?? path
  const [old, our, their] = await Promise.all(all.map((files) => renamedTree(repo, files, nameOf)))
  return { base: old!, ours: our!, theirs: their! }
}

/**
 * The same trees with both recordings where each side brought its own under one name: neither is a
 * later version of the other, and a pick would lose one for everybody.
 */
export async function recordingsApart(repo: Repository, trees: Trees): Promise<Trees> {
  const { base, ours, theirs } = trees
  const [old, our] = [await treeFiles(repo, base), await treeFiles(repo, ours)]
  const their = await treeFiles(repo, theirs)
  const both = [...our].flatMap(([path, version]) =>
    isRecording(path) && !old.has(path) && their.has(path) && their.get(path) !== version
      ? [path]
      : [],
  )
  if (both.length === 0) return trees
  const names = namesApart(
    both,
    [old, our, their].flatMap((files) => [...files.keys()]),
  )
  return { ...trees, ours: await renamedTree(repo, our, (path) => names.get(path) ?? path) }
}

const isRecording = (path: string) => MEDIA_EXTENSIONS.includes(extensionOf(path).slice(1))

/** Whether the disk takes `Ideas.md` and `ideas.md` for one file, as a Mac's does. */
export const ignoresCapitals = async (repo: Repository): Promise<boolean> =>
  (await repo.isSet('core.ignorecase')) === true

/**
 * Files of which such a disk would keep only the one that was written last, or that have the name of
 * a folder there. Another one that is here already keeps its name.
 */
export function twinsOf(files: Iterable<string>, here: Pick<Files, 'has'> = new Set()): string[] {
  const paths = new Map<string, string[]>()
  for (const path of files) {
    const key = nameKey(path)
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
  const twins = twinsOf((await treeFiles(repo, tree)).keys(), await treeFiles(repo, here))
  return twins.length > 0 && (await ignoresCapitals(repo)) ? twins : []
}

/** A free name for each of them, among all files. */
export function namesApart(twins: readonly string[], files: Iterable<string>): Map<string, string> {
  const taken = new Set([...files].flatMap(pathAndAbove))
  const names = new Map<string, string>()
  for (const path of twins) {
    const extension = extensionOf(path)
    const name = path.slice(0, path.length - extension.length)
    const free = freeName(name, taken, path.slice(name.length))
    taken.add(free)
    names.set(path, free)
  }
  return names
}

/** The same merge with these names. */
export async function twinsApart(repo: Repository, merged: Merged, here: string): Promise<Merged> {
  const twins = await twinsIn(repo, merged.tree, here)
  if (twins.length === 0) return merged
  const files = await treeFiles(repo, merged.tree)
  const names = namesApart(twins, files.keys())
  const nameOf = (path: string) => names.get(path) ?? path
  const clashes = merged.clashes.map((clash) => {
    const at = clash.indexOf('\t') + 1
    return clash.slice(0, at) + nameOf(clash.slice(at))
  })
  return { tree: await renamedTree(repo, files, nameOf), clashes }
}
