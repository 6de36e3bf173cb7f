import { randomBytes } from 'node:crypto'
import { constants } from 'node:fs'
import { copyFile, mkdir, rename } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { extensionOf } from '../../base/text'
import { DiskFullError } from '../../system/atomic-file'
import { sha256, sha256OfFile } from '../../system/hash'
import { nullIfMissing } from '../../system/null-if-missing'
import { soonOnDisk } from '../../system/on-disk'
import { chmod, lstat, rm, utimes, writeFile } from '../../system/quick-files'
import { readFile } from '../../system/read-file'
import { shareFile } from '../../system/share-file'

/** Larger files are kept only when forced, and then never read into memory. */
export const MAX_FILE_BYTES = 5 * 1024 * 1024
const MAX_IMAGE_BYTES = 2 * 1024 * 1024

const MEDIA = new Set(
  '.mp4 .mov .m4v .webm .mkv .avi .wmv .3gp .mp3 .m4a .wav .aac .ogg .oga .opus .flac .amr .wma .heic .pdf .zip .xlsx .docx .pptx'.split(
    ' ',
  ),
)
const IMAGES = new Set(['.png', '.jpg', '.jpeg', '.gif', '.webp'])

const BLOBS = 'blobs'

/**
 * How the version of a recording begins, which is named by its size and by chance: for a name made of its
 * content, hours of it would have to be read before it goes, and again before it is back.
 */
const UNREAD = '0'.repeat(16)
const SIZE_DIGITS = 16

const unreadName = (bytes: number): string =>
  UNREAD + bytes.toString(16).padStart(SIZE_DIGITS, '0') + randomBytes(16).toString('hex')

/** Whether a version's name says nothing of its content. */
export const isUnread = (version: string): boolean => basename(version).startsWith(UNREAD)

const unreadBytes = (version: string): number =>
  Number.parseInt(version.slice(UNREAD.length, UNREAD.length + SIZE_DIGITS), 16)

/** Where a History folder holds the version of that hash, which an entry's log may only claim to be one. */
export function versionIn(historyDir: string, hash: string): string {
  if (!/^[0-9a-f]{64}$/.test(hash)) throw new Error(`Not a version: ${hash}`)
  return join(historyDir, BLOBS, hash)
}

export const versionHashOf = async (file: string, bytes: number): Promise<string> =>
  bytes > MAX_FILE_BYTES ? sha256OfFile(file) : sha256(await readFile(file))

/** A power cut may have emptied a version, and a link could lead to anything. */
export async function isWholeVersion(historyDir: string, hash: string): Promise<boolean> {
  const version = versionIn(historyDir, hash)
  const found = await lstat(version).catch(nullIfMissing)
  if (!found?.isFile()) return false
  return isUnread(hash)
    ? found.size === unreadBytes(hash)
    : (await versionHashOf(version, found.size)) === hash
}

export function hasKeptVersions(path: string, bytes: number): boolean {
  const extension = extensionOf(path)
  return (
    !MEDIA.has(extension) && bytes <= (IMAGES.has(extension) ? MAX_IMAGE_BYTES : MAX_FILE_BYTES)
  )
}

/** Stores a file's content under its hash. */
export async function keepVersion(
  historyDir: string,
  file: string,
  bytes: number,
): Promise<string> {
  try {
    return await keepIn(historyDir, file, bytes)
  } catch (problem) {
    const { code } = problem as NodeJS.ErrnoException
    // The recording of a Workspace on another disk may not fit on this one.
    if (code === 'ENOSPC') throw new DiskFullError(problem)
    if (code !== 'ENOENT') throw problem
    await mkdir(join(historyDir, BLOBS), { recursive: true, mode: 0o700 }) // the first one
    return keepIn(historyDir, file, bytes)
  }
}

async function keepIn(historyDir: string, file: string, bytes: number): Promise<string> {
  if (bytes <= MAX_FILE_BYTES) {
    return keepContent(historyDir, await readFile(file))
  }
  if (MEDIA.has(extensionOf(file)))
    return place(historyDir, async (copy) => {
      await shareFile(file, copy)
      return unreadName((await lstat(copy)).size)
    })
  return place(historyDir, async (copy) => {
    await copyFile(file, copy, constants.COPYFILE_EXCL | constants.COPYFILE_FICLONE)
    await chmod(copy, 0o600)
    await renew(copy) // a clone has the file's own times
    return sha256OfFile(copy) // and not of the file, which somebody may change meanwhile
  })
}

/** Stores what a file may get under its hash, in a folder that has versions. */
export async function keepContent(
  historyDir: string,
  content: string | Uint8Array,
): Promise<string> {
  const hash = sha256(content)
  if (await isWholeVersion(historyDir, hash)) {
    await renewVersion(historyDir, hash)
    return hash
  }
  return place(historyDir, async (copy) => {
    await writeFile(copy, content, { mode: 0o600, flag: 'wx' })
    return hash
  })
}

/**
 * A version gets its name only once it is whole, so that a full disk or a killed
 * process leaves no cut one. `fill` writes it and gives its hash.
 */
async function place(historyDir: string, fill: (copy: string) => Promise<string>): Promise<string> {
  const copy = join(historyDir, BLOBS, `.~version.${randomBytes(6).toString('hex')}.tmp`)
  try {
    const hash = await fill(copy)
    const version = versionIn(historyDir, hash)
    await rename(copy, version)
    soonOnDisk(version, true)
    return hash
  } catch (problem) {
    await rm(copy, { force: true })
    throw problem
  }
}

/** Its new time spares a version from the next sweep. */
const renew = (version: string) => utimes(version, new Date(), new Date())

/** Puts a version's content at a path where nothing is. */
export const bringVersion = (version: string, to: string): Promise<void> =>
  isUnread(version)
    ? shareFile(version, to)
    : copyFile(version, to, constants.COPYFILE_EXCL | constants.COPYFILE_FICLONE)

export async function renewVersion(historyDir: string, hash: string): Promise<void> {
  const version = versionIn(historyDir, hash)
  if (!isUnread(hash)) return renew(version)
  // A file of the Workspace may share its times: only the one by which the sweep goes may change.
  await chmod(version, (await lstat(version)).mode & 0o777)
}
