import type { TextItem } from 'pdfjs-dist/types/src/display/api'
import type { Span } from '../ruled/cell-texts'
import { drawnSize } from './drawn-signs'

/** What a printed sheet has in a cell, or on one line of it. */
export interface SheetText {
  text: string
  x: number
  end: number
  y: number
  size: number
}

/** Of the text's size: pieces that stand closer are one, as where a word has letters of two fonts. */
const TOUCHING = 0.05
/** Not all blanks are drawn in a text of several pieces. */
const BLANK = 0.35
const SAME_LINE = 0.5

/** Whether two heights are those of one line, where other letters may have a font that stands a little higher. */
export const isLevel = (one: number, other: number, { size }: SheetText): boolean =>
  Math.abs(one - other) < SAME_LINE * size

/** A page's texts in the order in which they were drawn. */
export function sheetTexts(drawn: readonly object[]): SheetText[] {
  const texts: SheetText[] = []
  let isOpen = false
  for (const item of drawn) {
    if (!('str' in item)) continue
    const { str, transform, width, height, hasEOL } = item as TextItem
    const [x = 0, y = 0] = transform.slice(4)
    const size = drawnSize(transform) || height
    const text: SheetText = { text: str, x, end: x + width, y, size }
    const open = texts.at(-1)
    // Between two cells no blank was drawn, as the mended library tells it, or a wide one.
    const isGap = str === '\f' || (!str.trim() && width > BLANK * (open?.size ?? 0))
    if (isOpen && open && str && !isGap && isNext(open, text))
      texts[texts.length - 1] = joined(open, text)
    else if (str.trim()) texts.push(text)
    isOpen = !hasEOL && !isGap
  }
  return texts
}

/** How far a text stands from the one before it: the next piece of one that is read from the right is on the left. */
const gapBetween = (open: SheetText, text: SheetText): number =>
  Math.max(text.x - open.end, open.x - text.end) / open.size

/** A text that is cut at the next cell may reach into it. */
const isNext = (open: SheetText, text: SheetText): boolean =>
  isLevel(open.y, text.y, open) && Math.abs(gapBetween(open, text)) < TOUCHING

/** The lines of cells that have several, or letters of several fonts: each is drawn in as many pieces. */
export function wholeLines(texts: readonly SheetText[]): SheetText[] {
  const lines: SheetText[] = []
  for (const text of texts) {
    const line = lines.at(-1)
    if (line && isLevel(line.y, text.y, line) && gapBetween(line, text) < BLANK)
      lines[lines.length - 1] = joined(line, text)
    else lines.push(text)
  }
  return lines
}

const joined = (one: SheetText, other: SheetText): SheetText => ({
  ...one,
  text: one.text + other.text,
  x: Math.min(one.x, other.x),
  end: Math.max(one.end, other.end),
})

/** How much of the narrower one is below the other. */
export const shareBelow = ([start, end]: Span, [from, to]: Span): number =>
  (Math.min(end, to) - Math.max(start, from)) / Math.min(end - start, to - from)

/** A text that is cut may reach a little into the next column. */
export const areBelow = (one: Span, other: Span): boolean => shareBelow(one, other) > 0.5
