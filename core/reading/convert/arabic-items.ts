import type { PdfItem } from './pdf-extractor'

/** Of لا the first letter alone, which is no word. */
const PARTED = /(?<=^|[\s(])(إ?ل) (?=[اأإآ])/g
/** What makes a word wider in a justified line; LibreOffice calls that a U. */
const WIDENED = /(?<=\p{Script=Arabic})[Uـ]+|U+(?=\p{Script=Arabic})/gu
const MARKS = /\s*([\u064b-\u0652]+)$/

/** LibreOffice draws لا as two signs that overlap, which look as if a blank stood between them. */
export const withWholeLam = (line: string): string => line.replace(PARTED, '$1')

const BETWEEN = /(?<=\p{Script=Arabic})([^\s\p{M}\p{Script=Arabic}])\1*(?=\p{Script=Arabic})/gu
/** A page that has fewer figures there may mean them: "قبل11يوم". */
const ENOUGH = 4

/** Or any other sign. What stands twice between letters is that wherever it stands between them. */
export function withoutWidening(texts: readonly string[]): string[] {
  const counts = new Map<string, number>()
  for (const text of texts)
    for (const [run, sign = ''] of text.matchAll(BETWEEN))
      if (run !== sign) counts.set(sign, (counts.get(sign) ?? 0) + 1)
  const isWidening = (sign: string) => (counts.get(sign) ?? 0) >= (/\d/.test(sign) ? ENOUGH : 1)
  return counts.size === 0
    ? [...texts]
    : texts.map((text) => text.replace(BETWEEN, (run, sign) => (isWidening(sign) ? '' : run)))
}

/**
 * It moves the pen for an accent, which looks like a blank, too. One on the last letter is drawn first of all,
 * and stands behind what came before.
 */
export function withWholeArabic(items: readonly PdfItem[]): PdfItem[] {
  let marks = ''
  return items.map((item) => {
    if (item.isRightToLeft) {
      const text = item.text.replace(/ (?=\p{M})/gu, '').replace(WIDENED, '') + marks
      marks = ''
      return { ...item, text }
    }
    const [written = '', found = ''] = MARKS.exec(item.text) ?? []
    if (written === item.text) return item
    marks += found
    return { ...item, text: item.text.slice(0, item.text.length - written.length) }
  })
}
