import type { PdfItem } from './pdf-item'

interface Drawn {
  text: string
  x: number
  y: number
  size: number
  told?: unknown
}

const MARK = /^[-−+]?[\d٠-٩۰-۹]{1,3}$/
/** Of the text's size: so far from its word, and above it. */
const TOUCHING = 0.2
/** Or from the next one, where it begins a line; the file has to tell, or it would look like a footnote's beginning. */
const ONE_BLANK = 0.35
const [LEAST_ABOVE, MOST_ABOVE] = [0.2, 0.6]

/**
 * Most web pages raise the marks of footnotes and exponents by moving them, and what was moved is drawn behind all other
 * text of the page: "10" in one line and a "6" far below are 10⁶. Such marks go to the line that they stand in.
 */
export function withMarksInLines<T extends Drawn>(
  lines: T[][],
  endOf: (drawn: T) => number,
): T[][] {
  const touches = (word: T, first: T, last: T): boolean => {
    const above = (first.y - word.y) / word.size
    return (
      first.size < 0.9 * word.size &&
      above > LEAST_ABOVE &&
      above < MOST_ABOVE &&
      word.text.trim() !== '' &&
      (Math.abs(first.x - endOf(word)) < TOUCHING * word.size ||
        Math.abs(word.x - endOf(last)) < (first.told ? ONE_BLANK : TOUCHING) * word.size)
    )
  }
  const whole = [...lines]
  for (const [at, line] of lines.entries()) {
    const marks = line.filter(({ text }) => text.trim())
    const [first, last] = [marks[0], marks.at(-1)]
    if (!first || !last || !MARK.test(marks.map(({ text }) => text).join(''))) continue
    const isTouched = (word: T) => touches(word, first, last)
    const around = lines.findIndex((each, place) => place < at && each.some(isTouched))
    if (around < 0) continue
    const words = whole[around]!
    const place = words.findIndex(isTouched)
    const isBehind = words[place]!.x < first.x
    whole[around] = words.toSpliced(place + (isBehind ? 1 : 0), 0, ...marks)
    whole[at] = []
  }
  return whole.filter(({ length }) => length > 0)
}

export function withLateMarks(items: PdfItem[]): PdfItem[] {
  const lines: PdfItem[][] = [[]]
  for (const item of items) {
    lines.at(-1)!.push(item)
    if (item.endsLine) lines.push([])
  }
  return withMarksInLines(lines, ({ x, width }) => x + width).flatMap((line) => {
    const isEnded = line.some(({ endsLine }) => endsLine)
    return line.map((item) => ({ ...item, endsLine: isEnded && item === line.at(-1) }))
  })
}
