import { pathToFileURL } from 'node:url'
import { readFile } from '../../system/read-file'

/**
 * The library's rule for signs that take no room. As it stands, one accent in a sign of several letters makes
 * all of it such a sign, and most words of Hindi come apart; and the hyphen that some fonts call a soft one is
 * dropped: 24-41 would be 24 41.
 */
const RULE = String.raw`"^(\\s)|(\\p{Mn})|(\\p{Cf})$"`
const MENDED = String.raw`"^(?:(\\s)|(\\p{Mn})|(?!\\u00ad)(\\p{Cf}))$"`

/** Loads the half of the library that reads files, with that rule put right; it then looks for no other. */
export async function loadPdfWorker(path: string): Promise<void> {
  if ('pdfjsWorker' in globalThis) return
  const code = (await readFile(path, 'utf8'))
    .replace(RULE, () => MENDED)
    // Both mean the file beside it.
    .replaceAll('import.meta.url', JSON.stringify(pathToFileURL(path).href))
    .replace(/^\/\/# sourceMappingURL=.*/m, '')
  await import(`data:text/javascript;base64,${Buffer.from(code).toString('base64')}`)
}
