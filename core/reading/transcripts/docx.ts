import { decode } from '../../base/character-references'
import { xmlPieces } from '../../base/xml'
import { type ParsedTranscript, TranscriptFormatError } from '../../sessions/model/transcript'
import { wordSkipper, wordXml } from '../word-xml'
import { parseTranscriptTable, transcriptColumns } from './table'
import { parseTranscriptText } from './text'

/** A Word transcript: a table with columns for it, else its paragraphs as lines. */
export function parseDocx(bytes: Uint8Array): ParsedTranscript {
  const xml = wordXml(bytes, (message) => new TranscriptFormatError(message))
  const { text, tables } = readWord(xml)
  const table = tables.find((rows) => rows.length > 1 && transcriptColumns(rows[0]!))
  return table ? parseTranscriptTable(table, 'docx') : parseTranscriptText(text, 'docx')
}

function readWord(xml: string): { text: string; tables: string[][][] } {
  let text = ''
  /** What was added since the last table cell began. */
  let cell = ''
  let inText = false
  const tables: string[][][] = []
  const add = (piece: string) => {
    text += piece
    cell += piece
  }
  const isSkipped = wordSkipper()
  for (const piece of xmlPieces(xml)) {
    if (isSkipped(piece)) continue
    if (piece.kind === 'text') {
      if (inText) add(decode(piece.text))
      continue
    }
    const { kind, name } = piece
    if (name === 't') inText = kind === 'open'
    else if (name === 'p') add(kind === 'open' ? '' : '\n')
    else if (name === 'tab') add(kind === 'close' ? '' : '\t')
    else if (name === 'br' || name === 'cr') add(kind === 'close' ? '' : '\n')
    else if (name === 'tbl' && kind === 'open') tables.push([])
    else if (name === 'tr' && kind === 'open') tables.at(-1)?.push([])
    else if (name === 'tc' && kind === 'open') cell = ''
    else if (name === 'tc' && kind === 'close') tables.at(-1)?.at(-1)?.push(cell.trim())
  }
  return { text, tables }
}
