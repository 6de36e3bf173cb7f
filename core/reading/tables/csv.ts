/** The cell texts of each row; rows may differ in length. */
export type Rows = string[][]

const DELIMITERS = [',', ';', '\t']
const CR = 13
const LF = 10

/** Whichever splits the first line into the most pieces, quotes or not. */
function delimiterOf(text: string): string {
  const lineEnd = text.indexOf('\n')
  const line = lineEnd < 0 ? text : text.slice(0, lineEnd)
  let best = ''
  let most = 0
  for (const delimiter of DELIMITERS) {
    const pieces = line.split(delimiter).length
    if (pieces > most) {
      best = delimiter
      most = pieces
    }
  }
  return best
}

/** Comma, semicolon or tab separated text, every cell trimmed. Any text gives rows. */
export function parseCsv(written: string): Rows {
  const text = written.startsWith('\ufeff') ? written.slice(1) : written
  const delimiter = delimiterOf(text).charCodeAt(0)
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
