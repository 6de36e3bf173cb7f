import { URDU } from '../blocks/line-spacing'
import { isComplex } from '../drawn/drawn-signs'
import type { PdfItem } from '../drawn/pdf-item'
import {
  ALIGNED,
  BLANK,
  isOnLine,
  leastGaps,
  NARROW,
  type PageGaps,
  PITCH,
  roomBefore,
  SURELY,
  WIDE,
  WIDER,
} from './page-gaps'
import { ROW_APART } from './text-rows'

/** A text of one or more lines below each other, which is a cell if this is a table. */
export interface WrittenCell {
  text: string
  left: number
  right: number
  /** The base of its first line, and of its last one. */
  first: number
  last: number
  /** Of its second line, if it has one. */
  second?: number
  size: number
  /** Whether no blank was drawn before it, though the page has them: surely a cell of its own. */
  isApart?: boolean | undefined
  /** What its words leave free between them, if it has one line. */
  gaps: readonly Span[]
}

export type Span = readonly [left: number, right: number]

/** No lines stand closer than that. */
const SET_SOLID = 0.9
/** In scripts whose fonts are higher; Urdu's are the highest. */
const HIGH_PITCH = 2.2
const HIGHEST_PITCH = 3
const THAI = /\p{Script=Thai}/u

const pitchOf = (text: string): number => {
  if (URDU.test(text)) return HIGHEST_PITCH
  return isComplex(text) || THAI.test(text) ? HIGH_PITCH : PITCH
}

/** Of the text's size: how far the lines of a page's paragraphs stand from each other. */
const leastPitch = (items: readonly PdfItem[]): number =>
  items.reduce((least, { y, size }, at) => {
    const before = items[at - 1]
    const pitch = before?.size === size ? (before.y - y) / size : 0
    return pitch > SET_SOLID && pitch < least ? pitch : least
  }, Number.POSITIVE_INFINITY)

const isFigure = (text: string): boolean => /^\P{L}*\p{N}\P{L}*$/u.test(text)

/**
 * A page's texts as they were drawn, each whole: the wide blanks of a justified line don't stand below each other.
 * `setAs` is how far the lines of paragraphs stand from each other, since those of cells may do so, too.
 */
