import { isInOther } from '../told/told-parts'
import { ARABIC, isBlank, isMark, type Sign, type SignOrMark, signsOf } from './drawn-signs'
import { withLateSigns } from './late-signs'
import { mayLead } from './leading-vowels'
import { isFromRight, linesFromRight } from './line-direction'
import { cellItems } from './line-item'
import type { PdfItem } from './pdf-item'
import { NOTE_FIGURE } from './raised-signs'
import { isDrawnFromLeft, type SeenLine, seenLine } from './seen-lines'
import { withShiftedTexts } from './shifted-texts'
import { withoutWidening } from './widened-words'

/** The cell of a table in which a place lies, if any does. */
export type CellAt = (x: number, y: number) => object | null

/** Of a page's signs: a program that draws blanks at all has more of them. */
const MOST_BLANKS = 0.03

/**
 * A page's lines, whose items read as they were typed; null where the library told of no signs. What stands
 * another way than most of the page, as a title beside a table, comes last.
 */
export function linesOfSigns(
  drawn: readonly SignOrMark[],
  view: readonly number[],
  asTyped: (text: string) => string,
  cellAt: CellAt = () => null,
): PdfItem[] | null {
  const all = signsOf(drawn)
  if (!all) return null
  const signs = withShiftedTexts(all).filter((sign) => sign.turn !== 0 || isWithin(sign, view))
  const ways = new Map<number, Sign[]>()
  const drawnOnce = new Map<string, number[]>()
  for (const sign of signs) {
    sign.text = asTyped(sign.text)
    if (isDrawnAgain(sign, drawnOnce)) continue
    const way = ways.get(sign.turn)
    if (way) way.push(sign)
    else ways.set(sign.turn, [sign])
  }
  return [...ways.values()]
    .toSorted((a, b) => b.length - a.length)
    .flatMap((way) => linesOfOneWay(way, cellAt))
}

/** XeTeX draws no blanks, but has one for what parts the letters of a Persian word: the next letter lies over it. */
const isBelow = ({ x, size }: Sign, next: Sign | undefined): boolean =>
  next !== undefined && !isBlank(next) && Math.abs(next.x - x) < size / 20

function linesOfOneWay(signs: readonly Sign[], cellAt: CellAt): PdfItem[] {
  const cellOf = ({ x, end, y, size }: Sign) => cellAt((x + end) / 2, y + size / 4)
  const blanks = signs.filter((sign, at) => isBlank(sign) && !isBelow(sign, signs[at + 1])).length
  const hasBlanks = blanks > MOST_BLANKS * signs.length
  const isPageFromRight = isFromRight(signs)
  const isFromLeft = isDrawnFromLeft(signs)
  const drawn = withLateSigns(
    partedInLines(signs, isFromLeft, cellAt),
    (sign, other) => isInOther(sign, other) || cellOf(sign) !== cellOf(other),
  )
  const parted = isPageFromRight && !hasBlanks ? withRowsOfTex(drawn, cellAt) : drawn
  const directions = linesFromRight(parted, isPageFromRight)
  const lines = parted.flatMap((line, at) => seenLine(line, isFromLeft, directions[at]!) ?? [])
  return withoutWidening(lines)
    .flatMap((line, at, all) =>
      cellItems(line, hasBlanks, isPageFromRight, goesOnBelow(all[at - 1], line)),
    )
    .map((item, at, all) => withPartedRange(withRestOfNumber(item, all[at - 1]), all[at + 1]))
}

/** In lines: no cell of a table beside figures has more. */
const MOST_IN_CELL = 8

/**
 * TeX draws a row from the left, where the last of its cells stands in Arabic: all lines of that one come before the
 * first of the others, which are one line with it.
 */
