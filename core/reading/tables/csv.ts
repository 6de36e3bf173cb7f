/** The cell texts of each row; rows may differ in length. */
export type Rows = string[][]

const DELIMITERS = [',', ';', '\t']
const CR = 13
const LF = 10

/** So many rows tell the delimiter. */
const FIRST_ROWS = 10

/** How some spreadsheets say the delimiter, in a line before the table. */
const SAID = /^"?sep=([^\w"\r\n])"?(?:\r\n|[\r\n]|$)/i

/**
 * Where the quoted part that begins at `open` ends, or -1 where that quote is text: a part that goes over a
 * line's end has its closing quote at the end of its cell, or somebody's `"Too slow, he said` would take in
 * the rows below.
 */
function closingQuote(text: string, open: number, delimiters: readonly string[]): number {
  let at = text.indexOf('"', open + 1)
  while (at >= 0 && text[at + 1] === '"') at = text.indexOf('"', at + 2)
  if (at < 0) return -1
  let next = at + 1
  while (text[next] === ' ') next++
  const sign = text[next] ?? '\n'
  const isEnd = sign === '\n' || sign === '\r' || delimiters.includes(sign)
  return isEnd || !/[\r\n]/.test(text.slice(open, at)) ? at : -1
}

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
      at = Math.max(at, closingQuote(text, at, DELIMITERS))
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
