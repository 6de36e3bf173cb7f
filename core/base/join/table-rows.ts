import { closingQuote, delimiterOf, SAID } from '../delimiters'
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

/** What parts the cells, as the first rows tell. */
function signBetween([first = '', ...others]: readonly string[]): string {
  const said = SAID.exec(first)?.[1]
  return said ?? delimiterOf([first, ...others.slice(0, 9)].join('\n'))
}

/** As they stand in a row, with their quotes. */
function cellsOf(row: string, between: string, most = Number.POSITIVE_INFINITY): string[] {
  const cells: string[] = []
  let start = 0
  for (let at = 0; at <= row.length && cells.length < most; at++) {
    if (at === start && row[at] === '"') at = Math.max(at, closingQuote(row, at, [between]))
    else if (at === row.length || row[at] === between) {
      cells.push(row.slice(start, at))
      start = at + 1
    }
  }
  return cells
}

const headOf = (rows: readonly string[]): string => (SAID.test(rows[0]!) ? rows[1] : rows[0]) ?? ''

/** Whether a column came, went or moved: a row from before that would have its cells below other heads. */
function hasOtherColumns(old: readonly string[], now: readonly string[], between: string): boolean {
  const [before, after] = [cellsOf(headOf(old), between), cellsOf(headOf(now), between)]
  const isMoved = (name: string, at: number) => name !== before[at] && before.includes(name)
  return before.length !== after.length || after.some(isMoved)
}

/**
 * The rows of a table's versions, each by its first cell where that tells them apart; null where one's
 * don't fit the other's columns.
 */
export function rowEntries(sides: Sides<readonly string[]>): Sides<Entry[]> | null {
  const all = sides.map(rowsOf) as Sides<string[]>
  const between = signBetween(all[0])
  if (all.some((rows) => signBetween(rows) !== between)) return null
  if (all.some((rows) => hasOtherColumns(all[0], rows, between))) return null
  const idOf = (row: string) => cellsOf(row, between, 1)[0]!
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