function withRowsOfTex(lines: readonly Sign[][], cellAt: CellAt): Sign[][] {
  const rows: Sign[][] = []
  const placeOf = (line: readonly Sign[]) => line.find((sign) => !isMark(sign)) ?? line[0]!
  const cellOf = ({ x, end, y, size }: Sign) => cellAt((x + end) / 2, y + size / 4)
  for (const line of lines) {
    const first = placeOf(line)
    const { x, y, size } = first
    let at = rows.length - 1
    const last = Math.max(0, rows.length - MOST_IN_CELL)
    while (at > last && placeOf(rows[at]!).y < y - SAME_LINE * size) at--
    const row = rows[at]
    const isOne =
      row &&
      Math.abs(placeOf(row).y - y) < SAME_LINE * size &&
      cellOf(placeOf(row)) === cellOf(first) &&
      row.every(({ end }) => end < x + size / 10)
    if (isOne) row.push(...line)
    else rows.push(line)
  }
  return rows
}

/** Where a number is wider than its cell, the ".7" of 57.7 stands in a line of its own, and looks like "7." there. */
function withRestOfNumber(item: PdfItem, above: PdfItem | undefined): PdfItem {
  const isOneCell = Boolean(item.told?.cell) && item.told!.id === above?.told?.id
  return isOneCell && item.isFromRight && /^[\d.,]*\d$/.test(above!.text)
    ? { ...item, text: item.text.replace(/^(\d+%?)([.,:])$/, '$2$1') }
    : item
}

/** From there on, a number is the end of a range more often than the label of a list's item. */
const HIGH = 20

/** "30-" and "68" in the next line look like -30, where no other line goes on with a number. */
function withPartedRange(item: PdfItem, below: PdfItem | undefined): PdfItem {
  const next = below?.text ?? ''
  // In a narrow cell, a phone's number may take three lines.
  const isOneCell = Boolean(item.told?.cell) && item.told!.id === below?.told?.id
  const parted = /(?<=[\s(-])-(\d{1,3})$|^-(0\d+)$/.exec(item.text)
  if (isOneCell && /^-\d/.test(item.text) && /^-?\d/.test(next))
    return { ...item, text: `${item.text.slice(1)}-` }
  if (!parted || !item.isFromRight || !item.endsLine || !/^\d/.test(next)) return item
  const start = parted[1] ?? parted[2]!
  const label = Number(/^(\d+)[.)]\s/.exec(next)?.[1])
  const isLabel = label > 0 && (label < HIGH || label <= Number(start))
  return isLabel && !/\([^)]*$/.test(item.text)
    ? item
    : { ...item, text: `${item.text.slice(0, parted.index)}${start}-` }
}

/** Of its size: no two letters stand so close to each other. */
const BOLD = 0.08

/** Where a font has no bold letters, wkhtmltopdf draws each line twice, one a little beside the other. */
function isDrawnAgain({ text, x, y, size }: Sign, drawn: Map<string, number[]>): boolean {
  if (!/[\p{Script=Hebrew}\p{Script=Arabic}]/u.test(text)) return false
  const places = [x, x - BOLD * size, x + BOLD * size]
  const keys = places.map((at) => `${text} ${Math.round(y)} ${Math.floor(at / size)}`)
  const isNear = (other: number) => Math.abs(other - x) < BOLD * size
  if (keys.some((key) => drawn.get(key)?.some(isNear))) return true
  drawn.set(keys[0]!, [...(drawn.get(keys[0]!) ?? []), x])
  return false
}

/** A line that a page's end has cut stands beyond its edge, too. */
const isWithin = (
  { x, end, y }: Sign,
  [left = 0, bottom = 0, right = 0, top = 0]: readonly number[],
) => end >= left && x <= right && y >= bottom && y <= top

/** Whether a line begins below one with Arabic letters: figures that go on there are drawn as behind those. */
function goesOnBelow(above: SeenLine | undefined, { signs, size, y }: SeenLine): boolean {
  const [end, endAbove] = [signs, above?.signs].map((all) =>
    all?.findLast((sign) => !isBlank(sign)),
  )
  if (!end || !endAbove) return false
  // The first line of a list's item begins with its label.
  const further = (endAbove.end - end.end) / size
  return (
    above !== undefined &&
    // A date may stand alone below the title.
    Math.abs(above.size - size) < size / 10 &&
    above.y - y < 2.5 * size &&
    further > -0.5 &&
    further < 3 &&
    above.signs.some(({ text }) => ARABIC.test(text))
  )
}

