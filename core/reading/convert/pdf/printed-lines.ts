import { isMarkBefore } from './apart-marks'
import type { PdfItem } from './drawn/pdf-item'
import { signsOfTex, TEX_SIGN, withCarons } from './drawn/tex-signs'
import { withThaiOrder } from './drawn/thai-forms'
import { BETWEEN_CELLS, cellsOnLine } from './line-cells'
import { gapBetween, WIDE_STOP, withRaised } from './raised-marks'
import { lineText } from './reading-order'
import { isInOther, type ToldPart } from './told/told-parts'
import { isAsian } from './words/asian-words'
import { withoutStretching } from './words/stretched-lines'

export interface PrintedLine {
  text: string
  x: number
  /** Where it ends on the right. */
  end: number
  /** Where its last words begin, if they stand apart from the others: in a cell of their own. */
  cell?: number | undefined
  /** The first cell of a row, if others follow it, and where the next one begins. */
  firstCell?: { text: string; end: number; next: number } | undefined
  /** Where lines begin and end in its column: `withEdges` knows. */
  left?: number
  edge?: number
  /** Whether all full lines of its column end at that edge. */
  isJustified?: boolean
  /** Counts the columns, and the cells that stand beside others: no line goes on in another cell. */
  column?: number
  isInCell?: boolean
  y: number
  size: number
  /** Whether all its letters are. */
  isBold?: boolean
  page: number
  /** The parts of the page that it begins and ends in, and whether it thus begins one. */
  parts?: readonly [string | undefined, string | undefined]
  beginsPart?: boolean
  /** The paragraph, heading or cell that it stands in, if the file tells: no line goes on in another one. */
  told?: ToldPart | null | undefined
  /** The line of another page or column with whose paragraph it goes on. */
  follows?: PrintedLine
  /** A table's row that ends in a figure. */
  isRow?: boolean
  /** Whether a blank was drawn there, if that is known: where a program does so, other lines end within a word. */
  endsInBlank?: boolean | undefined
}

/** Of all signs: as many as a reader can do without. */
const MOST_UNREADABLE = 0.3

