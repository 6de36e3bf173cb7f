import { mkdir } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { ReadableError } from '../../base/errors'
import { writeFileAtomic } from '../../system/atomic-file'
import { mergeKind } from '../merge/merge-kind'
import { mergeWork } from '../merge/merge-work'
import { complaintOf, git, LITERAL, piecesOf, WITHOUT_RECORDINGS } from './git'
import { fillRecordings } from './lfs'
import { hasMarkers, MERGE_GONE, must, onDisk, textOf, unmerged } from './open-merge'
import { readBlobs } from './read-blobs'
import { setSyncRecord, syncRecord } from './sync-record'
import { headOf, merging } from './sync-status'

/**
 * Puts everything back as it was before the Sync that stopped in a merge, but for
 * what was written since: that stays.
 */
export async function undoPull(bin: string, root: string): Promise<void> {
  if (!(await merging(bin, root))) throw new ReadableError(MERGE_GONE)
  const [settled, open] = [await editsOfMerged(bin, root), await editsOfOpen(bin, root)]
  try {
    // Git wouldn't undo a merge over them.
    for (const path of settled.keys())
      await must(bin, root, ['checkout', '-q', '--', path], { ...LITERAL, ...WITHOUT_RECORDINGS })
    const result = await git(bin, ['merge', '--abort'], root, WITHOUT_RECORDINGS)
    if (result.code !== 0) {
      throw new ReadableError(`Git couldn't undo the pull: ${complaintOf(result)}`)
    }
  } catch (problem) {
    for (const [path, { disk }] of settled) await writeBack(root, path, disk)
    throw problem
  }
  for (const [path, { kept }] of [...settled, ...open]) await writeBack(root, path, kept)
  await fillRecordings(bin, root)
  await takeBackCommit(bin, root)
}

interface Edit {
  disk: Buffer
  /** What stands there once the team's changes are gone. */
  kept: Buffer
}

async function writeBack(root: string, path: string, content: Buffer): Promise<void> {
  const file = join(root, path)
  if ((await onDisk(root, path))?.equals(content)) return
  await mkdir(dirname(file), { recursive: true })
  await writeFileAtomic(file, content)
}

/** Files that wait for picks: they hold the researcher's version, or the one git couldn't delete. */
async function editsOfOpen(bin: string, root: string): Promise<Map<string, Edit>> {
  const edits = new Map<string, Edit>()
  for (const [path, { ours, theirs }] of await unmerged(bin, root)) {
    const disk = await onDisk(root, path)
    if (!disk || hasMarkers(disk)) continue
    const left = ours || !theirs ? null : (await readBlobs(bin, root, [theirs])).get(theirs)
    if (!left?.equals(disk)) edits.set(path, { disk, kept: disk })
  }
  return edits
}

/** Files that git merged and somebody wrote to since. */
async function editsOfMerged(bin: string, root: string): Promise<Map<string, Edit>> {
  const listed = async (...args: string[]) =>
    piecesOf((await git(bin, ['diff', '-z', '--name-only', '--no-renames', ...args], root)).out)
  const waiting = await unmerged(bin, root)
  const pulled = new Set(await listed('--cached', '--relative', 'HEAD', '--', '.'))
  const edits = new Map<string, Edit>()
  for (const path of await listed('--relative', '--', '.')) {
    const disk = pulled.has(path) && !waiting.has(path) ? await onDisk(root, path) : null
    if (disk) edits.set(path, { disk, kept: await withoutPulled(bin, root, path, disk) })
  }
  return edits
}

async function withoutPulled(
  bin: string,
  root: string,
  path: string,
  disk: Buffer,
): Promise<Buffer> {
  if (!mergeKind(path)) return disk
  const version = async (of: string) => {
    const { code, out } = await git(bin, ['rev-parse', '-q', '--verify', `${of}:./${path}`], root)
    const id = out.trim()
    return code === 0 ? textOf((await readBlobs(bin, root, [id])).get(id)) : null
  }
  const [merged, before, now] = [await version(''), await version('HEAD'), textOf(disk)]
  if (merged === null || before === null || now === null) return disk
  const { text, open } = await mergeWork('mergeText', path, merged, before, now)
  return open > 0 ? disk : Buffer.from(text)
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
