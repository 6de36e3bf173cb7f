/*
 * Turns the record stream of an older binary workbook into rows of text. One pass over the records
 * keeps three pieces of state: the shared texts, the sheets begun so far and a count of filled
 * cells. Cells go to the sheet begun last, and cells with shared text look it up by index, so
 * those texts have to come earlier in the stream.
 */
import { NUMBER, recordsIn, STRINGS, sharedTexts, textAt } from '../all-texts/before-2007/excel'
import { compoundStreams } from '../compound-file'
import { checkLimit, DATASET_LIMITS } from '../limits'
import type { Rows } from './csv'
import { TableFormatError } from './xlsx-reader'

const SHEET = 0x809
const SHARED_TEXT = 0xfd
const OWN_TEXT = new Set([0x204, 0xd6])
const SHORT_NUMBER = 0x27e
const SHORT_NUMBERS = 0xbd

/** The rows of every sheet of a workbook from before 2007. */
export function oldSheets(bytes: Uint8Array): Rows[] {
  const workbook = compoundStreams(bytes).find(({ name }) => /^(?:Work)?Book$/i.test(name))?.data
  if (!workbook) throw new TableFormatError('It is protected by a password, or no workbook.')
  const records = recordsIn(workbook)
  const shared: string[] = []
  const sheets: Rows[] = []
  let filled = 0
  const put = (row: number, column: number, text: string) => {
    const rows = sheets.at(-1)
    if (!rows || text === '') return
    while (rows.length <= row) rows.push([])
    const cells = rows[row]!
    // Counts the padding too, before it is made: a first cell in column 5 adds 6. Writing over an
    // existing cell still adds 1.
    filled += Math.max(1, column + 1 - cells.length)
    checkLimit(filled, DATASET_LIMITS.cells)
    while (cells.length < column) cells.push('')
    cells[column] = text
  }
  for (const [n, { type, data }] of records.entries()) {
    if (type === SHEET) sheets.push([])
    else if (type === STRINGS) for (const text of sharedTexts(records, n)) shared.push(text)
    // Row and column take the first four bytes, and the values read at offset 6 need up to byte
    // 10.
    if (data.length < 10) continue
    const [row, column] = [data.readUInt16LE(0), data.readUInt16LE(2)]
    if (type === SHARED_TEXT) put(row, column, shared[data.readUInt32LE(6)] ?? '')
    else if (OWN_TEXT.has(type)) put(row, column, textAt(data, 6))
    else if (type === NUMBER && data.length >= 14) put(row, column, `${data.readDoubleLE(6)}`)
    else if (type === SHORT_NUMBER) put(row, column, `${shortNumber(data.readInt32LE(6))}`)
    else if (type === SHORT_NUMBERS)
      for (let at = 4; at + 6 < data.length; at += 6)
        put(row, column + (at - 4) / 6, `${shortNumber(data.readInt32LE(at + 2))}`)
  }
  return sheets
}

/** A whole number or the larger half of another one, perhaps a hundred times as large. */
function shortNumber(stored: number): number {
  // The two lowest bits are flags, 2 for a whole number and 1 for hundredths: 49383 is 12345 * 4 +
  // 3, so 123.45.
  const half = Buffer.alloc(8)
  half.writeInt32LE(stored & ~3, 4)
  const number = stored & 2 ? stored >> 2 : half.readDoubleLE(0)
  return stored & 1 ? number / 100 : number
}
