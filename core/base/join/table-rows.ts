import type { Sides } from './join-sentences'
import type { Entry } from './yaml-entries'

/** The lines of a CSV file; a cell may hold line breaks, which are none of the table's. */
function rowsOf(lines: readonly string[]): string[] {
  const rows: string[] = []
  let isOpen = false
  for (const line of lines) {
    if (isOpen) rows.push(`${rows.pop()}\n${line}`)
    else rows.push(line)
    if (line.split('"').length % 2 === 0) isOpen = !isOpen
  }
  return rows
}

const columnsOf = (rows: readonly string[]): string[] => rows[0]!.split(',')

/** Whether a column came, went or moved: a row from before that would have its cells below other heads. */
function hasOtherColumns(old: readonly string[], now: readonly string[]): boolean {
  const [before, after] = [columnsOf(old), columnsOf(now)]
  const isMoved = (name: string, at: number) => name !== before[at] && before.includes(name)
  return before.length !== after.length || after.some(isMoved)
}

/**
 * The rows of a table's versions, each by its first cell where that tells them apart; null where one's
 * don't fit the other's columns.
 */
export function rowEntries(sides: Sides<readonly string[]>): Sides<Entry[]> | null {
  const all = sides.map(rowsOf) as Sides<string[]>
  if (all.some((rows) => hasOtherColumns(all[0], rows))) return null
  const idOf = (row: string) => row.split(',', 1)[0]!
  // Who is about to write a row has an empty line there, as at the end.
  const areIds = all
    .map((rows) => rows.filter(Boolean))
    .every((rows) => new Set(rows.map(idOf)).size === rows.length)
  const entryOf = (own: string): Entry => {
    return {
      id: areIds && own ? idOf(own) : null,
      shape: null,
      above: [],
      own,
      inside: null,
      below: [],
    }
  }
  return all.map((rows) => rows.map(entryOf)) as Sides<Entry[]>
}
