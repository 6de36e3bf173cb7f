import { closingQuote, delimiterOf, SAID } from '../../base/delimiters'

/** The cell texts of each row; rows may differ in length. */
export type Rows = string[][]

const CR = 13
const LF = 10

/**
 * Comma, semicolon or tab separated text, every cell trimmed. Any text gives rows.
 * Without a `delimiter` the text itself tells it.
 */
export const parseCsv = (text: string, delimiter?: string): Rows => readCsv(text, delimiter).rows

/** The same, with what stood between its cells. */
export function readCsv(written: string, delimiter?: string): { rows: Rows; delimiter: string } {
  const unmarked = written.startsWith('\ufeff') ? written.slice(1) : written
  const said = delimiter === undefined ? SAID.exec(unmarked) : null
  const text = said ? unmarked.slice(said[0].length) : unmarked
  const between = delimiter ?? said?.[1] ?? delimiterOf(text)
  return { rows: rowsOf(text, between), delimiter: between }
}

function rowsOf(text: string, between: string): Rows {
  const delimiter = between.charCodeAt(0)
  const delimiters = [between]
  const rows: Rows = []
  let row: string[] = []
  let at = 0

  /** The text up to the end of the cell, where `at` stays. */
  const restOfCell = () => {
    const start = at
    for (; at < text.length; at++) {
      const code = text.charCodeAt(at)
      if (code === delimiter || code === LF || code === CR) break
    }
    return text.slice(start, at)
  }

  const quoted = () => {
    const end = closingQuote(text, at, delimiters)
    if (end < 0) return ''
    const value = text.slice(at + 1, end)
    at = end + 1
    return value.includes('"') ? value.replaceAll('""', '"') : value
  }

  while (at < text.length) {
    const cell = (text[at] === '"' ? quoted() : '') + restOfCell()
    if (at === text.length && cell === '' && row.length === 0) break // quotes around nothing
    row.push(cell.trim())
    const end = text.charCodeAt(at)
    if (end === delimiter) {
      at++
      // The text ends with an empty cell.
      if (at === text.length) row.push('')
      else continue
    } else if (end === CR && text.charCodeAt(at + 1) === LF) at += 2
    else at++
    rows.push(row)
    row = []
  }
  return rows
}
