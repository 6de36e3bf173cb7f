import { usualWidth, WIDE_LETTER } from './letter-widths'
import { BODY_W } from './slide-geometry'

/** How much room text takes, in inches. Nothing is measured: every output must agree on it. */

const WIDE = new RegExp(WIDE_LETTER, 'gu')

/** In characters of mean width. */
export const textLength = (text: string): number => text.length + (text.match(WIDE)?.length ?? 0)

export const textWidth = (characters: number, pt: number): number => (characters * pt * 0.53) / 72

export const lineHeight = (pt: number): number => (pt * 1.32) / 72

/** How many lines a text wraps to, for deciding what a slide can hold. */
export const wrappedLines = (text: string, pt: number, width: number): number =>
  text
    .split('\n')
    .reduce(
      (lines, line) => lines + Math.max(1, Math.ceil(textWidth(textLength(line), pt) / width)),
      0,
    )

/** Of bold letters to others. */
export const BOLD = 1.07
/** Room to spare, as fonts differ. */
const SPARE = 1.03
/** More of it in a table, whose rows grow with their text and cover what follows. */
const CELL_SPARE = 1.1

/** The same letter by letter, for a box that should be as high as its text. */
export const drawnLines = (text: string, pt: number, width: number): number => {
  const room = (width * 72) / (pt * SPARE)
  return text.split('\n').reduce((lines, line) => lines + wrapped(line, room), 0)
}

/** Fonts' widths differ by this much from what is usual. */
const [NARROW_FONT, WIDE_FONT] = [0.88, 1.12]

/** The most of a width in which a text takes as many lines in a narrow font as in a wide one. */
export function steadyWidth(text: string, pt: number, width: number): number {
  const steps = Array.from({ length: 20 }, (_, step) => width * (1 - step / 50))
  const most = drawnLines(text, pt * WIDE_FONT, width)
  const isSteady = (room: number) => {
    const lines = drawnLines(text, pt * NARROW_FONT, room)
    return lines <= most && lines === drawnLines(text, pt * WIDE_FONT, room)
  }
  return steps.find(isSteady) ?? width
}

export const linesInCell = (text: string, pt: number, width: number): number =>
  drawnLines(text, pt * CELL_SPARE, Math.max(0.3, width))

const BLANK = usualWidth(' ')

/** Words go to the next line as a whole; one longer than a line, or of a script without blanks, goes on there. */
function wrapped(line: string, room: number): number {
  let lines = 1
  let used = 0
  const add = (text: string, gap: number) => {
    const width = usualWidth(text)
    if (used > 0 && used + gap + width <= room) used += gap + width
    else {
      if (used > 0) lines++
      const over = Math.max(0, Math.ceil(width / room) - 1)
      lines += over
      used = width - over * room
    }
  }
  for (const word of line.split(/[^\S\u00a0]+/)) {
    // An address that is too long breaks behind its signs, which takes more lines.
    const pieces = usualWidth(word) > room ? word.split(/(?<=[-/])/) : [word]
    for (const [at, piece] of pieces.entries()) add(piece, at === 0 ? BLANK : 0)
  }
  return lines
}

/** A table row's; `shares` are its columns' shares of the width. */
export function rowHeight(
  row: readonly string[],
  pt: number,
  shares: readonly number[],
  width: number,
): number {
  const lines = row.map((cell, column) =>
    linesInCell(cell, pt, width * (shares[column] ?? 0) - 0.16),
  )
  return Math.max(1, ...lines) * lineHeight(pt) + 0.08
}

export const headHeight = (head: string): number =>
  drawnLines(head.replace(/[*_`]/g, ''), 31 * BOLD, 0.84 * BODY_W) * lineHeight(31) * 0.95
