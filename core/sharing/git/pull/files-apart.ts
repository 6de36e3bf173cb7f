import { dirname, extensionOf, freeName, nameKey } from '../../../base/text'
import type { Repository } from '../repository'
import type { Trees } from './align-folders'
import { treeFiles, treeOf } from './changed-files'
import type { Merged } from './keep-records-whole'
import { everyPath, foldersAbove } from './record-folders'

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
  const folders = new Set(written.flatMap((path) => foldersAbove(dirname(path))))
  const inTheWay = [...folders].filter((path) => all.some((files) => files.has(path)))
  if (inTheWay.length === 0) return trees

  const taken = new Set(all.flatMap((files) => [...everyPath(files)]))
  const names = new Map<string, string>()
  for (const path of inTheWay) {
    const free = freeName(path, taken)
    taken.add(free)
    names.set(path, free)
  }
  const [old, our, their] = await Promise.all(
    all.map((files) =>
      treeOf(repo, new Map([...files].map(([path, file]) => [names.get(path) ?? path, file]))),
    ),
  )
  return { base: old!, ours: our!, theirs: their! }
}

/**
 * Files of which a Mac would keep only the one that was written last, as it takes `Ideas.md` and
 * `ideas.md` for one. Those that are here already aren't among them.
 */
export async function twinsIn(repo: Repository, tree: string, here: string): Promise<string[]> {
  const [files, own] = [await treeFiles(repo, tree), await treeFiles(repo, here)]
  const paths = new Map<string, string[]>()
  for (const path of files.keys()) {
    const key = nameKey(path)
    paths.set(key, [...(paths.get(key) ?? []), path])
  }
  const twins = [...paths.values()].flatMap((same) => {
    const [first] = same.filter((path) => own.has(path))
    return same.filter((path) => path !== (first ?? same[0]) && !own.has(path))
  })
  const ignoresCapitals = async () =>
    (await repo.git(['config', '--type=bool', 'core.ignorecase'])).out.trim() === 'true'
  return twins.length > 0 && (await ignoresCapitals()) ? twins : []
}

/** The same merge with a free name for each of them. */
export async function twinsApart(repo: Repository, merged: Merged, here: string): Promise<Merged> {
  const twins = await twinsIn(repo, merged.tree, here)
  if (twins.length === 0) return merged
  const files = await treeFiles(repo, merged.tree)
  const names = new Map<string, string>()
  for (const path of twins) {
    const extension = extensionOf(path)
    const name = path.slice(0, path.length - extension.length)
    const free = freeName(name, files.keys(), path.slice(name.length))
    names.set(path, free)
    files.set(free, files.get(path)!)
    files.delete(path)
  }
  const clashes = merged.clashes.map((clash) => {
    const at = clash.indexOf('\t') + 1
    return clash.slice(0, at) + (names.get(clash.slice(at)) ?? clash.slice(at))
  })
  return { tree: await treeOf(repo, files), clashes }
}