/** Of the text's size: what stands as far off is another line's … */
const SAME_LINE = 0.35
/** … but for accents, and what is raised beside a word. */
const NEAR_LINE = 0.9
const TOUCHING = 0.35

/** Some programs draw the sign behind a number over the edge of its cell. */
const isOfNumber = (sign: Sign, before: Sign | undefined): boolean =>
  before !== undefined &&
  /^[%٪]$/.test(sign.text) &&
  /^\p{N}$/u.test(before.text) &&
  sign.block === before.block &&
  Math.abs(sign.x - before.end) < sign.size / 10

function partedInLines(signs: readonly Sign[], isFromLeft: boolean, cellAt: CellAt): Sign[][] {
  const lines: Sign[][] = []
  /** Accents are drawn before their letter there, maybe the first of a line. */
  let marks: Sign[] = []
  let [y, size, x, end] = [0, 0, 0, 0]
  let cell: object | null = null
  /** The last one whose part the file tells. */
  let last: Sign | null = null
  // Such a file tells of its cells, too; the lines around them may go on behind a header, or the text beside a table.
  const isTold = signs.some(({ part }) => part !== undefined)
  const cellOf = ({ x, end, size }: Sign, y: number) =>
    isTold ? null : cellAt((x + end) / 2, y + size / 4)
  /** The blank at a line's end may stand beyond the cell, and others be drawn before their words. */
  const isDrawnFirst = (at: number, cell: object | null): boolean => {
    let next = at + 1
    while (next < signs.length && isBlank(signs[next]!)) next++
    return next < signs.length && cellOf(signs[next]!, signs[next]!.y) === cell
  }
  for (const [at, sign] of signs.entries()) {
    if (isMark(sign) && !mayLead(sign)) {
      if (isFromLeft || lines.length === 0) marks.push(sign)
      else lines.at(-1)!.push(sign)
      continue
    }
    const line = lines.at(-1)
    const above = (sign.y - y) / Math.max(size, sign.size)
    const isSmall = sign.size < 0.9 * size && NOTE_FIGURE.test(sign.text)
    const near = (isSmall ? 1 : TOUCHING) * Math.max(size, sign.size)
    const touches = sign.x < end + near && sign.end > x - near
    // The mark of a footnote; what stands beside it may be drawn from its other end.
    const isFirst =
      size < 0.9 * sign.size && line?.every((each) => isBlank(each) || NOTE_FIGURE.test(each.text))
    // Words of Urdu begin high above their end.
    const isNear = touches && above > 0 && above < (ARABIC.test(sign.text) ? 1.5 : 1) * NEAR_LINE
    const isSame =
      Math.abs(above) < SAME_LINE || isNear || (isFirst && above > -NEAR_LINE && above < 0)
    // Those words may reach into the table above.
    const foot = isSame && ARABIC.test(sign.text) ? y : sign.y
    const own: object | null = isOfNumber(sign, signs[at - 1]) ? cell : cellOf(sign, foot)
    const isOwnCell = own === cell || (isBlank(sign) && !isDrawnFirst(at, own))
    if (line && isSame && isOwnCell && !(last && isInOther(sign, last))) {
      line.push(...marks, sign)
      ;[x, end] = [Math.min(x, sign.x), Math.max(end, sign.end)]
      if (sign.size > 1.1 * size) [y, size] = [sign.y, sign.size]
    } else {
      lines.push([...marks, sign])
      ;[x, end, y, size, cell] = [sign.x, sign.end, sign.y, sign.size, own]
    }
    marks = []
    if (sign.told) last = sign
  }
  lines.at(-1)?.push(...marks)
  return lines
}
