/*
 * Collects the rows of each sheet in one pass over the pieces of `content.xml`. An opening cell
 * starts a text, paragraphs add to it, and its end writes it into the current row as often as it
 * repeats; the row's end hands that row to the sheet begun last. Cells are counted across all
 * sheets together.
 */
import { decode } from '../../base/character-references'
import { xmlAttribute, xmlPieces } from '../../base/xml'
import { xmlOfBytes } from '../foreign-text'
import { checkLimit, DATASET_LIMITS } from '../limits'
import { readZipEntry } from '../zip'
import type { Rows } from './csv'

/** Empty cells are written as one that is repeated up to the sheet's edge. */
const MOST_REPEATED = 1000

/** The rows of every sheet of an OpenDocument workbook. One that repeats is there once. */
export function openDocumentSheets(zip: Uint8Array): Rows[] {
  const content = readZipEntry(zip, 'content.xml', DATASET_LIMITS.bytes)
  const sheets: Rows[] = []
  let cells: string[] = []
  let filled = 0
  let cell: { text: string; times: number } | null = null
  let asides = 0
  const endCell = () => {
    if (!cell) return
    const { text, times } = cell
    // Counted before the copies are made, so that a large repeat fails at the limit first.
    filled += times
    checkLimit(filled, DATASET_LIMITS.cells)
    for (let n = 0; n < times; n++) cells.push(decode(text).trim())
    cell = null
  }
  for (const piece of xmlPieces(content ? xmlOfBytes(content) : '')) {
    if (piece.kind === 'text') {
      // Text within a comment on the cell is left out.
      if (cell && asides === 0) cell.text += piece.text
      continue
    }
    const { kind, name, attributes } = piece
    if (name === 'annotation' && kind !== 'empty') asides += kind === 'open' ? 1 : -1
    else if (name === 'table' && kind === 'open') sheets.push([])
    else if (name === 'p' && cell) cell.text += kind === 'close' ? '\n' : ''
    else if (name === 'table-row') {
      // A row without any text is dropped, so row numbers here can differ from those in the sheet.
      if (kind === 'close' && cells.some(Boolean)) sheets.at(-1)?.push(cells)
      cells = []
    } else if (/^(?:covered-)?table-cell$/.test(name)) {
      if (kind === 'close') endCell()
      else {
        const times = Number(xmlAttribute(attributes, 'number-columns-repeated') ?? 1)
        // A missing, zero or unreadable count means one cell.
        cell = { text: '', times: Math.min(MOST_REPEATED, times || 1) }
        if (kind === 'empty') endCell()
      }
    }
  }
  return sheets
}
