import type { PrintedLine } from '../printed-lines'
import { BEGINNING, endsEarly, endsSentence, isOutsideCells } from './paragraph-indent'
import { LARGER } from './title-lines'

/** Whether a line stands below the last row of a table, or below what somebody says beside a name, and in neither. */
export function leavesRow(above: PrintedLine, line: PrintedLine): boolean {
  if (!BEGINNING.test(line.text) || line.cell !== undefined || line.isRow) return false
  const cell = above.cell ?? (above.isInCell ? above.x : undefined)
  return (
    cell !== undefined &&
    line.x < cell - 2 * line.size &&
    (line.end > cell + line.size || endsSentence(above))
  )
}

/** Whether a table's first row, or what somebody says beside a name, stands below a line of text. */
export const beginsRows = (above: PrintedLine, line: PrintedLine): boolean =>
  line.firstCell !== undefined &&
  above.firstCell === undefined &&
  isOutsideCells(above) &&
  above.x - line.x < line.size &&
  (endsSentence(above) || endsEarly(above, line) || above.size > (1 + LARGER) * line.size)
