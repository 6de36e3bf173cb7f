import type { Repository } from '../repository'
import type { Trees } from './align-folders'
import { treeChange, treeFiles, treeOf } from './changed-files'
import type { Merged } from './keep-records-whole'

/**
 * Takes deleted files out of a merge, where git would look for other names of theirs: it takes what
 * somebody wrote in a deleted Session into one that was begun since, as transcripts look alike. The
 * result puts back what waits for a pick, because one side deleted it and the other wrote in it.
 */
export async function settleDeletions(
  repo: Repository,
  trees: Trees,
): Promise<{ trees: Trees; putBack(merged: Merged): Promise<Merged> } | null> {
  const sides = [trees.ours, trees.theirs].map((side) => treeChange(repo, trees.base, side))
  const changes = (await Promise.all(sides)).flatMap(({ files }) => files)
  if (!changes.some(({ after }) => !after)) return null
  const base = await treeFiles(repo, trees.base)
  const ours = await treeFiles(repo, trees.ours)
  const theirs = await treeFiles(repo, trees.theirs)
  const changed = new Map<string, string>()
  const clashes: string[] = []
  for (const [path, old] of base) {
    const [our, their] = [ours.get(path), theirs.get(path)]
    if (our !== undefined && their !== undefined) continue
    for (const files of [base, ours, theirs]) files.delete(path)
    const left = our ?? their
    if (left === undefined || left === old) continue
    changed.set(path, left)
    clashes.push(`${old} 1\t${path}`, `${left} ${our === undefined ? 3 : 2}\t${path}`)
  }
  return {
    trees: {
      base: await treeOf(repo, base),
      ours: await treeOf(repo, ours),
      theirs: await treeOf(repo, theirs),
    },
    async putBack(merged) {
      if (changed.size === 0) return merged
      const files = new Map([...(await treeFiles(repo, merged.tree)), ...changed])
      return { tree: await treeOf(repo, files), clashes: [...merged.clashes, ...clashes] }
    },
  }
}
