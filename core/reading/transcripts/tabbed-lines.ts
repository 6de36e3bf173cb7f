import { withSaidColons } from './plain-signs'
import { columnsOf, ENDS_SENTENCE, withoutTitle } from './unnamed-columns'

/** Stands in a table's empty cell, so that the others keep their places. Nobody writes that. */
export const EMPTY_CELL = '\ue004'

/** `0:05 | Ana | words` */
const PIPE = / *\| +/g
const MOST = 0.6

/** Where most lines have cells with other signs between them, they have tabs there. */
function withCells(lines: readonly string[]): readonly string[] {
  const isRow = (line: string) => /^[^|]+\| +[^|]+\| /.test(line)
  return lines.filter(isRow).length > MOST * lines.filter(Boolean).length
    ? lines.map((line) => (isRow(line) ? line.replace(PIPE, '\t') : line))
    : lines
}

/**
 * Each part of an interview may have a table of its own, below the same header. Its words stand nowhere else, and
 * nobody says them.
 */
function headerOf([first = [], ...rows]: readonly string[][]): (row: readonly string[]) => boolean {
  const isFirst = (row: readonly string[]) => row.every((cell, column) => cell === first[column])
  const isOther = (row: readonly string[]) => row.every((cell, column) => cell !== first[column])
  const isRepeated =
    !first.some((cell) => ENDS_SENTENCE.test(cell)) &&
    rows.every((row) => isFirst(row) || isOther(row))
  return (row) => isRepeated && isFirst(row)
}

/** Where tabs stand between who speaks, a time and the words, lines as they are mostly written. */
export function withoutTabs(written: readonly string[], speakers: Set<string>): readonly string[] {
  const lines = written.some((line) => line.includes(EMPTY_CELL))
    ? written.map((line) => line.replaceAll(EMPTY_CELL, ''))
    : written
  const cells = lines.some((line) => line.includes('\t')) ? lines : withCells(lines)
  if (!cells.some((line) => line.includes('\t'))) return lines
  const rows = cells.map((line) => line.split('\t').map((cell) => cell.trim()))
  const width = rows.reduce((most, { length }) => Math.max(most, length), 0)
  const full = rows.filter(({ length }) => length === width)
  // Answers may have several paragraphs.
  if (full.length * 4 < lines.filter(Boolean).length) return lines
  const table = withoutTitle(full)
  const isHeader = headerOf(table)
  const columns = columnsOf(table.filter((row, at) => at === 0 || !isHeader(row)))
  if (!columns) return lines
  const { header, hasHeader } = columns
  const placeOf = (role: string) => header.indexOf(role)
  return rows.map((row, index) => {
    const isTitle = row === full[0] && table !== full
    if (row.length < width || isTitle) return withSaidColons(lines[index]!)
    if (hasHeader && (row === table[0] || isHeader(row))) return ''
    const [name, time, words] = ['speaker', 'start', 'text'].map((role) => row[placeOf(role)])
    const speaker = name!.replace(/[:：]$/, '')
    if (speaker) speakers.add(speaker)
    // Some tables name a person only where they begin.
    const said = speaker ? `${speaker}: ${words}` : withSaidColons(words!)
    return `${time ? `[${time.replace(/^\W+|\W+$/g, '')}] ` : ''}${said}`
  })
}
