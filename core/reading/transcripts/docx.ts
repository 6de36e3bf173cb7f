import { xmlPieces } from '../../base/xml'
import { type ParsedTranscript, TranscriptFormatError } from '../../sessions/model/transcript'
import { TableGrid } from '../tables/table-grid'
import { propertyValue, signOf, wordSkipper, wordText, wordXml } from '../word-xml'
import { hasStartTimes, parseTranscriptTable, transcriptColumns } from './table'
import { parseTranscriptText } from './text'

/** A Word transcript: a table with columns for it, else its paragraphs as lines. */
export function parseDocx(bytes: Uint8Array): ParsedTranscript {
  const xml = wordXml(bytes, (message) => new TranscriptFormatError(message))
  const { text, tables } = readWord(xml)
  const first = tables.findIndex((rows) => rows.length > 1 && transcriptColumns(rows[0]!))
  if (first < 0) return parseTranscriptText(text, 'docx')
  const table = tables[first]!
  const more = tables.slice(first + 1).flatMap(furtherLines(table))
  return parseTranscriptTable([...table, ...more], 'docx')
}

/**
 * One interview may stand in several tables, such as one for each task. Those below the first may have
 * no header: they go on with it where somebody from above speaks, or a time stands in its column.
 */
function furtherLines([header = [], ...lines]: string[][]): (rows: string[][]) => string[][] {
  const speaker = transcriptColumns(header)?.speaker ?? -1
  const speakers = new Set(lines.map((row) => row[speaker]).filter(Boolean))
  return (rows) => {
    if (rows[0]?.join('\n') === header.join('\n')) return rows.slice(1)
    const alike = rows.filter((row) => row.length === header.length)
    const goesOn =
      alike.some((row) => speakers.has(row[speaker])) || hasStartTimes([header, ...alike])
    return goesOn ? rows : []
  }
}

function readWord(xml: string): { text: string; tables: string[][][] } {
  let text = ''
  /** What was added since the last table cell began. */
  let cell = ''
  let columns = 1
  let inText = false
  const tables: TableGrid[] = []
  const add = (piece: string) => {
    text += piece
    cell += piece
  }
  const isSkipped = wordSkipper()
  for (const piece of xmlPieces(xml)) {
    if (isSkipped(piece)) continue
    if (piece.kind === 'text') {
      if (inText) add(wordText(piece.text))
      continue
    }
    const { kind, name } = piece
    if (name === 't') inText = kind === 'open'
    else if (name === 'p') add(kind === 'open' ? '' : '\n')
    else if (signOf(piece)) add(signOf(piece))
    else if (name === 'tbl' && kind === 'open') tables.push(new TableGrid())
    else if (name === 'tr' && kind === 'close') tables.at(-1)?.endRow()
    else if (name === 'gridBefore') tables.at(-1)?.skip(Number(propertyValue(piece)))
    else if (name === 'gridSpan') columns = Number(propertyValue(piece)) || columns
    else if (name === 'tc' && kind === 'open') {
      cell = ''
      columns = 1
    } else if (name === 'tc' && kind === 'close') tables.at(-1)?.add(cell.trim(), columns)
  }
  return { text, tables: tables.map(({ rows }) => rows) }
}
