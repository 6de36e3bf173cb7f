import { BODY_W } from './slide-geometry'

/** How much room text takes, in inches. Nothing is measured: every output must agree on it. */

/** Chinese, Japanese and Korean letters take the room of two. */
const WIDE =
  /[\u1100-\u115f\u2e80-\ua4cf\uac00-\ud7a3\uf900-\ufaff\ufe30-\ufe6f\uff00-\uff60\uffe0-\uffe6]|\p{Extended_Pictographic}/gu

/** In characters of mean width. */
export const textLength = (text: string): number => text.length + (text.match(WIDE)?.length ?? 0)

export const textWidth = (characters: number, pt: number): number => (characters * pt * 0.53) / 72

export const lineHeight = (pt: number): number => (pt * 1.32) / 72

/** How many lines a text wraps to. Where it needs one more after all, its box sets it smaller. */
export const linesFor = (text: string, pt: number, width: number): number =>
  text
    .split('\n')
    .reduce(
      (lines, line) => lines + Math.max(1, Math.ceil(textWidth(textLength(line), pt) / width)),
      0,
    )

/** Of a line's width that letters may take: fonts differ, and the brand's own may be missing. */
const FILLED = 0.9

/** The same in a table's cell, with room to spare: a row grows with its text and covers what follows. */
export function linesInCell(text: string, pt: number, width: number): number {
  const room = (Math.max(0.3, width) * FILLED) / textWidth(1, pt)
  return text.split('\n').reduce((lines, line) => lines + wrapped(line, room), 0)
}

/** Words go to the next line as a whole; one longer than a line, or of a script without blanks, goes on there. */
function wrapped(line: string, room: number): number {
  let lines = 1
  let used = 0
  for (const word of line.split(/\s+/)) {
    const length = textLength(word)
    if (used > 0 && used + 1 + length <= room) used += 1 + length
    else {
      if (used > 0) lines++
      const over = Math.max(0, Math.ceil(length / room) - 1)
      lines += over
      used = length - over * room
    }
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
  linesFor(head.replace(/[*_`]/g, ''), 31, 0.84 * BODY_W) * lineHeight(31) * 0.95
