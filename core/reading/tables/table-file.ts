import { readFile } from '../../system/read-file'
import { textOfBytes } from '../foreign-text'
import { DATASET_LIMITS, type Limits } from '../limits'
import { bareExtension } from '../model/formats'
import { isZip } from '../zip'
import { type Rows, readCsv } from './csv'
import { openSheet } from './xlsx-reader'

interface Table {
  rows: Rows
  /** What stood between its cells; none in a workbook. */
  delimiter?: string
  /** Columns with decimals that a workbook holds as numbers. */
  decimals?: ReadonlySet<number>
}

/** The rows of a table file that hold anything; a workbook is also known by its first bytes. */
// R and other programs take a NUL byte for the end of a text.
export function openTable(file: string, bytes: Uint8Array, limits: Limits = DATASET_LIMITS): Table {
  const isWorkbook = bareExtension(file) === 'xlsx' || isZip(bytes)
  const table: Table = isWorkbook
    ? openSheet(bytes, limits)
    : readCsv(textOfBytes(bytes, limits.bytes).replaceAll('\0', ''))
  return { ...table, rows: table.rows.filter((row) => row.some((cell) => cell.trim() !== '')) }
}

export const tableOf = (file: string, bytes: Uint8Array, limits?: Limits): Rows =>
  openTable(file, bytes, limits).rows

export const readTable = async (file: string): Promise<Rows> => tableOf(file, await readFile(file))
