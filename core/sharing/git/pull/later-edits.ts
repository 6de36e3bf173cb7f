import { lstat, mkdir } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { writeFileAtomic } from '../../../system/atomic-file'
import { nullIfMissing } from '../../../system/null-if-missing'
import { readFile } from '../../../system/read-file'
import { utf8OrNull } from '../../../system/text-file'
import { mergeWork } from '../../merge/merge-work'
import { readVersion } from '../read-blobs'
import type { Repository } from '../repository'
import { piecesOf } from '../run-git'
import { afterMoves, type Moves } from './moved-folders'

/** What a file on disk holds that git left there; null when it is gone or no plain file. */
export async function onDisk(root: string, path: string): Promise<Buffer | null> {
  const file = join(root, path)
  const found = await lstat(file).catch(nullIfMissing)
  return found?.isFile() ? await readFile(file) : null
}

/** Git writes both sides into files that it merges itself. */
export const hasMarkers = (bytes: Buffer): boolean => {
  const text = bytes.toString('latin1')
  return /^<{7} /m.test(text) && /^>{7} /m.test(text)
}

/** Null for what would lose letters or isn't text. */
export const textOf = (bytes: Buffer | string | undefined): string | null =>
  bytes instanceof Buffer && !bytes.includes(0) ? utf8OrNull(bytes) : null

export async function writeBack(root: string, path: string, content: Buffer): Promise<void> {
  const file = join(root, path)
  if ((await onDisk(root, path))?.equals(content)) return
  await mkdir(dirname(file), { recursive: true })
  await writeFileAtomic(file, content)
}

/** What git left in the folder when a merge stopped; without one, what was staged since counts. */
async function leftByMerge(repo: Repository): Promise<string> {
  return (await repo.git(['rev-parse', '-q', '--verify', 'AUTO_MERGE'])).out.trim()
}

/**
 * A version of a file with what was written to the one in the folder since the merge
 * stopped; the version alone where both clash or aren't text.
 */
export async function withEdits(
  repo: Repository,
  path: string,
  to: Buffer | undefined,
  disk: Buffer | null,
): Promise<Buffer | undefined> {
  return (disk && (await edited(repo, path, to ?? null, disk))) ?? to
}

async function edited(
  repo: Repository,
  path: string,
  to: Buffer | null,
  disk: Buffer,
): Promise<Buffer | null> {
  const left = await readVersion(repo, await leftByMerge(repo), path)
  return left && to && carryOver(path, left, to, disk)
}

/**
 * What was written to one version of a file, on another version; null where both clash
 * or aren't text.
 */
export async function carryOver(
  path: string,
  from: Buffer,
  to: Buffer,
  disk: Buffer,
): Promise<Buffer | null> {
  const [old, our, now] = [from, to, disk].map(textOf)
  if (old == null || our == null || now == null) return null
  const { text, open } = await mergeWork('mergeText', path, old, our, now)
  return open > 0 ? null : Buffer.from(text)
}

export interface LaterEdit {
  disk: Buffer
  /** What stands once the team's changes are gone, and where. */
  kept: Buffer
  place: string
}

/**
 * Files that somebody wrote to since the merge stopped, staged or not. `moves` tells where folders
 * go back to.
 */
export async function laterEdits(
  repo: Repository,
  moves: Moves = new Map(),
): Promise<Map<string, LaterEdit>> {
  const left = await leftByMerge(repo)
  const asked = ['diff', '-z', '--name-only', '--no-renames', ...(left ? [left] : [])]
  const edits = new Map<string, LaterEdit>()
  for (const path of new Set(piecesOf((await repo.git(asked)).out))) {
    const disk = await onDisk(repo.root, path)
    if (!disk) continue
    const place = afterMoves(moves, path)
    const before = await readVersion(repo, 'HEAD', place)
    const kept = await edited(repo, path, before, disk)
    if (kept || !hasMarkers(disk)) edits.set(path, { disk, kept: kept ?? disk, place })
  }
  return edits
}
