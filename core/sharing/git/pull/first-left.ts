import { nullIfMissing } from '../../../system/null-if-missing'
import { readFile } from '../../../system/read-file'
import { gitStateFile, writeGitState } from '../git-state'
import type { Repository } from '../repository'
import { headOf, mergeHeadOf } from '../sync-status'
import { leftByMerge } from './later-edits'

/** Gone with git's own files of an open merge. */
export const FIRST_LEFT = 'quillmoor-left'

/** Which merge is open: one that was ended in a terminal leaves the file behind. */
const openMergeOf = async (repo: Repository): Promise<string> =>
  `${await headOf(repo)} ${await mergeHeadOf(repo)}`

/**
 * What an open merge left in the folder when it stopped. `AUTO_MERGE` has the names that Studies and
 * Sessions got since, and undoing the pull has to tell those from the ones it brought.
 */
export async function firstLeft(repo: Repository): Promise<string> {
  const text = await readFile(await gitStateFile(repo, FIRST_LEFT), 'utf8').catch(nullIfMissing)
  const [merge, tree] = text?.trimEnd().split('\n') ?? []
  return tree && merge === (await openMergeOf(repo)) ? tree : leftByMerge(repo)
}

/** Before `AUTO_MERGE` gets other names. */
export const keepFirstLeft = async (repo: Repository): Promise<void> =>
  writeGitState(repo, FIRST_LEFT, `${await openMergeOf(repo)}\n${await firstLeft(repo)}`)
