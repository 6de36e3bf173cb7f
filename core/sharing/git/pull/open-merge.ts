import { dirname } from '../../../base/text'
import { isThere } from '../../../kernel/workspace-path'
import { mergeKind } from '../../merge/merge-kind'
import type { MergeResult } from '../../merge/merge-text'
import { mergeWork } from '../../merge/merge-work'
import { readOneOf } from '../../merge/one-of'
import type { MergeFile, MergeFileKind, MergeFilePicks, SyncProblem } from '../../model/git-sync'
import { RECORD_YAML, recordTitle } from '../../record-title'
import { gitStateFile } from '../git-state'
import { readBlobs } from '../read-blobs'
import type { Repository } from '../repository'
import { piecesOf } from '../run-git'
import { merging } from '../sync-status'
import { followWaiting } from './follow-waiting'
import { hasMarkers, textBytesNow, textIfUtf8, withEdits } from './later-edits'
import { writtenBy } from './written-by'

export const MERGE_GONE = 'No merge is open: it was finished or undone meanwhile.'

/** The versions of a file that git couldn't merge; a side without one deleted it. */
export interface Stages {
  base?: string
  ours?: string
  theirs?: string
  /** A link or another repository has no text to merge. */
  special: boolean
}

const SIDES = ['base', 'ours', 'theirs'] as const

/** The files that wait for picks: the Workspace's, or the whole repository's. */
export async function unmerged(
  repo: Repository,
  { all = false } = {},
): Promise<Map<string, Stages>> {
  const { out } = await repo.git(['ls-files', '-u', '-z', '--', all ? ':/' : '.'])
  const found = new Map<string, Stages>()
  for (const piece of piecesOf(out)) {
    const [, mode = '', id, stage, path = ''] =
      /^(\d+) ([0-9a-f]+) ([123])\t(.*)$/s.exec(piece) ?? []
    const side = SIDES[Number(stage) - 1]
    if (!side) continue
    const stages = found.get(path) ?? { special: false }
    stages[side] = id
    stages.special ||= !mode.startsWith('100')
    found.set(path, stages)
  }
  return found
}

/**
 * What one pick is for: a file, or the whole folder of a record that one side deleted. Of such a
 * folder every file waits, and of the other side alone.
 */
export async function waitingPicks(repo: Repository): Promise<Map<string, Map<string, Stages>>> {
  const files = await unmerged(repo)
  const isAlone = ({ base, ours, theirs }: Stages) => !base && !(ours && theirs)
  const records = [...files].flatMap(([path, stages]) =>
    isAlone(stages) && RECORD_YAML.test(path) ? [dirname(path)] : [],
  )
  // Of a Study, its Sessions are a part.
  records.sort((a, b) => a.length - b.length)
  const picks = new Map<string, Map<string, Stages>>()
  for (const [path, stages] of files) {
    const folder = isAlone(stages) && records.find((each) => path.startsWith(`${each}/`))
    const pick = folder || path
    picks.set(pick, (picks.get(pick) ?? new Map()).set(path, stages))
  }
  return picks
}

/** Why a Sync can't go on: picks are missing, or a merge of other folders is open. */
export async function openMerge(repo: Repository): Promise<SyncProblem> {
  const files = [...(await waitingPicks(repo)).keys()]
  const message =
    files.length > 0
      ? `You and your team both changed the same thing in ${files.join(', ')}. Pick what to keep… to finish the pull, or Undo the pull, then Sync again.`
      : 'A merge is still open in this repository. Finish it in the terminal (`git commit`, or `git merge --abort`), then Sync again.'
  return { kind: 'merge', files, message }
}

/**
 * What somebody began in a terminal and that has to end there: git's lists of changes
 * are theirs until then. Null when there is nothing.
 */
export async function unfinishedWork(repo: Repository): Promise<string | null> {
  for (const name of ['rebase-merge', 'rebase-apply'])
    if (await isThere(await gitStateFile(repo, name)))
      return 'A rebase is under way in this repository. Finish it in the terminal (`git rebase --continue`, or `git rebase --abort`), then Sync again.'
  const files = [...(await unmerged(repo, { all: true })).keys()]
  if (files.length === 0) return null
  return `A cherry-pick, revert or stash in the terminal stopped at ${files.join(', ')}. Settle it there (\`git status\` says how), then Sync again.`
}

export interface FileView {
  file: { path: string } & MergeFileKind
  merged: MergeResult | null
  /** The researcher's version: what they wrote since the pull stopped is part of it. */
  disk: Buffer | null
}

export async function fileView(
  repo: Repository,
  path: string,
  { base, ours, theirs, special }: Stages,
  picks: MergeFilePicks[string] = {},
): Promise<FileView> {
  const disk = await textBytesNow(repo.root, path)
  const whole = (kind: 'deleted-here' | 'deleted-there' | 'both-changed'): FileView => ({
    file: { path, kind },
    merged: null,
    disk,
  })
  if (!ours) return whole('deleted-here')
  if (!theirs) return whole('deleted-there')
  if (special || !mergeKind(path)) return whole('both-changed')
  const blobs = await readBlobs(repo, [ours, theirs, ...(base ? [base] : [])])
  const mine = disk && !hasMarkers(disk) ? disk : await withEdits(repo, path, blobs.get(ours), disk)
  const [old, our, their] = [base && blobs.get(base), mine, blobs.get(theirs)].map(textIfUtf8)
  if (our == null || their == null || (base && old == null)) return whole('both-changed')
  const given = typeof picks === 'string' ? {} : picks
  const onlyOne = await readOneOf(repo.root)
  const merged = await mergeWork('mergeText', path, old ?? null, our, their, given, onlyOne)
  return { file: { path, kind: 'items', conflicts: merged.conflicts }, merged, disk }
}

/** The open merge as the researcher decides on it; null while none is open. */
export async function gitMergeView(repo: Repository): Promise<{ files: MergeFile[] } | null> {
  if (!(await merging(repo))) return null
  await followWaiting(repo)
  const files: MergeFile[] = []
  const written = await writtenBy(repo)
  for (const [path, waiting] of await waitingPicks(repo)) {
    const [[first, stages] = []] = waiting
    if (first && stages) {
      const paths = [...waiting.keys()]
      const { file } = await fileView(repo, first, stages)
      const title = await recordTitle(repo.root, paths)
      files.push({ ...file, path, ...title, written: await written(paths) })
    }
  }
  return { files }
}
