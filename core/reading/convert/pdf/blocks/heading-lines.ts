import type { PrintedLine } from '../printed-lines'
import { roomOfNext } from '../words/asian-words'
import { gapBelow } from './line-spacing'
import type { Setting } from './text-setting'

/** Of the text's width: not each line is quite full. */
const NEARLY = 0.95

/** The second line of a heading: its first word had no room in the one above, or has no blank before it. */
export function isNextOfHeading(
  above: PrintedLine,
  line: PrintedLine,
  { widest, width }: Setting,
  edge: number,
): boolean {
  const gap = gapBelow(above, line)
  if (
    line.beginsPart ||
    above.page !== line.page ||
    Math.abs(above.size - line.size) >= 1 ||
    gap <= 0 ||
    gap > widest
  )
    return false
  const room = roomOfNext(above, line, 2)
  const middle = (above.x + above.end) / 2
  const isCentred =
    above.x - above.left! > 0.5 &&
    Math.abs(above.x - line.x) > 0.5 &&
    Math.abs((line.x + line.end) / 2 - middle) < line.size / 4
  const most = isCentred ? 2 * Math.max(middle - above.left!, edge - middle) : width
  return above.end - above.x + room > NEARLY * most
}
