import { NEXT_COLUMN, withEdges } from '../column-edges'
import type { PrintedLine } from '../printed-lines'

const isInTable = ({ told }: PrintedLine): boolean => Boolean(told?.cell)

/**
 * The lines with one for each row of a table, as wide as that is: how far the text around it reaches, and how large it
 * is, shows in them, too.
 */
export function withRowsAsLines(lines: readonly PrintedLine[]): readonly PrintedLine[] {
  if (!lines.some(isInTable)) return lines
  const whole: PrintedLine[] = []
  for (const line of lines) {
    const above = whole.at(-1)
    const row = line.told?.cell?.row
    // It may go on at the top of the next column.
    const isBeside = above?.page === line.page && line.y < above.y + NEXT_COLUMN * line.size
    if (row && above?.told?.cell?.row === row && isBeside) {
      above.x = Math.min(above.x, line.x)
      above.end = Math.max(above.end, line.end)
    } else whole.push(row ? { ...line } : line)
  }
  return whole
}

export function withEdgesBesideTables(lines: readonly PrintedLine[]): PrintedLine[] {
  const withRoom = withEdges(lines)
  if (!lines.some(isInTable)) return withRoom
  const others = withEdges(withRowsAsLines(lines)).filter((line) => !isInTable(line))
  let at = 0
  return withRoom.map((line) => (isInTable(line) ? line : others[at++]!))
}
