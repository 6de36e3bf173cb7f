import { readFile } from '../../system/read-file'
import { isCompound } from '../compound-file'
import type { PlacedTexts } from '../model/placed-texts'
import { isZip } from '../zip'
import { addCompoundTexts } from './before-2007/compound-texts'
import { FoundTexts } from './found-texts'
import { isPdf } from './is-document'
import { addMailTexts, isMail } from './mail-texts'
import { addArchiveTexts } from './package-texts'
import { addPdfTexts } from './pdf-texts'
import { isText, LOOKED_AT, linesIn } from './plain-text'
import { addRtfTexts, isRtf } from './rtf-texts'

/** An archive may hold itself. */
const DEEPEST = 5

/**
 * Everything that people wrote in a document, wherever it stands there: also in its header, its
 * comments, its properties and on hidden sheets. As much as can be read of one that is damaged.
 */
export async function allTexts(file: string): Promise<PlacedTexts[]> {
  const found = new FoundTexts()
  try {
    await addTexts(found, await readFile(file), 0)
  } catch {
    // Protected by a password, damaged, or larger than a reader takes.
  }
  return found.list()
}

async function addTexts(found: FoundTexts, bytes: Uint8Array, depth: number): Promise<void> {
  const addFile = async (name: string, inner: Uint8Array) => {
    if (depth < DEEPEST) await found.addWithin(name, (within) => addTexts(within, inner, depth + 1))
  }
  if (isZip(bytes)) await addArchiveTexts(found, bytes, addFile)
  else if (isCompound(bytes)) await addCompoundTexts(found, bytes, addFile)
  else if (isRtf(bytes)) addRtfTexts(found, bytes)
  else if (isMail(bytes.subarray(0, LOOKED_AT))) await addMailTexts(found, bytes, addFile)
  else if (isPdf(bytes)) await addPdfTexts(found, bytes, addFile)
  else if (isText(bytes.subarray(0, LOOKED_AT)))
    for (const line of linesIn(Buffer.from(bytes))) found.add('in the text', line)
}
