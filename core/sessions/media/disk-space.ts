import { statfs } from 'node:fs/promises'
import { formatBytes } from '../../base/text'
import { outOfDisk } from '../model/disk-full'

/** Kept free beside a copied recording, so that the Workspace can still be written. */
export const COPY_MARGIN = 50_000_000

/** Bytes this user may still write on the folder's volume. */
async function freeSpace(folder: string): Promise<number> {
  const { bavail, bsize } = await statfs(folder)
  return bavail * bsize
}

/** Fails when the volume lacks the room; one that can't tell counts as having it. */
export async function ensureSpace(folder: string, bytes: number, task: string): Promise<void> {
  const free = await freeSpace(folder).catch(() => Number.POSITIVE_INFINITY)
  if (free < bytes)
    throw outOfDisk(`${task} needs ${formatBytes(bytes)}, but only ${formatBytes(free)} is free.`)
}
