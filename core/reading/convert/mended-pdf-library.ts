import { pathToFileURL } from 'node:url'
import { readFile } from '../../system/read-file'

/** What the library does wrong with text, and how it is right. It has no option for any of it. */
const MENDED: [asItStands: string, right: string][] = [
  /**
   * Its rule for signs that take no room: one accent in a sign of several letters makes all of it such a sign,
   * and most words of Hindi come apart; and the hyphen that some fonts call a soft one is dropped: 24-41 would
   * be 24 41.
   */
  [
    String.raw`"^(\\s)|(\\p{Mn})|(\\p{Cf})$"`,
    String.raw`"^(?:(\\s)|(\\p{Mn})|(?!\\u00ad)(\\p{Cf}))$"`,
  ],
  /** It turns right-to-left text round letter by letter, also where one sign stands for two: لا would be ال. */
  [
    'const glyphUnicode = glyph.unicode;',
    String.raw`const glyphUnicode = /^[\p{Script=Arabic}\p{Script=Hebrew}]{2,}$/u.test(glyph.unicode) ? Array.from(glyph.unicode).reverse().join("") : isOwnHyphen ? "\u00ad" : glyph.unicode;`,
  ],
  /**
   * It doesn't tell where a piece of text begins. Office programs and browsers draw the hyphen that parts a word
   * as a piece of its own, and a typed one with its word: the first becomes a soft hyphen. But no
   * program parts Vietnamese.
   */
  [
    'case OPS.beginText:\n            textState.textMatrix = IDENTITY_MATRIX.slice();',
    'case OPS.beginText:\n            textContentItem.isFirst = true;\n            textState.textMatrix = IDENTITY_MATRIX.slice();',
  ],
  [
    'originalCharCode\n        } = glyph;',
    String.raw`originalCharCode
        } = glyph;
        const isOwnHyphen = textContentItem.isFirst && /^[-‐]$/.test(glyph.unicode) && /[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}]$/u.test(textContentItem.letter) && !/[ạ-ỹ]/.test(textContentItem.letter);
        textContentItem.isFirst = false;
        if (!category.isWhitespace) textContentItem.letter = glyph.unicode;`,
  ],
  /** Whoever asks for a page's letters as they are gets each word on its own, too, with its place. */
  ['SPACE_IN_FLOW_MAX_FACTOR = 0.6', 'SPACE_IN_FLOW_MAX_FACTOR = disableNormalization ? 0 : 0.6'],
]

/** Loads the half of the library that reads files, put right; it then looks for no other. */
export async function loadMendedLibrary(path: string): Promise<void> {
  if ('pdfjsWorker' in globalThis) return
  let code = await readFile(path, 'utf8')
  for (const [asItStands, right] of MENDED) code = code.replace(asItStands, () => right)
  code = code
    // Both mean the file beside it.
    .replaceAll('import.meta.url', JSON.stringify(pathToFileURL(path).href))
    .replace(/^\/\/# sourceMappingURL=.*/m, '')
  await import(`data:text/javascript;base64,${Buffer.from(code).toString('base64')}`)
}
