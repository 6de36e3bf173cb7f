import { numberOf, numberText, shownDecimals, timesHundred } from './number-text'

const NAMED_FORMATS = ['percent', 'label', 'number', 'change', 'change_lower', 'sig'] as const

/**
 * How a table's column is shown. `percent` is a share from 0 to 1; lower is
 * better in a `change_lower` column; `sig` tells whether the change column
 * before it is significant; a number is a number of decimals.
 */
export type ColumnFormat = (typeof NAMED_FORMATS)[number] | number

export type Formats = Record<string, ColumnFormat>

export type Tone = 'better' | 'worse' | 'neutral'

export const isColumnFormat = (value: unknown): value is ColumnFormat =>
  Number.isFinite(value) || NAMED_FORMATS.some((name) => name === value)

/** Columns may be called anything, `constructor` included. */
export const formatOf = (formats: Formats | undefined, column: string): ColumnFormat | undefined =>
  formats && Object.hasOwn(formats, column) ? formats[column] : undefined

const isChange = (format: ColumnFormat | undefined): boolean =>
  format === 'change' || format === 'change_lower'

const isEmpty = (cell: string): boolean => cell === '' || cell === 'NA'

const NO_CHANGE = '= 0'

function changeText(change: number): string {
  const size = Math.abs(change)
  const text = numberText(size, size < 1 ? 2 : 1)
  return text === '0' ? NO_CHANGE : `${change > 0 ? '▲' : '▼'} ${text}`
}

/** A table cell as its reader sees it. */
export function formatCell(cell: string, format?: ColumnFormat): string {
  if (isEmpty(cell)) return ''
  if (format === undefined || format === 'label') return cell
  if (format === 'sig') return cell === 'TRUE' ? '*' : cell === 'FALSE' ? '' : cell
  const number = numberOf(cell)
  if (number === null) return cell
  if (format === 'change' || format === 'change_lower') return changeText(number)
  if (format === 'number') return numberText(number, 6)
  if (format === 'percent') {
    const isSmall = number !== 0 && Math.abs(number) < 0.01
    return `${numberText(timesHundred(number), isSmall ? 1 : 0)}%`
  }
  const decimals = shownDecimals(format)
  return numberText(number, decimals, decimals)
}

/** Whether a column holds numbers, which tables set to the right. */
export function numericColumn(cells: readonly string[], format?: ColumnFormat): boolean {
  if (format !== undefined) return format !== 'label' && format !== 'sig'
  const filled = cells.filter((cell) => !isEmpty(cell))
  return filled.length > 0 && filled.every((cell) => numberOf(cell) !== null)
}

/** Whether each cell tells of a change for the better; null for cells that tell of none. */
export function cellTones(
  columns: readonly string[],
  rows: readonly (readonly string[])[],
  formats?: Formats,
): (Tone | null)[][] {
  const known = columns.map((column) => formatOf(formats, column))
  const tones = rows.map(() => columns.map((): Tone | null => null))
  known.forEach((format, column) => {
    if (!isChange(format)) return
    const next = known.findIndex((other, at) => at > column && (other === 'sig' || isChange(other)))
    const sig = known[next] === 'sig' ? next : -1
    rows.forEach((row, at) => {
      const tone = toneOf(row[column] ?? '', format === 'change_lower', row[sig] === 'FALSE')
      tones[at]![column] = tone
      if (sig >= 0) tones[at]![sig] = tone
    })
  })
  return tones
}

function toneOf(cell: string, lowerIsBetter: boolean, isInsignificant: boolean): Tone | null {
  const change = numberOf(cell)
  if (change === null) return null
  if (isInsignificant || changeText(change) === NO_CHANGE) return 'neutral'
  return change > 0 === lowerIsBetter ? 'worse' : 'better'
}
