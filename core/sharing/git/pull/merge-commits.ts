import type { Repository } from '../repository'
import { stopSync } from '../sync-stopped'
import { alignFolders } from './align-folders'
import { renamed, treeFiles } from './changed-files'
import { ignoresCapitals, namesApart, twinsOf } from './files-apart'
import { keepUsedCodes } from './keep-used-codes'
import { lastRuns } from './last-runs'
import { type Merged, mergeSides } from './merge-sides'
import { UNSETTLED } from './merge-texts'
import type { Moves } from './moved-folders'
import { newestTexts } from './newest-texts'
import { notesOfConverted } from './notes-of-converted'
import type { Files } from './record-folders'
import type { Three } from './record-places'

export interface MergedCommits extends Merged {
  /** Where our folders go. */
  moves: Moves
}

/** Merges two commits beside the folder, as lists of files: nothing is written but merged texts. */
export async function mergeCommits(
  repo: Repository,
  ours: string,
  theirs: string,
  starts: readonly string[],
): Promise<MergedCommits> {
  const start = await commonStart(repo, starts)
  return mergeTrees(repo, [start, await treeFiles(repo, ours), await treeFiles(repo, theirs)])
}

async function mergeTrees(repo: Repository, trees: Three<Files>): Promise<MergedCommits> {
  const aligned = await alignFolders(repo, trees)
  const texts = await notesOfConverted(repo, await newestTexts(repo, aligned.trees))
  const sides = await lastRuns(repo, texts)
  const merged = await keepUsedCodes(repo, sides[0], await mergeSides(repo, sides, aligned.moved))
  return { ...(await withNamesApart(repo, merged, trees[1])), moves: aligned.moves }
}

/** How git says that there is none. */
const NONE = 1

/** The latest commits that two go on from: several where branches were merged crosswise. */
export async function startsOf(repo: Repository, ours: string, theirs: string): Promise<string[]> {
  const { code, out, err } = await repo.git(['merge-base', '--all', ours, theirs])
  if (code > NONE) throw new Error(err) // else they would seem to have begun apart
  if (code === NONE && (await repo.ask('rev-parse', '--is-shallow-repository')) === 'true')
    stopSync(
      'This clone holds only the latest commits, so nobody can tell what you or your team deleted since. Run `git fetch --unshallow` in the terminal, then Sync again.',
    )
  return out.split('\n').filter(Boolean)
}

/** What stood there; of several, what their own merge makes. */
async function commonStart(
  repo: Repository,
  [first, ...others]: readonly string[],
): Promise<Files> {
  if (!first) return new Map()
  let start: Files = await treeFiles(repo, first)
  for (const other of others) {
    const before = await commonStart(repo, await startsOf(repo, first, other))
    const { files, waiting } = await mergeTrees(repo, [before, start, await treeFiles(repo, other)])
    for (const { path } of waiting) files.set(path, UNSETTLED)
    start = files
  }
  return start
}

/** The same merge with names that the disk can hold side by side. */
async function withNamesApart(repo: Repository, merged: Merged, here: Files): Promise<Merged> {
  const keyOf = (await ignoresCapitals(repo)) ? undefined : (path: string) => path
  const names = namesApart(twinsOf(merged.files.keys(), here, keyOf), merged.files.keys())
  if (names.size === 0) return merged
  const nameOf = (path: string) => names.get(path) ?? path
  return {
    files: renamed(merged.files, nameOf),
    waiting: merged.waiting.map((each) => ({ ...each, path: nameOf(each.path) })),
  }
}
