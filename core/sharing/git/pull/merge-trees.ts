/*
 * Computes a three-way merge as lists of files, from path to version, and hands the result on as a
 * new tree. Paths that one side changed are settled by comparing versions; only where both did are
 * the texts read and merged. Finding the start may itself need a merge: where two commits have
 * several common starts, these are folded into one tree first, by the same code.
 */
import { mergeWork } from '../../merge/merge-work'
import { readOneOf } from '../../merge/one-of'
import { readBlobs } from '../read-blobs'
import type { Repository } from '../repository'
import { EMPTY_TREE } from '../sync-status'
import type { Trees } from './align-folders'
import { orFail, treeFiles, treeOf } from './changed-files'
import type { Merged } from './keep-records-whole'
import { textIfUtf8 } from './later-edits'
import { blobOf } from './record-folders'

/** Where two commits parted. Of several such places, what they have together. */
export async function commonTree(repo: Repository, ours: string, theirs: string): Promise<string> {
  const { out } = await repo.git(['merge-base', '--all', ours, theirs])
  const [first, ...others] = out.split('\n').filter(Boolean)
  // Without a common commit the start is the empty tree, so whatever either side has counts as
  // added.
  let start = first ?? EMPTY_TREE
  for (const other of others) {
    const trees = { base: await commonTree(repo, first!, other), ours: start, theirs: other }
    start = (await mergeTrees(repo, trees)).tree
  }
  return start
}

/** Merges beside the folder, as `git merge-tree` does since 2.38. What both changed keeps ours. */
export async function mergeTrees(repo: Repository, trees: Trees): Promise<Merged> {
  const [base, ours, theirs] = [
    await treeFiles(repo, trees.base),
    await treeFiles(repo, trees.ours),
    await treeFiles(repo, trees.theirs),
  ]
  const merged = new Map(ours)
  const clashes: string[] = []
  for (const path of new Set([...ours.keys(), ...theirs.keys()])) {
    const versions = [base, ours, theirs].map((files) => files.get(path))
    const [old, our, their] = versions
    if (our === their || their === old) continue
    // Two empty values mean different things here: undefined is a deletion by their side, to be
    // carried out, and null is a clash that nobody could settle.
    const version = our === old ? their : await mergedVersion(repo, path, versions)
    if (version !== null) {
      if (version === undefined) merged.delete(path)
      else merged.set(path, version)
      continue
    }
    merged.set(path, (our ?? their)!)
    // Index 0, 1 and 2 become git's stages 1 for the base, 2 for ours and 3 for theirs. A side
    // that lacks the file gets no entry.
    for (const [at, each] of versions.entries())
      if (each !== undefined) clashes.push(`${each} ${at + 1}\t${path}`)
  }
  return { tree: await treeOf(repo, merged), clashes }
}

/** Null where it isn't text, or both changed the same. */
async function mergedVersion(
  repo: Repository,
  path: string,
  versions: readonly (string | undefined)[],
): Promise<string | null> {
  const [old, our, their] = versions
  if (!our || !their || versions.some((each) => each && !each.startsWith('100'))) return null
  const texts = await readBlobs(repo, [
    ...new Set(versions.flatMap((each) => (each ? [blobOf(each)] : []))),
  ])
  const [base, mine, yours] = versions.map((each) => each && textIfUtf8(texts.get(blobOf(each))))
  // A missing base is fine, as when both added the file, but one that exists and can't be read as
  // text is not.
  if (mine == null || yours == null || (old && base == null)) return null
  const onlyOne = await readOneOf(repo.root)
  const sides = [base ?? null, mine, yours] as const
  const { text, open } = await mergeWork('mergeText', path, ...sides, {}, onlyOne)
  if (open > 0) return null
  const written = await orFail(repo.git(['hash-object', '-w', '--stdin'], { input: text }))
  return `${our.slice(0, our.indexOf(' '))} ${written.out.trim()}`
}
