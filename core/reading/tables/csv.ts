/** The cell texts of each row; rows may differ in length. */
export type Rows = string[][]

const DELIMITERS = [',', ';', '\t']
const CR = 13
const LF = 10

/** So many rows tell the delimiter. */
const FIRST_ROWS = 10

/** How some spreadsheets say the delimiter, in a line before the table. */
const SAID = /^"?sep=([^\w"\r\n])"?(?:\r\n|[\r\n]|$)/i

/** How many cells each delimiter gives the first rows that aren't empty; quoted ones don't count. */
function widthsOf(text: string): number[][] {
  const widths: number[][] = []
  let width = DELIMITERS.map(() => 1)
  let rowStart = 0
  let cellStart = 0
  for (let at = 0; at <= text.length && widths.length < FIRST_ROWS; at++) {
    const sign = text[at] ?? '\n'
    const delimiter = DELIMITERS.indexOf(sign)
    if (sign === '"' && at === cellStart) {
      do at = text.indexOf('"', at + 1)
      while (at >= 0 && text[++at] === '"')
      if (at < 0) at = text.length
      at--
    } else if (delimiter >= 0) {
      width[delimiter]!++
      cellStart = at + 1
    } else if (sign === '\n' || sign === '\r') {
      if (at > rowStart) widths.push(width)
      width = DELIMITERS.map(() => 1)
      rowStart = cellStart = at + 1
    }
  }
  return widths
}

/** Whichever gives the first rows the most cells, the same number each; else the first row alone. */
function delimiterOf(text: string): string {
  const widths = widthsOf(text)
  const first = widths[0] ?? []
  const even = first.map((width, each) => (widths.every((row) => row[each] === width) ? width : 1))
  const most = Math.max(...even)
  return DELIMITERS[most > 1 ? even.indexOf(most) : first.indexOf(Math.max(...first))] ?? ','
}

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
  return { rows: rowsOf(text, between.charCodeAt(0)), delimiter: between }
}

function rowsOf(text: string, delimiter: number): Rows {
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
    let value = ''
    at++
    for (;;) {
      const quote = text.indexOf('"', at)
      value += text.slice(at, quote < 0 ? text.length : quote)
      at = quote < 0 ? text.length : quote + 1
      if (text[at] !== '"' || quote < 0) return value
      value += '"'
      at++
    }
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
