import type { PdfItem } from './pdf-item'

/** As they stand on their own, each with the one that joins a letter. */
const ACCENTS = new Map(
  Object.entries({
    '`': '\u0300',
    '´': '\u0301',
    ˆ: '\u0302',
    '˜': '\u0303',
    '¯': '\u0304',
    '˘': '\u0306',
    '˙': '\u0307',
    '¨': '\u0308',
    '˚': '\u030a',
    '˝': '\u030b',
    ˇ: '\u030c',
    ',': '\u0326',
    '¸': '\u0327',
    '˛': '\u0328',
  }),
)
const ENDS_IN_ACCENT = /[`´ˆ˜¯˘˙¨˚˝ˇ¸˛]$/
const BEGINS_BELOW = /^[,¸]/

/** Of the text's size: a sign that steps back so far is drawn over another. */
const OVER = 0.1

const stepsOver = (item: PdfItem, before: PdfItem): boolean =>
  before.x + before.width - item.x > OVER * before.size &&
  item.x > before.x - before.size &&
  Math.abs(item.y - before.y) < before.size / 2

const touches = (item: PdfItem, word: PdfItem): boolean =>
  Math.abs(item.x - word.x - word.width) < OVER * item.size && item.y === word.y

const isBelow = (item: PdfItem, before: PdfItem): boolean =>
  BEGINS_BELOW.test(item.text) &&
  /\p{L}$/u.test(before.text) &&
  stepsOver(item, before) &&
  (item.text[0] !== ',' || item.y < before.y - OVER * before.size)

/** In a word, what a wide letter leaves free before its accent looks like a blank. */
const APART_ACCENT = /\p{L} [`´ˆ˜¯˘˙¨˚˝ˇ¸˛]$/u

/** Whether a blank seems to stand behind accents below letters, or before others: each word's place tells. */
export const hasSignsApart = (items: readonly PdfItem[]): boolean =>
  items.some((item, at) => {
    const before = items[at - 1]
    return (
      before !== undefined &&
      (isBelow(item, before) || (APART_ACCENT.test(before.text) && stepsOver(item, before)))
    )
  })

const composed = (letter: string, accent: string): string =>
  // An i under an accent has no dot.
  (letter.replace('ı', 'i') + ACCENTS.get(accent)!).normalize('NFC')

/** Of the text's size: a quote stands so much lower. */
const LOW = 0.3

/** "„" is a lowered "”" there. */
function withLowQuotes(items: PdfItem[]): PdfItem[] {
  if (!items.some(({ text }) => text === '”')) return items
  return items.map((item, at) => {
    const next = items[at + 1]
    const isLow =
      item.text === '”' &&
      next !== undefined &&
      // The mark of a footnote is smaller.
      next.size > 0.9 * item.size &&
      next.y - item.y > LOW * next.size &&
      next.y - item.y < next.size &&
      Math.abs(next.x - item.x - item.width) < OVER * next.size
    return isLow ? { ...item, text: '„', y: next.y } : item
  })
}

/** With the fonts that it takes unless told otherwise, TeX draws "ü" as ¨ and a u below it, and "ț" as t and a comma. */
export function withComposedLetters(drawn: PdfItem[]): PdfItem[] {
  const items = withLowQuotes(drawn)
  if (!items.some(({ text }) => ENDS_IN_ACCENT.test(text) || BEGINS_BELOW.test(text))) return items
  const whole: PdfItem[] = []
  for (const item of items) {
    const before = whole.at(-1)
    if (before && isBelow(item, before)) {
      const letters = before.text.replace(/.$/u, (letter) => composed(letter, item.text[0]!))
      const rest = item.text.slice(1)
      whole[whole.length - 1] = { ...before, text: letters, endsLine: !rest && item.endsLine }
      if (rest) whole.push({ ...item, text: rest })
    } else if (
      before &&
      ENDS_IN_ACCENT.test(before.text) &&
      /^\p{L}/u.test(item.text) &&
      stepsOver(item, before)
    ) {
      const text = before.text.slice(0, -1)
      const [word, blank] = whole.slice(-3, -1)
      if (!text && word && blank?.text === ' ' && touches(item, word)) whole.splice(-2, 1)
      whole[whole.length - 1] = { ...before, text, width: Math.max(0, item.x - before.x) }
      const accent = before.text.slice(-1)
      whole.push({ ...item, text: item.text.replace(/^./u, (letter) => composed(letter, accent)) })
    } else if (before && item.text === ' ' && isFalseBlank(item, before)) {
      if (item.endsLine) whole[whole.length - 1] = { ...before, endsLine: true }
    } else whole.push(item)
  }
  return whole
}

/** The room that an accent leaves below a wider letter. */
const isFalseBlank = (blank: PdfItem, before: PdfItem): boolean =>
  /[\u0326\u0327]$/.test(before.text.normalize('NFD')) &&
  blank.x + blank.width - before.x - before.width < OVER * before.size
