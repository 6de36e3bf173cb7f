import { inGroups } from '../../base/in-groups'
import { readMapping } from '../../base/yaml'
import { isTakenInside } from '../../kernel/inside'
import type { FileVersion } from './private/whole-files'
import { treeFiles } from './pull/changed-files'
import { blobOf, recordKey } from './pull/record-folders'
import { readBlobs } from './read-blobs'
import type { Repository } from './repository'
import { isRecording } from './tracked-recordings'
import { filesIn } from './versions-between'

/** Tells one import from another, also where both got the same folder. */
const IMPORTED = /(?:^|\/)(?:session|source)\.yaml$/

export const mayBeTakenBack = (path: string): boolean => isRecording(path) || IMPORTED.test(path)

/**
 * Whether one of these earlier versions is of a recording, Session or Document that the latest commit lacks.
 * Ana imported the wrong interview, her Sync found no connection, and she undid the import: with the next
 * Sync it would go to the whole team in the history.
 */
export async function holdsTakenBack(
  repo: Repository,
  head: string,
  versions: readonly FileVersion[],
): Promise<boolean> {
  const earlier = versions.filter(({ path }) => mayBeTakenBack(path))
  if (earlier.length === 0) return false
  const files = [...(await treeFiles(repo, head))].map(([path, version]) => ({
    path,
    id: blobOf(version),
  }))
  const now = new Set(files.map(({ id }) => id))
  const gone = earlier.filter(({ id }) => !now.has(id))
  if (gone.some(({ path }) => isRecording(path))) return true
  const importsOf = async (these: readonly FileVersion[]) => {
    const ids = these.flatMap(({ path, id }) => (IMPORTED.test(path) ? id : []))
    const texts = [...(await readBlobs(repo, ids)).values()]
    return new Set(texts.map((text) => recordKey(readMapping(`${text}`))))
  }
  if (gone.length === 0) return false
  const there = await importsOf(files)
  return [...(await importsOf(gone))].some((each) => each && !there.has(each))
}

/**
 * Which of the changed files may still be taken back. Of some git knows that they are gone from the disk on
 * purpose, to free its space: they were taken back by nobody, and a Sync would begin anew for ever.
 */
export async function broughtNow(repo: Repository, changed: readonly string[]): Promise<string[]> {
  const paths = changed.filter(mayBeTakenBack)
  const there = await inGroups(paths, (path) => isOnDisk(repo, path))
  return paths.filter((_, at) => there[at])
}

const isOnDisk = ({ root }: Repository, path: string): Promise<boolean> =>
  isTakenInside(root, path).catch(() => false)

/** What a Sync was about to send has just been taken back. */
export class TakenBackError extends Error {
  constructor(readonly commit: string) {
    super()
  }
}

const LOOK_MS = 250

/**
 * Sends a commit as long as all that was brought in with it is there. The recording of an hour takes minutes
 * to go out: time enough to see that it is the wrong one, and to undo its import.
 */
export async function sendUnlessTakenBack<T>(
  repo: Repository,
  { head, brought }: { head: string; brought: readonly string[] },
  send: (signal: AbortSignal) => Promise<T>,
): Promise<T> {
  // What was written since they were committed doesn't go out.
  const going = brought.length > 0 ? [...(await filesIn(repo, head, brought)).keys()] : []
  const end = new AbortController()
  const look = async () => {
    const there = await inGroups(going, (path) => isOnDisk(repo, path))
    if (there.includes(false)) end.abort()
  }
  await look()
  if (end.signal.aborted) throw new TakenBackError(head)
  const looking = setInterval(look, LOOK_MS)
  const result = await send(end.signal).finally(() => clearInterval(looking))
  if (end.signal.aborted) throw new TakenBackError(head)
  return result
}