/** Where the bracket is narrower than its place, in a font beside that of the words. */
const OPENED = /([([]) (?=\p{L})(?!\p{Script=Latin})/gu

/** A soft hyphen that is drawn within a line, or alone, is none. */
const DRAWN_HYPHEN = /^\u00ad|\u00ad(?!$)/g
/** Beside the edge of a justified text, a program may draw its hyphen a little apart. */
const APART_HYPHEN = / (?=\u00ad$)/

/** Accents of Hindi may stand far from their letter. */
const APART = / (?=\p{M})/gu

/** TeX draws the stroke of ≠ before the sign. */
const STRUCK = /\s*\u0338\s*(\p{Sm})/gu

/** The mark of a footnote stands lower than what is lowered in a line, as the 2 of CO₂. */
const isMarkBelow = (item: PdfItem, above: PdfItem): boolean =>
  /^\d+$/.test(item.text) && item.size < 0.9 * above.size && above.y - item.y > 0.6 * above.size

export const ROW_END = /[\d%○]$/
/** Of the text's size: lines stand no closer, and no sign as far below its line. */
const SET_SOLID = 0.85

/** Cells of one row may stand a little higher or lower than each other. */
const isNextCell = (item: PdfItem, before: PdfItem): boolean =>
  item.x - before.x - before.width > BETWEEN_CELLS * before.size &&
  Math.abs(item.y - before.y) > 0.3 * item.size &&
  Math.abs(item.size - before.size) < 0.1 * item.size

/** Such a line has nothing to mend, and most English ones are. */
const ASCII = /^[ -~]*$/

const mended = (line: string, texSigns: ReadonlyMap<string, string>): string =>
  withThaiOrder(withoutStretching(line))
    .replace(OPENED, '$1')
    .replace(DRAWN_HYPHEN, '-')
    .replace(APART_HYPHEN, '')
    .replace(APART, '')
    .replace(TEX_SIGN, (sign) => texSigns.get(sign) ?? sign)
    .replace(STRUCK, (_, sign) => ` ${sign}\u0338`.normalize('NFC'))

/** A page's lines from top to bottom, without blank ones. */
export function pageLines(items: readonly PdfItem[], page: number): PrintedLine[] {
  const lines: PrintedLine[] = []
  let line: PdfItem[] = []
  // In other languages, the parts of a cell may stand on several lines.
  const hasAsian = items.some(({ text }) => isAsian(text))
  const texSigns = signsOfTex(items)
  const asMeant = withCarons(items)
  const textOf = (signs: readonly PdfItem[]) => {
    const written = lineText(withRaised(signs)).replace(/\s+/g, ' ').trim()
    return ASCII.test(written) ? written : asMeant(mended(written, texSigns))
  }
  const firstOf = (signs: readonly PdfItem[], drawn: readonly PdfItem[], next: number) => {
    const last = signs[next - 1]!
    // With the blanks between its words.
    const text = textOf(drawn.slice(0, drawn.indexOf(signs[next]!)))
    return { text, end: last.x + last.width, next: signs[next]!.x }
  }
  const end = () => {
    const text = textOf(line)
    const signs = line.filter((item) => item.text.trim())
    const last = line.at(-1)
    const drawn = line
    line = []
    if (!text) return
    const x = signs.reduce((least, item) => Math.min(least, item.x), Number.POSITIVE_INFINITY)
    const size = signs.reduce((most, item) => Math.max(most, item.size), 0)
    // A footnote begins with its mark, which stands higher.
    const y = signs.find((item) => item.size === size)!.y
    const right = signs.reduce((most, item) => Math.max(most, item.x + item.width), x)
    // Signs of a second font are drawn behind the others.
    // The room before the next cell is an item of its own.
    const isEnd = last?.endsLine || (last?.told?.cell && !last.text.trim())
    const isLast = isEnd && signs.at(-1)!.x + signs.at(-1)!.width > right - size / 2
    const isKnown = isLast && (last.endsInBlank || !endsInOtherFont(signs))
    const endsInBlank = isKnown ? last.endsInBlank : undefined
    const cells = cellsOnLine(signs)
    const cell = signs[cells.at(-1) ?? -1]?.x
    const isRow = ROW_END.test(text) && cell !== undefined
    const parts = [signs[0]!.part, signs.at(-1)!.part] as const
    const firstCell = cell === undefined ? undefined : firstOf(signs, drawn, cells[0]!)
    const told = signs.find((sign) => sign.told)?.told
    const isBold = signs.every((sign) => sign.isBold)
    lines.push({
      ...{ text, x, cell, firstCell, end: right, y, size, page, isRow, endsInBlank, parts, told },
      isBold,
    })
  }
  for (const item of items) {
    const before = line.at(-1)
    // The library doesn't always see that a line has ended.
    const above = line.findLast(({ text }) => text.trim())
    const isNext =
      item.text.trim() &&
      above &&
      (above.y - item.y > SET_SOLID * Math.max(above.size, item.size) ||
        isInOther(item, above) ||
        isMarkBelow(item, above) ||
        isMarkBefore(item, line) ||
        (hasAsian && isNextCell(item, above)))
    if (isNext) end()
    line.push(item)
    if (!item.endsLine) continue
    const between = goesOn(item, before)
    if (between === null) end()
    else line.push({ ...item, text: between })
  }
  end()
  return lines
}

/** Letters that a font lacks are drawn behind the others, and the line's last blank with those: the ố of "Số". */
function endsInOtherFont(signs: readonly PdfItem[]): boolean {
  const [before, last] = signs.slice(-2)
  const isInWord = last && /\p{Script=Latin}$/u.test(before!.text) && /^[À-ỹ]/.test(last.text)
  return Boolean(isInWord) && Math.abs(gapBetween(last!, before!)) < last!.size / 9
}

const isRaisedAbove = (y: number, line: PdfItem): boolean =>
  y > line.y && y - line.y < 0.6 * line.size

/** The raised mark of a footnote. */
const isMarkAbove = ({ text, y, size }: PdfItem, line: PdfItem): boolean =>
  /^\d+$/.test(text) && size < 0.9 * line.size && isRaisedAbove(y, line)

/** Where the type changes within a line, an end may be told that is none: what stands between, or null at an end. */
function goesOn(end: PdfItem, before: PdfItem | undefined): '' | ' ' | null {
  if (!before || end.text !== '') return null
  const gap = end.x - (before.x + before.width)
  // An end tells the place of what follows it: a mark that is raised far touches the word.
  if (Math.abs(gap) < 1 && isRaisedAbove(end.y, before)) return ''
  if (end.y !== before.y && !isMarkAbove(before, end)) return null
  if (Math.abs(gap) < 1 || (gap > 0 && WIDE_STOP.test(before.text))) return ''
  // Justified lines of a paragraph may be stretched far.
  const isOne = end.told && end.told.id === before.told?.id
  return gap > 0 && gap < (isOne ? BETWEEN_CELLS : 1 / 2) * end.size ? ' ' : null
}

/** Letters without a name come as control signs, or as places that only their font knows. */
const NAMELESS = /[\p{Cc}\ue000-\uf8ff\ufffd]/gu

/** Of the letters: no language has as few vowels, from a third in Russian names to half in Finnish. */
const FEWEST_VOWELS = 0.25
/** Fewer letters may be codes or short names. */
const ENOUGH_LETTERS = 300

/** Whether letters stand for others, as "DQG" for "and": some printers' fonts number them from another start. */
function areOthers(lines: readonly PrintedLine[]): boolean {
  let [signs, letters, vowels] = [0, 0, 0]
  for (const { text } of lines) {
    signs += text.length
    // Most vowels of Vietnamese have an accent.
    const plain = ASCII.test(text) ? text : text.normalize('NFD')
    letters += plain.match(/[a-z]/gi)?.length ?? 0
    vowels += plain.match(/[aeiouy]/gi)?.length ?? 0
  }
  return letters >= ENOUGH_LETTERS && letters > signs / 2 && vowels < FEWEST_VOWELS * letters
}

/**
 * Where even the blanks between the words are control signs, all letters are others than those drawn:
 * the font has numbered them in its own order.
 */
export function isReadable(lines: readonly PrintedLine[]): boolean {
  let [signs, unreadable] = [0, 0]
  for (const { text } of lines) {
    const nameless = text.match(NAMELESS)?.length ?? 0
    signs += text.length
    unreadable += nameless > text.length / 10 ? text.length : nameless
  }
  return unreadable <= MOST_UNREADABLE * signs && !areOthers(lines)
}
