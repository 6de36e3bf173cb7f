import type { PdfItem } from './pdf-item'

/** Of Chinese and Japanese, which may be written from top to bottom, with the first line on the right. */
const LETTERS =
  /^[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}ー\u3001-\u303f\uff01-\uff60]+$/u
/** Other letters lie on their side there. */
const ON_SIDE = /^[!-~\s]+$/
/** Fewer may be labels beside a drawing. */
const ENOUGH = 20

/** Of the text's size: a letter's room above the base of its line. */
const ABOVE_BASE = 0.88
const SAME_LINE = 0.5
const BLANK = 0.5

/** Whether the font itself writes downwards: then a whole line has the width of a letter. */
const isColumn = ({ text, width, size }: PdfItem): boolean =>
  text.length > 2 && width < 1.1 * size && LETTERS.test(text)

const topOf = (item: PdfItem): number =>
  ON_SIDE.test(item.text) || isColumn(item) ? item.y : item.y + ABOVE_BASE * item.size

const lengthOf = (item: PdfItem): number =>
  ON_SIDE.test(item.text) ? item.width : item.size * item.text.length

const isBelow = (item: PdfItem, above: PdfItem): boolean =>
  Math.abs(item.x - above.x) < SAME_LINE * above.size && item.y < above.y

/** Of the text's size: a letter with its accent, or a mark that is drawn with the letter before it, is no wider. */
const ONE_LETTER = 1.5

/** Whether most of a page's letters stand below each other. So do the names in a table, each with its row between. */
export function isWrittenDown(items: readonly PdfItem[]): boolean {
  const drawn = items.filter(({ text }) => text.trim())
  let [letters, below] = [0, 0]
  for (const [at, item] of drawn.entries()) {
    const { length } = item.text
    if (!LETTERS.test(item.text)) continue
    letters += length
    const above = drawn[at - 1]
    const isOne = length < 3 && item.width < ONE_LETTER * item.size
    if (isColumn(item) || (isOne && above && isBelow(item, above))) below += length
  }
  return letters >= ENOUGH && below > letters / 2
}

/** Such a page's lines as if they were written from left to right, below each other. `top` is the page's edge. */
export function asWrittenAcross(items: readonly PdfItem[], top: number): PdfItem[] {
  const lines: PdfItem[] = []
  let above: PdfItem | undefined
  for (const item of items) {
    if (!item.text.trim()) continue
    const [x, width] = [top - topOf(item), lengthOf(item)]
    const line = lines.at(-1)
    if (line && above && isBelow(item, above)) {
      line.text += (x - line.x - line.width > BLANK * item.size ? ' ' : '') + item.text.trim()
      line.width = x + width - line.x
    } else lines.push({ ...item, text: item.text.trim(), x, y: item.x, width, endsLine: true })
    above = item
  }
  return lines
}