export function cellTexts(
  items: readonly PdfItem[],
  gaps: PageGaps,
  ofOtherPages: readonly PageGaps[],
  setAs: number,
): WrittenCell[] {
  const least = leastGaps(items)
  const pitch = leastPitch(items)
  const beginsCell = (at: number): boolean => {
    const item = items[at]!
    const width = roomBefore(item, items[at - 1])
    const isWider = width > WIDER * least[at]!
    if (width > SURELY * item.size) return true
    if (item.isApart && width > BLANK * item.size) return true
    if (width <= NARROW * item.size) return false
    // A blank may end the words of a cell, and is wider than the others then, if there are any.
    const [next, before] = [items[at + 1], items[at - 1]!]
    const hasOthers = isOnLine(before, items[at - 2]) || (next && isOnLine(next, item))
    if (item.isApart === false && hasOthers && !isWider) return false
    return (
      (width > WIDE * item.size && /^\p{N}/u.test(item.text)) ||
      gaps.hasBeside(item, width, isWider, false) ||
      ofOtherPages.some((page) => page.hasBeside(item, width, isWider, true))
    )
  }
  /** Where the next cell of a line begins. */
  const nextCell = (at: number): number => {
    let next = at + 1
    while (next < items.length && isOnLine(items[next]!, items[next - 1]) && !beginsCell(next))
      next++
    const item = items[next]
    return item && isOnLine(item, items[next - 1]) ? item.x : Number.POSITIVE_INFINITY
  }
  const endOfText = (at: number): number => {
    const next = nextCell(at)
    let end = at
    while (items[end + 1] && isOnLine(items[end + 1]!, items[end]) && items[end + 1]!.x < next)
      end++
    return items[end]!.x + items[end]!.width
  }
  /** How far away the next line of the same cell stands. */
  const gapBelow = (at: number): number => {
    let next = at + 1
    while (items[next] && isOnLine(items[next]!, items[next - 1])) next++
    const [{ x, y }, below] = [items[at]!, items[next]]
    const isSame = below && Math.abs(below.x - x) < ALIGNED && below.y < y
    return isSame ? y - below.y : Number.POSITIVE_INFINITY
  }
  /** Whether the next cell of the row was drawn behind a line, and on the right of what looked like several ones. */
  const isBeforeNext = ({ left, first }: WrittenCell, right: number, at: number): boolean => {
    let next = at + 1
    while (
      items[next] &&
      (isOnLine(items[next]!, items[next - 1]) || Math.abs(items[next]!.x - left) < ALIGNED)
    )
      next++
    const item = items[next]
    return (
      item !== undefined &&
      item.x > right &&
      item.y > items[at]!.y &&
      item.y < first + item.size / 4
    )
  }
  /** Some programs draw the lines of a row one after the other: below a name beside figures stands its rest. */
  const isRestOf = ([, ...others]: readonly WrittenCell[], at: number): boolean =>
    others.every(({ text }) => isFigure(text)) &&
    /^\s*\p{Ll}/u.test(items[at]!.text) &&
    nextCell(at) === Number.POSITIVE_INFINITY
  const cells: WrittenCell[] = []
  /** Where the texts of the present line begin, and the first one of its row: below that may stand the next row. */
  let [line, row] = [0, 0]
  /** Whether a line goes on with a cell of the one above it. */
  const goesOn = (above: number, at: number): boolean => {
    const { y, size } = items[at]!
    const [{ right, first, second, last }, next] = [cells[above]!, cells[above + 1]]
    if (isFigure(cells[above]!.text) && isFigure(items[at]!.text)) return false
    if (above !== row)
      return !next || endOfText(at) > next.left || next.left - right < SURELY * size
    if (next) return isBeforeNext(cells[above]!, cells.at(-1)!.right, at)
    const beside = nextCell(at)
    const usual = beside < Number.POSITIVE_INFINITY ? pitch * size : gapBelow(at)
    // Else the words above are the rest of a row that a page's end has cut.
    const isClose = last - y < (second === undefined ? usual : first - second) + ROW_APART * size
    return right < beside && isClose
  }
  for (const [at, item] of items.entries()) {
    const { text, x, y, width, size } = item
    const before = items[at - 1]
    const isSameLine = isOnLine(item, before)
    const above = isSameLine ? -1 : lineAbove(cells.slice(line), item, setAs) + line
    const isNextLine = above >= line && goesOn(above, at)
    if (isNextLine) cells.push(joined(cells.splice(above)))
    const isRest = !isNextLine && above === row && above >= line && isRestOf(cells.slice(above), at)
    const cell = isRest ? cells[above] : cells.at(-1)
    if (cell && (isNextLine || isRest || (isSameLine && !beginsCell(at)))) {
      cell.gaps = isNextLine || isRest ? [] : [...cell.gaps, [cell.right, x]]
      if (isNextLine || isRest) cell.second ??= y
      cell.left = Math.min(cell.left, x)
      cell.right = Math.max(cell.right, x + width)
      cell.last = y
      cell.text += ` ${text}`
      continue
    }
    if (!isSameLine) line = cells.length
    if (!before || y < before.y - size / 3) row = line
    const { isApart } = item
    cells.push({ left: x, right: x + width, first: y, last: y, size, text, isApart, gaps: [] })
  }
  return cells
}

/** Of the text's size: with two lines' space, in a high font. */
const WIDEST = 2.6

/** The cell that a text may go on with. */
function lineAbove(
  line: readonly WrittenCell[],
  { text, x, y, width, size }: PdfItem,
  setAs: number,
): number {
  const most = Math.max(pitchOf(text), setAs < WIDEST ? setAs + ROW_APART : 0)
  return line.findIndex(
    ({ left, right, last, ...above }) =>
      last - y > size / 2 &&
      last - y < most * size &&
      (Math.abs(left - x) < ALIGNED ||
        // A narrow column that is set on the right has "64" above its "%".
        (text.trim() === '%' && isFigure(above.text) && Math.abs(right - x - width) < ALIGNED)) &&
      Math.abs(above.size - size) < size / 10,
  )
}

/** What wide blanks had parted. */
const joined = (parts: readonly WrittenCell[]): WrittenCell => ({
  ...parts[0]!,
  right: Math.max(...parts.map(({ right }) => right)),
  gaps: [],
  text: parts.map(({ text }) => text).join(' '),
})
