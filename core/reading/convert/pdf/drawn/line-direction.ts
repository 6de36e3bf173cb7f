import { FROM_RIGHT, isBlank, type Sign } from './drawn-signs'
import type { PdfItem } from './pdf-item'

interface Extent {
  x: number
  end: number
  y: number
  size: number
  /** How many letters are read from the right, and how many from the left. */
  fromRight: number
  fromLeft: number
}

/** Of the text's size: lines that stand further apart are other paragraphs. */
const ONE_PARAGRAPH = 1.9
/** Of the page's width: a line that isn't as long is its paragraph's last. */
const FULL = 0.8
/** Of the text's size: what the last line leaves free, and not only the label of a list. */
const FREE = 4
/** For each letter that is read from the right. */
const MOSTLY = 3

/** Whether most letters are read from the right. */
export function isFromRight(signs: readonly Sign[]): boolean {
  const letters = signs.filter(({ text }) => /\p{L}/u.test(text))
  return 2 * letters.filter(({ text }) => FROM_RIGHT.test(text)).length > letters.length
}

/**
 * Which lines are read from the right: those of a Hebrew paragraph on an English page, too. An English one on a Hebrew
 * page also begins at the left edge, and ends before the right one: a Hebrew line may hold as many English words.
 */
export function linesFromRight(lines: readonly Sign[][], isPageFromRight: boolean): boolean[] {
  const extents = lines.map(extentOf)
  const left = extents.reduce((least, { x }) => Math.min(least, x), Number.POSITIVE_INFINITY)
  const right = extents.reduce((most, { end }) => Math.max(most, end), Number.NEGATIVE_INFINITY)
  const isFull = ({ x, end }: Extent) => end - x > FULL * (right - left)
  const directions: boolean[] = []
  for (let first = 0; first < lines.length; first = directions.length) {
    let last = first
    while (isFull(extents[last]!) && isNextLine(extents[last]!, extents[last + 1])) last++
    const paragraph = extents.slice(first, last + 1)
    const fromRight = paragraph.reduce((sum, each) => sum + each.fromRight, 0)
    const fromLeft = paragraph.reduce((sum, each) => sum + each.fromLeft, 0)
    const { x, end, size } = extents[last]!
    const beginsLeft = x < left + size / 2 && end < right - FREE * size
    const isFromRight = isPageFromRight
      ? !beginsLeft || fromLeft <= MOSTLY * fromRight
      : fromRight > fromLeft
    directions.push(...paragraph.map(() => isFromRight))
  }
  return directions
}

function extentOf(line: readonly Sign[]): Extent {
  const extent = { x: Number.POSITIVE_INFINITY, end: 0, y: 0, size: 0, fromRight: 0, fromLeft: 0 }
  for (const sign of line) {
    if (isBlank(sign)) continue
    extent.x = Math.min(extent.x, sign.x)
    extent.end = Math.max(extent.end, sign.end)
    if (sign.size > extent.size) [extent.y, extent.size] = [sign.y, sign.size]
    if (FROM_RIGHT.test(sign.text)) extent.fromRight++
    else if (/\p{L}/u.test(sign.text)) extent.fromLeft++
  }
  return extent
}

const isNextLine = (above: Extent, line: Extent | undefined): boolean =>
  line !== undefined &&
  Math.abs(above.size - line.size) < line.size / 10 &&
  above.y > line.y &&
  above.y - line.y < ONE_PARAGRAPH * line.size

/**
 * A page that is read from the right, as in a mirror: its lines then begin on the left like all others, as do its
 * columns, its lists and the cells of its tables.
 */
export function asFromLeft(
  items: PdfItem[],
  [left = 0, , right = 0]: readonly number[],
): PdfItem[] {
  const fromRight = items.filter(({ isFromRight }) => isFromRight).length
  if (2 * fromRight <= items.length) return items
  return items.map((item) => ({ ...item, x: left + right - item.x - item.width }))
}
