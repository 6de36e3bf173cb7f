import { mkdir, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { dirname } from '../../../base/text'
import { removeEmptyFolders } from '../../../kernel/empty-folders'
import { entryInside, isTakenInside, removeInside } from '../../../kernel/inside'
import { isRunning } from '../../../system/is-running'
import { endIndexCopy, gitStateFile } from '../git-state'
import { readBlobs } from '../read-blobs'
import type { Repository } from '../repository'
import {
  type ChangedFile,
  indexLine,
  sameOnDisk,
  treeChange,
  treeFiles,
  writeVersions,
} from './changed-files'
import { followFolders } from './follow-folders'
import { carryOver, textBytesNow, writeBack } from './later-edits'
import { isOver, type PullNote, readPullNote, removePullNote } from './pull-note'
import { everyPath, pathAndAbove } from './record-folders'

/** Changing places takes seconds: a program that is still there after that has another's number. */
const MOST_LOOKS = 100
const LOOK_AGAIN_MS = 200

/**
 * Ends or takes back what a pull was doing when it was cut short, at the top of the repository.
 * Before that, nothing in the folder counts as written by the researcher.
 */
export async function mendPull(repo: Repository): Promise<void> {
  let note = await readPullNote(repo)
  const isAtIt = () => note && note.pid !== process.pid && isRunning(note.pid)
  for (let looks = 0; looks < MOST_LOOKS && isAtIt(); looks++) {
    await wait(LOOK_AGAIN_MS)
    note = await readPullNote(repo)
  }
  const isDone = note !== null && (await isOver(repo, note))
  await endIndexCopy(repo, isDone)
  if (!note) return
  if (isDone) await followFolders(repo, new Map(note.moves), note.to)
  else await takeBack(repo, note)
  await removePullNote(repo)
}

/** Puts every file right that is the pull's, missing, or the beginning of either version. */
async function takeBack(repo: Repository, { from, to }: PullNote): Promise<void> {
  const { files } = await treeChange(repo, from, to)
  const [isOld, isNew] = [
    await sameOnDisk(repo, files, 'before'),
    await sameOnDisk(repo, files, 'after'),
  ]
  const kept = everyPath(await treeFiles(repo, to))
  const back: ChangedFile[] = []
  for (const file of files) {
    const { path, before } = file
    if (isOld.has(path)) continue
    const isGone = !isNew.has(path) && !(await isTakenInside(repo.root, path))
    if (isGone && (await wasTakenAway(repo.root, path, kept))) continue
    const isPulled = isNew.has(path) || isGone
    if (!isPulled && !(await isCut(repo, file))) await withoutPulled(repo, file)
    else if (before) back.push(file)
    else {
      await removeInside(repo.root, path)
      await removeEmptyFolders(repo.root, dirname(path))
    }
  }
  const beside = await gitStateFile(repo, 'quillmoor-pull')
  await rm(beside, { recursive: true, force: true })
  const entries = back.map(({ path, before }) => indexLine(before!, path))
  await writeVersions(repo, entries, beside)
  for (const { path } of back) {
    const file = await entryInside(repo.root, path)
    await mkdir(dirname(file), { recursive: true })
    await rename(join(beside, path), file)
  }
  await rm(beside, { recursive: true, force: true })
}

/** The pull takes out only what isn't in `kept`: the rest went since, such as with a renamed Study. */
async function wasTakenAway(
  root: string,
  path: string,
  kept: ReadonlySet<string>,
): Promise<boolean> {
  for (const place of pathAndAbove(path)) {
    if (await isTakenInside(root, place)) return false
    if (kept.has(place)) return true
  }
  return false
}

async function isCut(repo: Repository, { path, before, after }: ChangedFile): Promise<boolean> {
  const disk = await textBytesNow(repo.root, path)
  if (!disk) return false
  const ids = [before, after].flatMap((version) => (version ? [version.id] : []))
  const versions = [...(await readBlobs(repo, ids)).values()]
  return versions.some(
    (version) => disk.length < version.length && version.subarray(0, disk.length).equals(disk),
  )
}

/** What somebody wrote since stays, and the pull's own changes to the file go. */
async function withoutPulled(
  repo: Repository,
  { path, before, after }: ChangedFile,
): Promise<void> {
  const disk = await textBytesNow(repo.root, path)
  if (!disk || !before || !after) return
  const versions = await readBlobs(repo, [before.id, after.id])
  const [old, pulled] = [versions.get(before.id), versions.get(after.id)]
  const kept = old && pulled && (await carryOver(path, pulled, old, disk))
  if (kept) await writeBack(repo.root, path, kept)
}
