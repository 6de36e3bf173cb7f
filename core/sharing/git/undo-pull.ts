import { ReadableError } from '../../base/errors'
import { complaintOf, git, LITERAL, WITHOUT_RECORDINGS } from './git'
import { onIndexCopy } from './git-state'
import { laterEdits, onDisk, writeBack } from './later-edits'
import { fillRecordings } from './lfs'
import { MERGE_GONE, must } from './open-merge'
import { setSyncRecord, syncRecord } from './sync-record'
import { headOf, merging } from './sync-status'

/**
 * Puts everything back as it was before the Sync that stopped in a merge, but for
 * what was written since: that stays.
 */
export async function undoPull(bin: string, root: string): Promise<void> {
  if (!(await merging(bin, root))) throw new ReadableError(MERGE_GONE)
  const { out } = await git(bin, ['rev-parse', '--show-toplevel'], root)
  const top = out.replace(/\n$/, '')
  const edits = await laterEdits(bin, top)
  const result = await onIndexCopy(bin, top, async (run) => {
    const paths = [...edits.keys()].join('\0')
    // Git leaves what it takes for changes to the own version where it is.
    const reset = ['reset', '-q', '--pathspec-from-file=-', '--pathspec-file-nul']
    const left = paths ? await run(reset, LITERAL, paths) : null
    return left && left.code !== 0 ? left : run(['merge', '--abort'], WITHOUT_RECORDINGS)
  })
  if (result.code !== 0)
    throw new ReadableError(`Git couldn't undo the pull: ${complaintOf(result)}`)
  for (const [path, { disk, kept }] of edits)
    if ((await onDisk(top, path))?.equals(disk)) await writeBack(top, path, kept)
  await fillRecordings(bin, root)
  await takeBackCommit(bin, root)
}

/** The Sync's own commit becomes changes again that wait for the next one. */
async function takeBackCommit(bin: string, root: string): Promise<void> {
  const record = await syncRecord(bin, root)
  await setSyncRecord(bin, root, null)
  if (!record || record.commit !== (await headOf(bin, root))) return
  if (record.before) {
    await must(bin, root, ['reset', '-q', '--soft', record.before])
    await must(bin, root, ['reset', '-q', record.before, '--', '.'])
  } else {
    await must(bin, root, ['update-ref', '-d', 'HEAD'])
    // Also what was edited since: only git's own list changes.
    await must(bin, root, ['rm', '-r', '-q', '-f', '--cached', '--', '.'])
  }
}
