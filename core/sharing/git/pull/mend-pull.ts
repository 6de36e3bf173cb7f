import { renameSync, rmSync } from 'node:fs'
import { mkdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { inGroups } from '../../../base/in-groups'
import { dirname } from '../../../base/text'
import { removeEmptyFolders } from '../../../kernel/empty-folders'
import { entryInside, isTakenInside, writeInside } from '../../../kernel/inside'
import { fileState } from '../../../system/file-state'
import { endIndexCopy, gitStateFile, isAtWork } from '../git-state'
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
import { carryOver, textBytesNow } from './later-edits'
import { isOver, type PullNote, readPullNote, removePullNote } from './pull-note'
import { everyPath, pathAndAbove } from './record-folders'

/** Changing places takes seconds: a program that is still there after that has another's number. */
const MOST_LOOKS = 100
const LOOK_AGAIN_MS = 200

/** A file that an agent goes on writing all the while stays as it is. */
const MOST_TRIES = 20

/**
 * Ends or takes back what a pull was doing when it was cut short, at the top of the repository.
 * Before that, nothing in the folder counts as written by the researcher.
 */
export async function mendPull(repo: Repository): Promise<void> {
  let note = await readPullNote(repo)
  for (let looks = 0; looks < MOST_LOOKS && note && (await isAtWork(repo, note.pid)); looks++) {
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

/** What somebody writes meanwhile is no longer the pull's, so those files are looked at again. */
async function takeBack(repo: Repository, { from, to }: PullNote): Promise<void> {
  const kept = everyPath(await treeFiles(repo, to))
  let { files } = await treeChange(repo, from, to)
  for (let tries = 0; files.length > 0 && tries < MOST_TRIES; tries++)
    files = await putBack(repo, files, kept)
}

/**
 * Puts every file right that is the pull's, missing, or the beginning of either version. Gives those
 * that somebody wrote meanwhile.
 */
async function putBack(
  repo: Repository,
  files: readonly ChangedFile[],
  kept: ReadonlySet<string>,
): Promise<ChangedFile[]> {
  const placeOf = ({ path }: ChangedFile) => entryInside(repo.root, path)
  const states = new Map(
    await inGroups(files, async (file) => [file, fileState(await placeOf(file))] as const),
  )
  const later: ChangedFile[] = []
  const change = async (file: ChangedFile, work: (place: string) => void) => {
    const place = await placeOf(file)
    if (fileState(place) === states.get(file)) work(place)
    else later.push(file)
  }
  const [isOld, isNew] = [
    await sameOnDisk(repo, files, 'before'),
    await sameOnDisk(repo, files, 'after'),
  ]
  const back: ChangedFile[] = []
  for (const file of files) {
    const { path, before } = file
    if (isOld.has(path)) continue
    const isGone = !isNew.has(path) && !(await isTakenInside(repo.root, path))
    if (isGone && (await wasTakenAway(repo.root, path, kept))) continue
    const isPulled = isNew.has(path) || isGone
    if (!isPulled && !(await isCut(repo, file))) {
      const own = await withoutPulled(repo, file)
      if (own)
        await writeInside(repo.root, path, own, {
          atLast: (replace) => change(file, () => replace()),
        })
    } else if (before) back.push(file)
    else {
      await change(file, (place) => rmSync(place, { force: true }))
      await removeEmptyFolders(repo.root, dirname(path))
    }
  }
  const beside = await gitStateFile(repo, 'quillmoor-pull')
  await rm(beside, { recursive: true, force: true })
  const entries = back.map(({ path, before }) => indexLine(before!, path))
  await writeVersions(repo, entries, beside)
  for (const file of back) {
    await mkdir(dirname(await placeOf(file)), { recursive: true })
    await change(file, (place) => renameSync(join(beside, file.path), place))
  }
  await rm(beside, { recursive: true, force: true })
  return later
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

/** What somebody wrote since, without the pull's own changes to the file; null leaves it as it is. */
async function withoutPulled(
  repo: Repository,
  { path, before, after }: ChangedFile,
): Promise<Buffer | null> {
  const disk = await textBytesNow(repo.root, path)
  if (!disk || !before || !after) return null
  const versions = await readBlobs(repo, [before.id, after.id])
  const [old, pulled] = [versions.get(before.id), versions.get(after.id)]
  const own = old && pulled && (await carryOver(path, pulled, old, disk))
  return own && !own.equals(disk) ? own : null
}
