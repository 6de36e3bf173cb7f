import { REFERENCE_END, REFERENCE_PATTERN } from '../../kit/agent-reference'

const START = '[ref '

/** A part of a row that belongs to a reference; `end` is exclusive. */
export interface ReferencePart {
  row: number
  start: number
  end: number
}

/**
 * The references shown in a terminal, row by row. One that is cut at a row's end goes on below, up
 * to its closing sign or a blank row.
 */
export function findReferences(rows: readonly string[]): ReferencePart[] {
  const parts: ReferencePart[] = []
  let goesOn = false
  for (const [row, text] of rows.entries()) {
    if (!goesOn && !text.includes(START)) continue
    const filled = text.trimEnd().length
    const found: ReferencePart[] = []
    let from = 0
    if (goesOn) {
      const first = text.search(/\S/)
      const end = first < 0 ? -1 : text.indexOf(REFERENCE_END, first)
      if (first < 0) goesOn = false
      else if (end < 0) {
        found.push({ row, start: first, end: filled })
        from = text.length
      } else {
        goesOn = false
        from = end + REFERENCE_END.length
        found.push({ row, start: first, end: from })
      }
    }
    for (const { 0: whole, index } of text.slice(from).matchAll(REFERENCE_PATTERN))
      found.push({ row, start: from + index, end: from + index + whole.length })
    const last = text.lastIndexOf(START)
    if (last >= from && !found.some(({ start, end }) => start <= last && last < end)) {
      found.push({ row, start: last, end: filled })
      goesOn = true
    }
    parts.push(...found)
  }
  return parts
}
