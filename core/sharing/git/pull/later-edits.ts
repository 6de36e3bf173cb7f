import { lstat } from 'node:fs/promises'
import { entryInside, readInside, writeInside } from '../../../kernel/inside'
import { nullIfMissing } from '../../../system/null-if-missing'
import { utf8OrNull } from '../../../system/text-file'
import { mergeWork } from '../../merge/merge-work'
import { readVersion } from '../read-blobs'
import type { Repository } from '../repository'
import { piecesOf } from '../run-git'
import { afterMoves, type Moves } from './moved-folders'

/** Git takes no larger file for text. A recording may not even fit into memory. */
const MOST_TEXT = 512 * 1024 * 1024

/** How large a plain file is; null where there is none. */
export async function sizeOnDisk(root: string, path: string): Promise<number | null> {
  const found = await lstat(await entryInside(root, path)).catch(nullIfMissing)
  return found?.isFile() ? found.size : null
}

/** What a file on disk holds that git left there; null when it is gone, or too large for text. */
export async function textBytesNow(root: string, path: string): Promise<Buffer | null> {
  const size = await sizeOnDisk(root, path)
  return size !== null && size <= MOST_TEXT ? await readInside(root, path) : null
}

/** In a pull in a terminal, git writes both sides into files that it can't merge. */
export const hasMarkers = (bytes: Buffer): boolean => {
  const text = bytes.toString('latin1')
  return /^<{7} /m.test(text) && /^>{7} /m.test(text)
}

/** Null for what would lose letters or isn't text. */
export const textIfUtf8 = (bytes: Buffer | string | undefined): string | null =>
  bytes instanceof Buffer && !bytes.includes(0) ? utf8OrNull(bytes) : null

export async function writeBack(root: string, path: string, content: Buffer): Promise<void> {
  if (!(await textBytesNow(root, path))?.equals(content)) await writeInside(root, path, content)
}

/** What git left in the folder when a merge stopped; without one, what was staged since counts. */
export async function leftByMerge(repo: Repository): Promise<string> {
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
  const [old, our, now] = [from, to, disk].map(textIfUtf8)
  if (old == null || our == null || now == null) return null
  const { text, open } = await mergeWork('mergeText', path, old, our, now)
  return open > 0 ? null : Buffer.from(text)
}

export interface LaterEdit {
  /** Null for a recording, which stays as it is. */
  disk: Buffer | null
  /** What stands once the team's changes are gone, and where. */
  kept: Buffer | null
  place: string
}

/**
 * Files that somebody wrote to since the merge stopped, staged or not. `to` is what the folder goes
 * back to, and `moves` tells where its folders do.
 */
export async function laterEdits(
  repo: Repository,
  { to, moves }: { to: string; moves: Moves },
): Promise<Map<string, LaterEdit>> {
  const left = await leftByMerge(repo)
  const asked = ['diff', '-z', '--name-only', '--no-renames', ...(left ? [left] : [])]
  const edits = new Map<string, LaterEdit>()
  for (const path of new Set(piecesOf((await repo.git(asked)).out))) {
    if ((await sizeOnDisk(repo.root, path)) === null) continue
    const disk = await textBytesNow(repo.root, path)
    const place = afterMoves(moves, path)
    const before = disk && (await readVersion(repo, to, place))
    const kept = disk && (await edited(repo, path, before, disk))
    if (kept || !disk || !hasMarkers(disk)) edits.set(path, { disk, kept: kept ?? disk, place })
  }
  return edits
}
