import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { temporaryFolderFor } from '../../system/temporary-folders'
import { inBackground } from '../convert/in-background'
import type { PlacedTexts } from '../model/placed-texts'

/** A crafted file can keep its reader busy for ever. */
const READ_MS = 60_000

/** Everything that people wrote in a document, given as a file or as its bytes; none if it can't be read. */
export async function readAllTexts(document: string | Uint8Array): Promise<PlacedTexts[]> {
  if (typeof document === 'string')
    return inBackground('allTexts', document, AbortSignal.timeout(READ_MS)).catch(() => [])
  const folder = await temporaryFolderFor('document')
  try {
    const file = join(folder, 'document')
    await writeFile(file, document)
    return await readAllTexts(file)
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}
