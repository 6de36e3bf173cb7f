import { lookInside, seenInside } from '../../kernel/inside'
import { readFile } from '../../system/read-file'
import { readSettledText } from '../../system/settled-text'
import { utf8OrNull } from '../../system/text-file'

const MAX_BYTES = 2 * 1024 * 1024

export async function isTooLarge(root: string, path: string): Promise<boolean> {
  const found = await lookInside(root, path)
  return found?.isFile() === true && found.size > MAX_BYTES
}

/** A text that can be merged; null for what is missing, too large or isn't UTF-8. */
export async function readSmallText(root: string, path: string): Promise<string | null> {
  try {
    const { file, found } = await seenInside(root, path)
    if (!found?.isFile() || found.size > MAX_BYTES) return null
    const text = await readSettledText(file)
    // Only such a text may be something else: written back, it would lose its umlauts.
    return text.includes('\ufffd') ? utf8OrNull(await readFile(file)) : text
  } catch {
    return null
  }
}
