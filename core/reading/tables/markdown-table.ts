import { checkLimit, DOCUMENT_LIMITS } from '../limits'
import type { Rows } from './csv'

/** Lines and paragraphs of a cell that may stand on its one line. With more, the table gave a text its place. */
export const MOST_IN_CELL = 2

/** A pipe table whose cells stay as they are; short rows are padded to the longest. */
export function markdownTable(rows: Rows): string {
  if (rows.length === 0) return ''
  const width = rows.reduce((widest, row) => Math.max(widest, row.length), 0)
  checkLimit(width * rows.length, DOCUMENT_LIMITS.cells)
  const lines = rows.map((row) => {
    const cells = row.map((cell) => cell.replaceAll('|', '\\|'))
    while (cells.length < width) cells.push('')
    return `| ${cells.join(' | ')} |`
  })
  lines.splice(1, 0, `|${' --- |'.repeat(width)}`)
  return lines.join('\n')
}

/** A cell's text on one line. */
export const cellOnOneLine = (cell: string): string =>
  /[\r\n]/.test(cell) ? cell.replace(/(?<!\s)\s*[\r\n]\s*/g, ' ') : cell

/** The same with every cell on one line, and a line break at the end. */
export const tableMarkdown = (rows: Rows): string =>
  rows.length === 0 ? '' : `${markdownTable(rows.map((row) => row.map(cellOnOneLine)))}\n`
