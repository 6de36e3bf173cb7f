import { constants } from 'node:fs'
import { copyFile, link, stat, utimes } from 'node:fs/promises'
import { onDisk } from './on-disk'

const { COPYFILE_EXCL, COPYFILE_FICLONE_FORCE } = constants

/** Volumes that can share the content of two files do so at once. */
export const cloned = (source: string, destination: string): Promise<boolean> =>
  copyFile(source, destination, COPYFILE_EXCL | COPYFILE_FICLONE_FORCE).then(
    () => true,
    () => false,
  )

/**
 * Gives a recording another place, for when the first goes. It takes gigabytes and minutes only from one
 * volume to another: else both names stand for the same content.
 */
export async function shareFile(from: string, to: string): Promise<void> {
  const { blocks, atime, mtime } = await stat(from)
  // Of a file in a drive's cloud only reading it brings the content.
  if (blocks > 0) {
    if (await cloned(from, to)) return
    try {
      return await link(from, to)
    } catch (problem) {
      // Made a moment later, the folder that is missing would get a whole copy.
      if ((problem as NodeJS.ErrnoException).code === 'ENOENT') throw problem
    }
  }
  await copyFile(from, to, COPYFILE_EXCL)
  await onDisk(to)
  await utimes(to, atime, mtime) // by which History knows it again
}
