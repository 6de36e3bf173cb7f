const DELIMITERS = [',', ';', '\t', '|']
/** Survey forms also put this one between the options of an answer: it must stand in every row, as often. */
const RARE = DELIMITERS.indexOf('|')

/** So many rows tell the delimiter. */
const FIRST_ROWS = 10

/** How some spreadsheets say the delimiter, in a line before the table. */
export const SAID = /^"?sep=([^\w"\r\n])"?(?:\r\n|[\r\n]|$)/i

/**
 * Where the quoted part that begins at `open` ends, or -1 where that quote is text: a part that goes over a
 * line's end has its closing quote at the end of its cell, or somebody's `"Too slow, he said` would take in
 * the rows below.
 */
export function closingQuote(text: string, open: number, delimiters: readonly string[]): number {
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

/** A title, a date and a remark. */
const MOST_TITLES = 3

/** Whichever gives the first rows the most cells, the same number each; else the headers alone. */
export function delimiterOf(text: string): string {
  const widths = widthsOf(text)
  const most = widths.map((row) => Math.max(...row.slice(0, RARE)))
  // Titles above a table have fewer cells than its rows.
  for (let titles = 0; titles <= MOST_TITLES && titles < Math.max(1, widths.length - 1); titles++) {
    const [first = [], ...others] = widths.slice(titles)
    const even = first.map((width, each) =>
      others.every((row) => row[each] === width) ? width : 1,
    )
    const cells = Math.max(...even)
    if (cells > 1 && most.slice(0, titles).every((width) => width < cells))
      return DELIMITERS[even.indexOf(cells)]!
  }
  const usual = [...most].sort((a, b) => a - b)[Math.floor(most.length / 2)] ?? 1
  const headers = widths[most.findIndex((width) => 2 * width >= usual)] ?? []
  const widest = Math.max(...headers.slice(0, RARE))
  // Below a single header, commas belong to the answers, which nobody had to quote.
  if (widest === 1) return DELIMITERS.find((delimiter) => !text.includes(delimiter)) ?? ','
  return DELIMITERS[headers.indexOf(widest)] ?? ','
}
