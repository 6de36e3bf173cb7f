import { rm, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import type { AbortSignalLike } from '../../kernel/model/jobs'
import { temporaryFolderFor } from '../../system/temporary-folders'
import { inBackground } from './in-background'
import type { ReadDocument } from './read-document'

/** A document as tidy Markdown; fails with a `SourceFormatError` that names the file. */
export const readSourceFile = (file: string, signal?: AbortSignalLike): Promise<ReadDocument> =>
  inBackground('readDocument', file, signal)

/** A crafted file can keep its reader busy for ever. */
const READ_MS = 60_000

/** The same of a document that lies in no folder; null when it has no text that can be read. */
export async function textInDocument(name: string, bytes: Uint8Array): Promise<string | null> {
  const folder = await temporaryFolderFor('document')
  try {
    const file = join(folder, basename(name))
    await writeFile(file, bytes)
    return (await readSourceFile(file, AbortSignal.timeout(READ_MS))).markdown
  } catch {
    return null
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}
