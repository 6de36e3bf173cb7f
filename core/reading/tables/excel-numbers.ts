import { decode } from '../../base/character-references'
import { xmlAttribute, xmlPieces } from '../../base/xml'

/**
 * Workbooks store dates and times as days since a day long ago; only a cell's
 * number format tells them from other numbers. `elapsed` may exceed a day.
 */
type DayFormat = 'date' | 'time' | 'elapsed'
/**
 * The same of 0.45, which is 45% to everybody who sees it, and of postcodes and other codes, which workbooks
 * hold as numbers: `01067` has five digits.
 */
type Format = DayFormat | 'percent' | { digits: number }

/** Each of a workbook's cell styles; null for plain numbers. */
export type CellStyles = readonly (Format | null)[]

/** Formats that workbooks name without spelling them out. */
const KNOWN: readonly [from: number, to: number, format: Format][] = [
  [9, 10, 'percent'],
  [14, 17, 'date'],
  [18, 21, 'time'],
  [22, 22, 'date'],
  [27, 31, 'date'],
  [32, 35, 'time'],
  [36, 36, 'date'],
  [45, 45, 'time'],
  [46, 46, 'elapsed'],
  [47, 47, 'time'],
  [50, 58, 'date'],
]

/** What `dd.mm.yyyy hh:mm`, `0.0%` or `#,##0.00 "days"` shows. */
function formatOf(code: string): Format | null {
  const [signs = ''] = code.replace(/"[^"]*"|[\\_*]./g, '').split(';')
  if (/\[[hms]+\]/i.test(signs)) return 'elapsed'
  const plain = signs.replace(/\[[^\]]*\]|general/gi, '')
  if (plain.includes('%')) return 'percent'
  if (/^00+$/.test(plain)) return { digits: plain.length }
  if (/[dy]/i.test(plain)) return 'date'
  if (/[hs]/i.test(plain)) return 'time'
  return /m/i.test(plain) ? 'date' : null
}

/** From the text of `styles.xml`. */
export function cellStylesOf(xml: string): CellStyles {
  const own = new Map<number, Format | null>()
  const styles: (Format | null)[] = []
  let inCells = false
  for (const piece of xmlPieces(xml)) {
    if (piece.kind === 'text') continue
    const { name, kind, attributes } = piece
    const id = Number(xmlAttribute(attributes, 'numFmtId'))
    if (name === 'cellXfs') inCells = kind === 'open'
    else if (name === 'numFmt')
      own.set(id, formatOf(decode(xmlAttribute(attributes, 'formatCode') ?? '')))
    else if (name === 'xf' && kind !== 'close' && inCells)
      styles.push(own.get(id) ?? KNOWN.find(([from, to]) => id >= from && id <= to)?.[2] ?? null)
  }
  return styles
}

const DAY_S = 86_400
/** Days from the first of January 1900 and 1904, as workbooks count them, to that of 1970. */
const TO_1970 = { 1900: 25_569, 1904: 24_107 }
/** The last day that workbooks know. */
const LAST_DAY = 2_958_465

/** `2024-01-05`, `2024-01-05 12:30:00` or `12:30:00`; null beyond the days that there are. */
export function dayText(days: number, format: DayFormat, firstYear: 1900 | 1904): string | null {
  if (!(days >= 0 && days <= LAST_DAY)) return null
  const seconds = Math.round(days * DAY_S)
  const pad = (part: number) => String(Math.floor(part)).padStart(2, '0')
  const time = (of: number) => `${pad(of / 3600)}:${pad((of / 60) % 60)}:${pad(of % 60)}`
  if (format === 'elapsed' || (format === 'time' && days < 1)) return time(seconds)
  // For workbooks 1900 was a leap year.
  const early = firstYear === 1900 && days < 60 ? DAY_S : 0
  const date = new Date((seconds + early - TO_1970[firstYear] * DAY_S) * 1000).toISOString()
  const ofDay = seconds % DAY_S
  return `${date.slice(0, 10)}${ofDay > 0 ? ` ${time(ofDay)}` : ''}`
}

/** `45.5%` of 0.455 */
export const percentText = (stored: string): string =>
  `${Number((Number(stored) * 100).toPrecision(15))}%`

/** `01067` of 1067 */
export const codeText = (stored: string, digits: number): string =>
  /^\d+$/.test(stored) ? stored.padStart(digits, '0') : plainNumber(stored)

/** Workbooks are exact to 15 digits, and store 4.2 as `4.2000000000000002`. */
export const plainNumber = (stored: string): string =>
  /^-?(?:(?=[\d.]{17})\d+\.\d+|\d+(?:\.\d+)?E[+-]?\d+)$/i.test(stored)
    ? String(Number(Number(stored).toPrecision(15)))
    : stored
