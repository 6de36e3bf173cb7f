import type { Note } from '../../../core/records/model/records'

/** Where a Note stands in a text; the end is exclusive. */
export interface Mark {
  note: Note
  start: number
  end: number
}

/** A stretch of text under the same marks from end to end. */
export interface MarkedPiece<Kind extends Mark = Mark> {
  start: number
  end: number
  /** Those that cover it, in the order given. */
  marks: Kind[]
}

/** Cuts the text between `from` and `to` wherever a mark begins or ends. */
export function cutAtMarks<Kind extends Mark>(
  from: number,
  to: number,
  marks: readonly Kind[],
): MarkedPiece<Kind>[] {
  const inside = marks.filter(({ start, end }) => start < to && end > from && end > start)
  const cuts = new Set([from, to])
  for (const { start, end } of inside) {
    if (start > from) cuts.add(start)
    if (end < to) cuts.add(end)
  }
  const sorted = [...cuts].sort((a, b) => a - b)
  return sorted.slice(1).map((end, index) => {
    const start = sorted[index]!
    return { start, end, marks: inside.filter((mark) => mark.start <= start && mark.end >= end) }
  })
}
