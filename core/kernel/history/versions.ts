import { randomBytes } from 'node:crypto'
import { constants } from 'node:fs'
import { chmod, copyFile, mkdir, readFile, rename, rm, stat, utimes } from 'node:fs/promises'
import { join } from 'node:path'
import { extensionOf } from '../../base/text'
import { writeFileAtomic } from '../../system/atomic-file'
import { sha256, sha256OfFile } from '../../system/hash'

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

/**
 * Stores a file's content under its hash. The content gets its name only once
 * it is whole, so that a full disk or a killed process leaves no cut version.
 */
export async function keepVersion(folder: string, file: string, bytes: number): Promise<string> {
  await mkdir(folder, { recursive: true, mode: 0o700 })
  if (bytes > MAX_FILE_BYTES) return keepLarge(folder, file)
  const content = await readFile(file)
  const hash = sha256(content)
  const version = join(folder, hash)
  if (!(await renewed(version, content.length)))
    await writeFileAtomic(version, content, { mode: 0o600 })
  return hash
}

/** Hashes the copy and not the file, which somebody may change meanwhile. */
async function keepLarge(folder: string, file: string): Promise<string> {
  const copy = join(folder, `.~version.${randomBytes(6).toString('hex')}.tmp`)
  try {
    await copyFile(file, copy, constants.COPYFILE_EXCL | constants.COPYFILE_FICLONE)
    await chmod(copy, 0o600)
    const hash = await sha256OfFile(copy)
    await utimes(copy, new Date(), new Date()) // a clone has the file's own times
    await rename(copy, join(folder, hash))
    return hash
  } finally {
    await rm(copy, { force: true })
  }
}

/** Whether the version is there, whole; its new time then spares it from the sweep. */
async function renewed(version: string, bytes: number): Promise<boolean> {
  try {
    if ((await stat(version)).size !== bytes) return false
    await utimes(version, new Date(), new Date())
    return true
  } catch {
    return false
  }
}
