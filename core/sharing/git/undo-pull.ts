import { ReadableError } from '../../base/errors'
import { onIndexCopy } from './git-state'
import { laterEdits, onDisk, writeBack } from './later-edits'
import { fillRecordings } from './lfs'
import { MERGE_GONE, must } from './open-merge'
import { LITERAL, type Repository, WITHOUT_RECORDINGS } from './repository'
import { complaintOf } from './run-git'
import { setSyncRecord, syncRecord } from './sync-record'
import { headOf, merging } from './sync-status'

/**
 * Puts everything back as it was before the Sync that stopped in a merge, but for
 * what was written since: that stays.
 */
export async function undoPull(repo: Repository): Promise<void> {
  if (!(await merging(repo))) throw new ReadableError(MERGE_GONE)
  const { out } = await repo.git(['rev-parse', '--show-toplevel'])
  const top = repo.at(out.replace(/\n$/, ''))
  const edits = await laterEdits(top)
  const result = await onIndexCopy(top, async (run) => {
    const paths = [...edits.keys()].join('\0')
    // Git leaves what it takes for changes to the own version where it is.
    const reset = ['reset', '-q', '--pathspec-from-file=-', '--pathspec-file-nul']
    const left = paths ? await run(reset, { env: LITERAL, input: paths }) : null
    return left && left.code !== 0 ? left : run(['merge', '--abort'], { env: WITHOUT_RECORDINGS })
  })
  if (result.code !== 0)
    throw new ReadableError(`Git couldn't undo the pull: ${complaintOf(result)}`)
  for (const [path, { disk, kept }] of edits)
    if ((await onDisk(top.root, path))?.equals(disk)) await writeBack(top.root, path, kept)
  await fillRecordings(repo)
  await takeBackCommit(repo)
}

/** The Sync's own commit becomes changes again that wait for the next one. */
async function takeBackCommit(repo: Repository): Promise<void> {
  const record = await syncRecord(repo)
  await setSyncRecord(repo, null)
  if (!record || record.commit !== (await headOf(repo))) return
  if (record.before) {
    await must(repo, ['reset', '-q', '--soft', record.before])
    await must(repo, ['reset', '-q', record.before, '--', '.'])
  } else {
    await must(repo, ['update-ref', '-d', 'HEAD'])
    // Also what was edited since: only git's own list changes.
    await must(repo, ['rm', '-r', '-q', '-f', '--cached', '--', '.'])
  }
}
