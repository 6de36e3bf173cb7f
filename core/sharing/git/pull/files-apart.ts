import { dirname } from '../../../base/text'
import type { Repository } from '../repository'
import type { Trees } from './align-folders'
import { treeFiles, treeOf } from './changed-files'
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
    let free = path
    for (let n = 2; taken.has(free); n++) free = `${path}-${n}`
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
