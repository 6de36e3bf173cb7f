import { statfs } from 'node:fs/promises'
import { formatBytes } from '../../base/text'
import { MediaError } from '../model/errors'

/** Kept free beside a copied recording, so that the Workspace can still be written. */
export const COPY_MARGIN = 50_000_000

export const outOfDisk = (detail = 'The disk is full.', cause?: unknown): MediaError =>
  new MediaError(
    'out-of-disk',
    `Not enough disk space. ${detail} Free up space and try again.`,
    cause === undefined ? undefined : { cause },
  )

export const isDiskFull = (problem: unknown): boolean =>
  (problem as NodeJS.ErrnoException | null)?.code === 'ENOSPC'

/** Bytes this user may still write on the folder's volume. */
export async function freeSpace(folder: string): Promise<number> {
  const { bavail, bsize } = await statfs(folder)
  return bavail * bsize
}

/** Fails when the volume lacks the room; one that can't tell counts as having it. */
export async function ensureSpace(folder: string, bytes: number, task: string): Promise<void> {
  const free = await freeSpace(folder).catch(() => Number.POSITIVE_INFINITY)
  if (free < bytes)
    throw outOfDisk(`${task} needs ${formatBytes(bytes)}, but only ${formatBytes(free)} is free.`)
}
