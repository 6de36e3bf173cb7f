import { readFile } from 'node:fs/promises'
import { textOfBytes } from '../foreign-text'
import { bareExtension } from '../model/formats'
import { isZip } from '../zip'
import { parseCsv, type Rows } from './csv'
import { xlsxRows } from './xlsx-reader'

/** The rows of a table file that hold anything; a workbook is also known by its first bytes. */
export const tableOf = (file: string, bytes: Uint8Array): Rows =>
  (bareExtension(file) === 'xlsx' || isZip(bytes)
    ? xlsxRows(bytes)
    : parseCsv(textOfBytes(bytes))
  ).filter((row) => row.some((cell) => cell.trim() !== ''))

export const readTable = async (file: string): Promise<Rows> => tableOf(file, await readFile(file))
