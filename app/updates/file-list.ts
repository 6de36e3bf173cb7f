import { readdir, writeFile } from 'node:fs/promises'
import { join, relative } from 'node:path'
import { sha256OfFile } from '../../core/system/hash'
import { readFile } from '../../core/system/read-file'
import { APP_FILES } from './package-layout'

/** A package's own list of its files, each with its SHA-256, from the package's folder. */
const FILE_LIST = join(APP_FILES, 'files.json')

/** macOS's signature of the whole package covers this list, so it's written later, into these. */
const SIGNED_LATER = /^Contents\/(?:_CodeSignature\/|MacOS\/Quillmoor$)/

export async function writeFileList(folder: string): Promise<void> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true })
  const list: Record<string, string> = {}
  for (const entry of entries) {
    const path = relative(folder, join(entry.parentPath, entry.name))
    if (entry.isFile() && path !== FILE_LIST && !SIGNED_LATER.test(path))
      list[path] = await sha256OfFile(join(folder, path))
  }
  await writeFile(join(folder, FILE_LIST), JSON.stringify(list))
}

/** Whether every file of the list is there as it was packaged. */
export async function isWholePackage(folder: string): Promise<boolean> {
  try {
    const list: Record<string, string> = JSON.parse(await readFile(join(folder, FILE_LIST), 'utf8'))
    for (const [path, hash] of Object.entries(list))
      if ((await sha256OfFile(join(folder, path))) !== hash) return false
    return true
  } catch {
    return false
  }
}
