import { randomBytes } from 'node:crypto'
import { constants } from 'node:fs'
import { copyFile, mkdir, rename } from 'node:fs/promises'
import { join } from 'node:path'
import { extensionOf } from '../../base/text'
import { sha256, sha256OfFile } from '../../system/hash'
import { chmod, rm, stat, utimes, writeFile } from '../../system/quick-files'
import { readFile } from '../../system/read-file'

/** Larger files are kept only when forced, and then never read into memory. */
export const MAX_FILE_BYTES = 5 * 1024 * 1024
const MAX_IMAGE_BYTES = 2 * 1024 * 1024

const MEDIA = new Set(
  '.mp4 .mov .m4v .webm .mkv .avi .mp3 .m4a .wav .aac .ogg .flac .heic .pdf .zip .xlsx .docx .pptx'.split(
    ' ',
  ),
)
const IMAGES = new Set(['.png', '.jpg', '.jpeg', '.gif', '.webp'])

/** Where a History folder holds the version of that hash. */
export const versionIn = (historyDir: string, hash: string): string =>
  join(historyDir, 'blobs', hash)

export function isKept(path: string, bytes: number): boolean {
  const extension = extensionOf(path)
  return (
    !MEDIA.has(extension) && bytes <= (IMAGES.has(extension) ? MAX_IMAGE_BYTES : MAX_FILE_BYTES)
  )
}

/** Stores a file's content under its hash. */
export async function keepVersion(folder: string, file: string, bytes: number): Promise<string> {
  try {
    return await keepIn(folder, file, bytes)
  } catch (problem) {
    if ((problem as NodeJS.ErrnoException).code !== 'ENOENT') throw problem
    await mkdir(folder, { recursive: true, mode: 0o700 }) // the first one
    return keepIn(folder, file, bytes)
  }
}

async function keepIn(folder: string, file: string, bytes: number): Promise<string> {
  if (bytes <= MAX_FILE_BYTES) {
    const content = await readFile(file)
    const hash = sha256(content)
    if (await renewed(join(folder, hash), content.length)) return hash
    return place(folder, async (copy) => {
      await writeFile(copy, content, { mode: 0o600, flag: 'wx' })
      return hash
    })
  }
  return place(folder, async (copy) => {
    await copyFile(file, copy, constants.COPYFILE_EXCL | constants.COPYFILE_FICLONE)
    await chmod(copy, 0o600)
    await renew(copy) // a clone has the file's own times
    return sha256OfFile(copy) // and not of the file, which somebody may change meanwhile
  })
}

/**
 * A version gets its name only once it is whole, so that a full disk or a killed
 * process leaves no cut one. `fill` writes it and gives its hash.
 */
async function place(folder: string, fill: (copy: string) => Promise<string>): Promise<string> {
  const copy = join(folder, `.~version.${randomBytes(6).toString('hex')}.tmp`)
  try {
    const hash = await fill(copy)
    await rename(copy, join(folder, hash))
    return hash
  } catch (problem) {
    await rm(copy, { force: true })
    throw problem
  }
}

/** Its new time spares a version from the next sweep. */
const renew = (version: string) => utimes(version, new Date(), new Date())

/** Spares versions that are about to be put back. Fails when one of them is gone. */
export async function renewVersions(historyDir: string, hashes: Iterable<string>): Promise<void> {
  for (const hash of new Set(hashes)) await renew(versionIn(historyDir, hash))
}

async function renewed(version: string, bytes: number): Promise<boolean> {
  try {
    if ((await stat(version)).size !== bytes) return false // cut short by a power failure
    await renew(version)
    return true
  } catch {
    return false
  }
}
