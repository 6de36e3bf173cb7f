import { TIME } from '../lines/clock-time'
import { takingTurns } from '../lines/named-line'
import { columnsOf, isTime, LONGEST_NAME, timeInCell } from './unnamed-columns'

/** Of a column's cells. */
const MOST = 0.6

/** "Interview 4" may stand in a row of its own above the header: no part of the table. */
export function withoutTitle(rows: string[][]): string[][] {
  const isTitle = (row: string[] = []) => row.filter((cell) => cell.trim()).length === 1
  return isTitle(rows[0]) && !isTitle(rows[1]) ? rows.slice(1) : rows
}

function withTitleAbove(rows: string[][]): (string | string[][])[] {
  const own = withoutTitle(rows)
  return own === rows ? [rows] : [rows[0]!.join('\n').trim(), own]
}

/** `Ana 0:05` in one cell, or on two lines of it */
const NAME_AND_TIME = new RegExp(
  `^(?<name>\\S.{0,${LONGEST_NAME}}?)\\s+(?<time>[[(]?${TIME}[\\])]?)$`,
  'su',
)

/** Tables with a column of its own for times that stand below names. */
export function withTimesApart(block: string | string[][]): string | string[][] {
  if (typeof block === 'string') return block
  const width = block.reduce((most, { length }) => Math.max(most, length), 0)
  const rows = block.filter(({ length }) => length === width)
  const found = (row: readonly string[], at: number) => NAME_AND_TIME.exec(row[at]!)?.groups
  const column = Array.from({ length: width }, (_, at) => at).find((at) => {
    const names = rows.flatMap((row) => found(row, at)?.name ?? [])
    return names.length > MOST * rows.length && takingTurns(names).size > 0
  })
  if (column === undefined) return block
  return block.map((row) => {
    if (row.length < width) return row
    const { name = row[column]!, time = row === block[0] ? 'time' : '' } = found(row, column) ?? {}
    return [time, ...row.with(column, name)]
  })
}

/** An interview may have a table for each of its parts, below the same header. */
function withOthersBelow(main: string[][], blocks: readonly (string | string[][])[]): string[][] {
  const header = main[0]?.join('\n')
  const others = blocks.flatMap((block) =>
    block !== main && typeof block !== 'string' && block[0]?.join('\n') === header
      ? block.slice(1)
      : [],
  )
  return [...main, ...others]
}

/** The tables in which somebody speaks, each below a header that is known; the others stay. */
export function withKnownHeaders(
  written: readonly (string | string[][])[],
): (string | string[][])[] {
  const blocks = written.flatMap((block) =>
    typeof block === 'string' ? block : withTitleAbove(block),
  )
  const lengthOf = (block: string | string[][]) =>
    typeof block === 'string' ? -1 : block.flat().join('').length
  const [main] = [...blocks].sort((a, b) => lengthOf(b) - lengthOf(a))
  const columns = main && typeof main !== 'string' && columnsOf(withOthersBelow(main, blocks))
  if (!columns) return [...written]
  const { header, speakers, hasHeader } = columns
  const speaker = header.indexOf('speaker')
  const ownHeader = hasHeader ? main[0]!.join('\n') : null
  return blocks.map((block) => {
    if (typeof block === 'string' || !block.some((row) => speakers.has(row[speaker]?.trim() ?? '')))
      return block
    const turns = block.filter((row) => row.join('\n') !== ownHeader)
    return [header, ...turns.map((row) => withPlainTime(row, header.indexOf('start')))]
  })
}

const withPlainTime = (row: string[], start: number): string[] =>
  isTime(row[start] ?? '') ? row.with(start, timeInCell(row[start]!)) : row
