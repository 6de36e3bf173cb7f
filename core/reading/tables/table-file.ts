import { readFile } from 'node:fs/promises'
import { textOfBytes } from '../foreign-text'
import { DATASET_LIMITS, type Limits } from '../limits'
import { bareExtension } from '../model/formats'
import { isZip } from '../zip'
import { parseCsv, type Rows } from './csv'
import { xlsxRows } from './xlsx-reader'

/** The rows of a table file that hold anything; a workbook is also known by its first bytes. */
export function tableOf(file: string, bytes: Uint8Array, limits: Limits = DATASET_LIMITS): Rows {
  const isWorkbook = bareExtension(file) === 'xlsx' || isZip(bytes)
  const rows = isWorkbook ? xlsxRows(bytes, limits) : parseCsv(textOfBytes(bytes, limits.bytes))
  return rows.filter((row) => row.some((cell) => cell.trim() !== ''))
}

export const readTable = async (file: string): Promise<Rows> => tableOf(file, await readFile(file))
