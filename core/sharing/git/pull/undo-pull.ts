import { rm } from 'node:fs/promises'
import { ReadableError } from '../../../base/errors'
import { RECORD_YAML } from '../../record-title'
import { gitStateFile, onIndexCopy } from '../git-state'
import { fillRecordings } from '../lfs-download'
import { readVersion } from '../read-blobs'
import { LITERAL, type Repository, WITHOUT_RECORDINGS } from '../repository'
import { complaintOf, type GitResult } from '../run-git'
import { setSyncRecord, syncRecord } from '../sync-record'
import { commitOf, headOf, merging, topOf } from '../sync-status'
import { changeFolder, type FolderChange } from './change-folder'
import type { ChangedFile } from './changed-files'
import { FIRST_LEFT } from './first-left'
import { followWaiting } from './follow-waiting'
import { type LaterEdit, laterEdits, sizeOnDisk, textBytesNow, writeBack } from './later-edits'
import { mendPull } from './mend-pull'
import { afterMoves } from './moved-folders'
import { MERGE_GONE } from './open-merge'
import { planBack } from './plan-back'

/**
 * Puts everything back as it was before the Sync that stopped in a merge, but for
 * what was written since: that stays.
 */
export async function undoPull(repo: Repository): Promise<void> {
  if (!(await merging(repo))) throw new ReadableError(MERGE_GONE)
  const top = await topOf(repo)
  await mendPull(top)
  await followWaiting(repo)
  // Git leaves what it merged in the folder, and tells what that was.
  const merged = await commitOf(top, 'AUTO_MERGE')
  const change = merged && (await planBack(top, merged))
  const edits = await laterEdits(top, change || { to: 'HEAD', moves: new Map() })
  const anew = change ? await writtenAnew(top, change) : []
  const result = change
    ? await changeFolder(top, without(change, new Set([...places(edits), ...anew])), {
        steps: (run) => run(['read-tree', '--reset', 'HEAD']),
        last: () => endMerge(top),
      })
    : await onIndexCopy(top, { steps: (run) => abort(run, [...edits.keys()]) })
  if (result.code !== 0)
    throw new ReadableError(`Git couldn't undo the pull: ${complaintOf(result)}`)
  for (const { disk, kept, place } of edits.values())
    if (disk && kept && (await textBytesNow(top.root, place))?.equals(disk))
      await writeBack(top.root, place, kept)
  await fillRecordings(repo)
  await takeBackCommit(repo)
}

/** Where an edited file is, and where it goes along with its folder. */
const places = (edits: ReadonlyMap<string, LaterEdit>): string[] =>
  [...edits].flatMap(([path, { place }]) => [path, place])

/**
 * Files that the pull had deleted, and that somebody wrote again. Another record in the place of the
 * one that comes back isn't among them: it would get that one's Sessions, and has to make way.
 */
async function writtenAnew(repo: Repository, { files, to }: FolderChange): Promise<string[]> {
  const anew: string[] = []
  for (const { path, before } of files) {
    if (before || (await sizeOnDisk(repo.root, path)) === null) continue
    const isSame = async () =>
      (await readVersion(repo, to, path))?.equals((await textBytesNow(repo.root, path))!)
    if (!RECORD_YAML.test(path) || (await isSame())) anew.push(path)
  }
  return anew
}

/** What somebody wrote to since stays; what they deleted is gone. */
function without(change: FolderChange, written: ReadonlySet<string>): FolderChange {
  const isDeleted = ({ path, before }: ChangedFile) => before && change.looks.get(path) === null
  const left = new Set([
    ...written,
    ...change.files.filter(isDeleted).flatMap(({ path }) => [path, afterMoves(change.moves, path)]),
  ])
  return { ...change, files: change.files.filter(({ path }) => !left.has(path)) }
}

async function endMerge(repo: Repository): Promise<GitResult> {
  for (const name of ['MERGE_HEAD', 'MERGE_MODE', 'MERGE_MSG', 'AUTO_MERGE', FIRST_LEFT])
    await rm(await gitStateFile(repo, name), { force: true })
  return { code: 0, out: '', err: '' }
}

/** A merge that git before 2.34 left open. */
async function abort(run: Repository['git'], edited: readonly string[]): Promise<GitResult> {
  // Git leaves what it takes for changes to the own version where it is.
  const reset = ['reset', '-q', '--pathspec-from-file=-', '--pathspec-file-nul']
  const left = edited.length > 0 && (await run(reset, { env: LITERAL, input: edited.join('\0') }))
  return left && left.code !== 0 ? left : run(['merge', '--abort'], { env: WITHOUT_RECORDINGS })
}

/** The Sync's own commit becomes changes again that wait for the next one. */
async function takeBackCommit(repo: Repository): Promise<void> {
  const record = await syncRecord(repo)
  await setSyncRecord(repo, null)
  if (!record || record.commit !== (await headOf(repo))) return
  if (record.before) {
    await repo.must(['reset', '-q', '--soft', record.before])
    await repo.must(['reset', '-q', record.before, '--', '.'])
  } else {
    await repo.must(['update-ref', '-d', 'HEAD'])
    // Also what was edited since: only git's own list changes.
    await repo.must(['rm', '-r', '-q', '-f', '--cached', '--', '.'])
  }
}
