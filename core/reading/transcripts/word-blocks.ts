import { xmlPieces } from '../../base/xml'
import { TableGrid } from '../tables/table-grid'
import { HEADING_STYLE, NO_OUTLINE, type WordStyles } from '../word-styles'
import { isOn, propertyValue, signOf, wordSkipper, wordText } from '../word-xml'
import { asAside } from './around/asides'
import { MARKS, withoutMarks } from './lines/marks'
import { takingTurns } from './lines/named-line'
import { speakerAbove } from './lines/timed-line'
import { IS_TIME } from './lines/turn'

/** A table, or the paragraphs between two. */
export type WordBlock = string | string[][]

interface WordText {
  text: string
  blocks: WordBlock[]
  /** A table stands in another's cell, and its words in both. */
  isNested: boolean
}

/** A Word file's text, and the blocks that it is made of. */
export function readWord(xml: string, styles: WordStyles): WordText {
  let text = ''
  let isNested = false
  /** The paragraphs since the last table. */
  let outside = ''
  let inText = false
  const blocks: WordBlock[] = []
  /** The open ones, each within a cell of the one before. */
  const tables: { grid: TableGrid; cell: string; columns: number }[] = []
  const add = (piece: string) => {
    text += piece
    const table = tables.at(-1)
    if (table) table.cell += piece
    else outside += piece
  }
  const isSkipped = wordSkipper(styles)
  /** Whether the open run is bold, and whether the paragraph began so, up to here. */
  let isBold = false
  let begins: 'bold' | 'here' | null = null
  const mark = (now: typeof begins) => {
    if ((now === 'bold') !== (begins === 'bold') && tables.length === 0) add(MARKS.bold)
    begins = now
  }
  /** How Japanese is read stands above the words, once more. */
  let isReading = false
  for (const piece of xmlPieces(xml)) {
    if (isSkipped(piece)) continue
    if (piece.kind !== 'text' && piece.name === 'rt') isReading = piece.kind === 'open'
    if (isReading) continue
    if (piece.kind === 'text') {
      if (inText && begins) mark(isBold ? 'bold' : null)
      if (inText) add(wordText(piece.text))
      continue
    }
    const { kind, name } = piece
    const table = tables.at(-1)
    if (name === 'pStyle' && tables.length === 0 && isHeading(propertyValue(piece), styles))
      add(MARKS.heading)
    else if (name === 't') inText = kind === 'open'
    else if (name === 'r') isBold = false
    else if (name === 'b' || name === 'bCs') isBold = isOn(propertyValue(piece))
    else if (name === 'p') {
      mark(kind === 'open' ? 'here' : null)
      add(kind === 'open' ? '' : '\n')
    } else if (signOf(piece)) add(signOf(piece))
    else if (name === 'tbl' && kind === 'open') {
      blocks.push(outside)
      outside = ''
      isNested ||= tables.length > 0
      tables.push({ grid: new TableGrid(), cell: '', columns: 1 })
    } else if (!table) continue
    else if (name === 'tbl' && kind === 'close') {
      blocks.push(table.grid.rows)
      tables.pop()
    } else if (name === 'tr' && kind === 'close') table.grid.endRow()
    else if (name === 'gridBefore') table.grid.skip(Number(propertyValue(piece)))
    else if (name === 'gridSpan') table.columns = Number(propertyValue(piece)) || table.columns
    else if (name === 'tc' && kind === 'open') Object.assign(table, { cell: '', columns: 1 })
    else if (name === 'tc' && kind === 'close') {
      table.grid.add(table.cell.trim(), table.columns)
      const around = tables.at(-2)
      if (around) around.cell += table.cell
    }
  }
  const withHeadings = headingsTold(text)
  return {
    text: withHeadings(text),
    blocks: [...blocks, outside].map((block) =>
      typeof block === 'string' ? withHeadings(block) : block,
    ),
    isNested,
  }
}

function isHeading(id: string, styles: WordStyles): boolean {
  const { name = id, outline = NO_OUTLINE } = styles.get(id) ?? {}
  return outline < NO_OUTLINE || HEADING_STYLE.test(name) || HEADING_STYLE.test(id)
}

/** Between two turns, a heading is nobody's words. Where names stand as headings above the words, all are plain lines. */
function headingsTold(text: string): (written: string) => string {
  const isMarked = (line: string) => line.startsWith(MARKS.heading)
  const headings = text
    .split('\n')
    .filter(isMarked)
    .map((line) => withoutMarks(line).trim())
  const areNames = takingTurns(headings).size > 0 || headings.some((line) => speakerAbove(line))
  return (written) =>
    headings.length === 0
      ? written
      : written
          .split('\n')
          .map((line) => {
            if (!isMarked(line)) return line
            // Some meeting tools have a time there every few minutes.
            const isPlain = areNames || IS_TIME.test(withoutMarks(line).trim())
            return isPlain ? line.replace(MARKS.heading, '') : asAside(withoutMarks(line))
          })
          .join('\n')
}
