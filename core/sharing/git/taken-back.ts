import { readMapping } from '../../base/yaml'
import type { FileVersion } from './private/whole-files'
import { treeFiles } from './pull/changed-files'
import { blobOf, recordKey } from './pull/record-folders'
import { readBlobs } from './read-blobs'
import type { Repository } from './repository'
import { isRecording } from './tracked-recordings'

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
