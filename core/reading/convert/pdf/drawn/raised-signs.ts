import { isBlank, type Sign } from './drawn-signs'
import type { SeenLine } from './seen-lines'

/** Endnotes have Roman numbers. */
export const NOTE_FIGURE = /^[\d٠-٩۰-۹ivx]$/

/** The mark of a footnote, or an exponent. LibreOffice may leave its figures as large as the others. */
export const isRaised = (sign: Sign, { y, size }: SeenLine): boolean =>
  sign.size < 0.9 * size
    ? /^(?:[\d٠-٩۰-۹+−-]+|[ivx]+)$/.test(sign.text) && sign.y - y > 0.2 * size
    : /^[\d٠-٩۰-۹]+$/.test(sign.text) && sign.y - y > 0.3 * size

/** Of the text's size: no further from its word, and twice as far where the file has blanks. */
const TOUCHING = 0.15

/** Small figures that stand for themselves are no marks, as in a dashboard. */
export function touchesWord(line: SeenLine, place: number, hasBlanks: boolean): boolean {
  const { signs, y, size } = line
  const most = (hasBlanks ? 2 : 1) * TOUCHING * size
  const reaches = (step: 1 | -1): boolean => {
    let at = place
    for (; signs[at + step]; at += step) {
      const [left, right] = step > 0 ? [signs[at]!, signs[at + 1]!] : [signs[at - 1]!, signs[at]!]
      const next = signs[at + step]!
      if (isBlank(next) || right.x - left.end > most) return false
      if (!isRaised(next, line)) return Math.abs(next.y - y) < 0.2 * size
    }
    return signs[place]!.size < 0.9 * size
  }
  return reaches(1) || reaches(-1)
}
