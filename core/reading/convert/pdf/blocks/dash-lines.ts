import { hasLabel } from '../../../questionnaire-lines'
import type { PrintedLine } from '../printed-lines'
import { isIndented } from './paragraph-indent'
import type { PdfBlock } from './pdf-block'

const FROM_RIGHT = /[\p{Script=Hebrew}\p{Script=Arabic}]/u
/** Of the text's size: a dash has no room in what is left. */
const DASH = 1.5
const LABEL = 3

/**
 * A line that goes on with the dash of a sentence, and begins no item: the one above it was full, or ends what
 * somebody said.
 */
export const hasDash = (
  { bullet }: PdfBlock,
  above: PrintedLine,
  { text, x, end, size }: PrintedLine,
  width: number,
): boolean => {
  // The edge may be that of a wider text above, but no line of text ends there.
  const edge = Math.min(above.edge!, Math.max(above.left! + width, above.end))
  const isWithin = /^[–-] \p{Ll}/u.test(text)
  if (isWithin && /[”“"»]$/.test(above.text)) return true
  if ((isWithin || bullet) && /[.:;]$/.test(above.text)) return false
  // The first line of an item begins with its number.
  const label = hasLabel(above.text) ? LABEL * size : 0
  if (FROM_RIGHT.test(text)) {
    const free = width - above.end + above.x
    // LibreOffice sets the last line of a justified paragraph at the other edge.
    const isBelow =
      Math.abs(x - label / 2 - above.x) < size / 2 + label || Math.abs(end - above.end) < size / 2
    return isBelow && free < DASH * size + label
  }
  // The first one of a paragraph may stand further in.
  const isFurtherOut =
    x < above.x && above.x - x < LABEL * size && /[\p{L},”“»"]$/u.test(above.text)
  // A quote has an edge of its own.
  const isQuote = isWithin && !bullet && isIndented(above) && /[\p{L}\p{N},]$/u.test(above.text)
  // Beside a time or a name, the text has a place of its own.
  const isBelowCell = isWithin && above.cell !== undefined && Math.abs(x - above.cell) < size / 2
  return (
    (isQuote ? end : edge) - above.end < DASH * size &&
    (bullet
      ? x > bullet.x + size / 2
      : isFurtherOut || isBelowCell || Math.abs(x - label / 2 - above.x) < size / 2 + label / 2)
  )
}

export const beginsWithDash = (block: PdfBlock | undefined): boolean =>
  /^[–-] /.test(block?.bullet?.text ?? '')
