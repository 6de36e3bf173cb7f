import { transcriptColumns } from './table'
import { isTime } from './unnamed-columns'

/** Of a column's cells. */
const MOST = 0.6

/**
 * "Zeit, Person, Text": two of the headers are known, which makes it a table of who speaks. Its times are
 * known by what stands below the third.
 */
export function withTimesNamed(rows: string[][]): string[][] {
  const [header = [], ...below] = rows
  const columns = transcriptColumns(header)
  if (!columns || columns.speaker < 0 || columns.start >= 0) return rows
  const column = header.findIndex(
    (_, at) => below.filter((row) => isTime(row[at] ?? '')).length > MOST * below.length,
  )
  return column < 0 ? rows : [header.with(column, 'time'), ...below]
}
