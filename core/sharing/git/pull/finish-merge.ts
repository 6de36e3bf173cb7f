/*
 * Ends a pull that stopped for picks: each waiting file is written as picked and staged, then the
 * merge is committed. It works in two phases, so that an incomplete set of picks changes no file:
 * first each file is viewed and its step only planned, then the steps run one after another.
 * Before the first step, `keepAside` copies the waiting files and git's index, and a step or a
 * commit that fails puts them back. Items go through `writeMerged`, whole files through `keepSide`
 * or `leaveHere`.
 */
import { constants } from 'node:fs'
import { copyFile, mkdir, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { ReadableError } from '../../../base/errors'
import { entryInside, removeInside, writeInside } from '../../../kernel/inside'
import { isThere } from '../../../kernel/workspace-path'
import { copyFileAtomic } from '../../../system/atomic-file'
import { fileState } from '../../../system/file-state'
import { nullIfMissing } from '../../../system/null-if-missing'
import { quickLstat } from '../../../system/quick-stat'
import type { MergeFilePicks } from '../../model/git-sync'
import type { Identity } from '../../model/identity'
import { copyIndex, gitStateFile } from '../git-state'
import { fillRecordings } from '../lfs-download'
import { asAuthor, LITERAL, type Repository, WITHOUT_RECORDINGS } from '../repository'
import { complaintOf } from '../run-git'
import { setSyncRecord } from '../sync-record'
import { merging } from '../sync-status'
import { blobsIn, isRecording } from '../tracked-recordings'
import { followWaiting } from './follow-waiting'
import { hasMarkers, sizeOnDisk, textBytesNow, withEdits, writeBack } from './later-edits'
import {
  type FileView,
  fileView,
  MERGE_GONE,
  type Stages,
  unmerged,
  waitingPicks,
} from './open-merge'
import { type Deleted, returnRecords } from './return-records'

/** Writes each file as picked and ends the pull; the next Sync sends it. */
export async function finishGitMerge(
  repo: Repository,
  picked: MergeFilePicks,
  author: Identity,
): Promise<void> {
  if (!(await merging(repo))) throw new ReadableError(MERGE_GONE)
  // Has to come before `waitingPicks`: it moves git's list along with renamed folders, and the
  // picks are then looked up by the new paths.
  const placeNow = await followWaiting(repo)
  const prefix = (await repo.ask('rev-parse', '--show-prefix')) ?? ''
  const asked = await waitingPicks(repo)
  // Picks are by paths in the Workspace, `placeNow` by paths from the repository's top. With the
  // prefix `work/`, a pick for `a/x.md` is looked up as `work/a/x.md`; if that is now
  // `work/b/x.md`, the pick counts for `b/x.md`.
  const picks = Object.fromEntries(
    Object.entries(picked).map(([path, pick]) => [
      asked.has(path) ? path : placeNow(prefix + path).slice(prefix.length),
      pick,
    ]),
  )
  // One id can stand for several files, such as those of a deleted Session; its pick then holds
  // for each of them.
  const waiting = [...asked].flatMap(([id, files]) =>
    [...files].map(([path, stages]) => ({ id, path, stages })),
  )
  const missing = new Set<string>()
  const deleted = new Map<string, Deleted>()
  const onlyHere = await recordingsOnlyHere(repo, waiting)
  const steps: { path: string; take(): Promise<void> }[] = []
  for (const { id, path, stages } of waiting) {
    // A file may be called `constructor`, which a plain lookup would find on any object.
    const pick = Object.hasOwn(picks, id) ? picks[id] : undefined
    const view = await fileView(repo, path, stages, pick)
    if (view.merged) {
      const { text, open } = view.merged
      if (open > 0) missing.add(id)
      else steps.push({ path, take: () => writeMerged(repo, path, text, view.disk) })
    } else if (pick === 'ours' || pick === 'theirs') {
      const isGone = !stages[pick]
      const leaves = isGone && pick === 'theirs' && onlyHere.has(path)
      const keep = () => keepSide(repo, path, stages, pick, view)
      steps.push({ path, take: leaves ? () => leaveHere(repo, path) : keep })
      // The side that was picked is the one that deleted it, so its commit is named here. Going by
      // id makes one entry of a folder with several files.
      if (isGone) deleted.set(id, { folder: id, by: pick === 'ours' ? 'HEAD' : 'MERGE_HEAD' })
    } else missing.add(id)
  }
  if (missing.size > 0) throw pickAgain([...missing])
  const aside = await keepAside(
    repo,
    waiting.map(({ path }) => path),
  )
  try {
    for (const { path, take } of steps) {
      await take().catch(async (problem) => {
        await aside.restore()
        throw problem
      })
      // Noted right after the step, so that `restore` can tell what the pick wrote from what
      // somebody writes later.
      await aside.taken(path)
    }
    // Git makes no commit while a path is unmerged, and `all` also finds those outside the
    // Workspace, for which there was no pick.
    const left = [...(await unmerged(repo, { all: true })).keys()]
    if (left.length > 0)
      throw new ReadableError(
        `The merge is still open in ${left.join(', ')}, outside this Workspace: finish it in the terminal.`,
      )
    const putBack = await returnRecords(repo, [...deleted.values()])
    const result = await repo.git(['commit', '-q', '--no-edit'], { env: asAuthor(author) })
    if (result.code !== 0) {
      // Undone in reverse order: `returnRecords` ran on top of the picks, and the saved index goes
      // back last.
      await putBack()
      await aside.restore()
      throw new ReadableError(`Git couldn't make the merge commit: ${complaintOf(result)}`)
    }
  } finally {
    await aside.remove()
  }
  // Only after the commit: if that fails, the merge is still open and its record has to stay.
  await setSyncRecord(repo, null)
  await fillRecordings(repo)
}

/**
 * Recordings that the team never had. Whoever deleted their Session didn't know of them, and nobody could
 * bring them back.
 */
async function recordingsOnlyHere(
  repo: Repository,
  waiting: readonly { path: string; stages: Stages }[],
): Promise<Set<string>> {
  // Only a recording that their side lacks can be lost by picking theirs. Without a common commit
  // the team counts as having had none, so each of these stays.
  const recordings = waiting.filter(({ path, stages }) => isRecording(path) && !stages.theirs)
  if (recordings.length === 0) return new Set()
  const start = await repo.ask('merge-base', 'HEAD', 'MERGE_HEAD')
  const team = start ? await blobsIn(repo, start) : new Set()
  return new Set(
    recordings.flatMap(({ path, stages }) => (team.has(stages.ours ?? '') ? [] : [path])),
  )
}

/**
 * Takes the file off git's list only; it stays in the folder, untracked.
 */
const leaveHere = async (repo: Repository, path: string): Promise<void> => {
  await repo.must(['rm', '-q', '--cached', '--', path], LITERAL)
}

/**
 * Puts files back as they were before they were picked. Undoing the pull could else
 * no longer tell what was written since from what was picked. What somebody wrote after that stays.
 */
async function keepAside(
  repo: Repository,
  paths: readonly string[],
): Promise<{
  taken(path: string): Promise<void>
  restore(): Promise<void>
  remove(): Promise<void>
}> {
  const folder = await gitStateFile(repo, 'quillmoor-picks')
  const remove = () => rm(folder, { recursive: true, force: true })
  // A run that was cut off may have left the folder, and `mkdir` fails on one that exists.
  await remove()
  await mkdir(folder)
  const [index, list] = [await gitStateFile(repo, 'index'), join(folder, 'index')]
  await copyIndex(index, list)
  const files: string[] = []
  for (const path of paths) {
    const file = await entryInside(repo.root, path)
    // What a link leads to isn't the merge's.
    if (!(await quickLstat(file))?.isSymbolicLink()) files.push(file)
  }
  const copies = files.map((file, n) => ({ file, copy: join(folder, `${n}`) }))
  // Shares the blocks where the file system can, which matters for large recordings, and copies
  // otherwise. A file that is missing gets no copy, which tells `restore` to delete it.
  for (const { file, copy } of copies)
    await copyFile(file, copy, constants.COPYFILE_FICLONE).catch(nullIfMissing)
  const left = new Map<string, string | null>()
  return {
    remove,
    async taken(path) {
      const file = await entryInside(repo.root, path)
      left.set(file, fileState(file))
    },
    async restore() {
      // A file is left alone if its step hasn't finished or if it changed after that. Of the rest,
      // one with a copy gets it back, and one without wasn't there before and goes.
      for (const { file, copy } of copies)
        if (!left.has(file) || fileState(file) !== left.get(file)) continue
        else if (await isThere(copy)) await copyFileAtomic(copy, file)
        else await rm(file, { force: true })
      // Brings back the unmerged entries that `git add` and `git rm` replaced, so that the files
      // wait for picks again.
      await rename(list, index)
    },
  }
}

const pickAgain = (paths: readonly string[]) =>
  new ReadableError(
    `Pick what to keep in ${paths.join(', ')} first (or it changed meanwhile: pick again).`,
  )

async function writeMerged(
  repo: Repository,
  path: string,
  text: string,
  before: Buffer | null,
): Promise<void> {
  await writeInside(repo.root, path, text, {
    async atLast(replace) {
      const now = await textBytesNow(repo.root, path)
      // Compares right before the file is replaced. If one of the two is null, they match only if
      // both are: a file that appeared or vanished meanwhile refuses the pick, too.
      if (!(now && before ? now.equals(before) : now === before)) throw pickAgain([path])
      replace()
    },
  })
  await repo.must(['add', '--', path], LITERAL)
}

async function keepSide(
  repo: Repository,
  path: string,
  stages: Stages,
  side: 'ours' | 'theirs',
  { file, disk }: FileView,
): Promise<void> {
  if (!stages[side]) {
    // Its later edits go too: that is what was picked.
    await repo.must(['rm', '-q', '-f', '--', path], LITERAL)
    return removeInside(repo.root, path)
  }
  // Git left this side's version in the folder, and whoever edited it since wants that kept.
  const left = file.kind === 'deleted-here' ? 'theirs' : 'ours'
  const isGone = (await sizeOnDisk(repo.root, path)) === null
  // If none of this holds, the folder already has the picked side, maybe with later edits, and
  // staging it as it is keeps them. Picking `ours` for a table that got another row since keeps
  // that row.
  if (side !== left || isGone || (disk && hasMarkers(disk)) || stages.special) {
    const checkout = ['checkout', `--${side}`, '--', path]
    await repo.must(checkout, { ...LITERAL, ...WITHOUT_RECORDINGS })
    const picked = side === left && !stages.special ? await textBytesNow(repo.root, path) : null
    // `disk` was read before the checkout overwrote the file, so edits made next to the conflict
    // markers can still be carried over to the clean side.
    const edited = picked && (await withEdits(repo, path, picked, disk))
    if (edited) await writeBack(repo.root, path, edited)
  }
  await repo.must(['add', '--', path], LITERAL)
}
