import type { PrintedLine } from './printed-lines'

/** Of a text's size: the lines of a page end no further before the edge than that. */
const NEAR = 6

/** The lines of each column, as y falls down to its end. */
function columnsOf(lines: readonly PrintedLine[]): PrintedLine[][] {
  const columns: PrintedLine[][] = []
  let above: PrintedLine | undefined
  for (const line of lines) {
    if (above && line.y <= above.y) columns.at(-1)!.push(line)
    else columns.push([line])
    above = line
  }
  return columns
}

/** A full stop or comma may stand behind the edge. */
const HANGING = /[、。，．]$/

/** Full lines end at one place: all of Chinese and Japanese do, those of Thai and Korean where they are justified. */
const ALIGNED: [end: RegExp, share: number][] = [
  [/[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}ー]$/u, 0.15],
  [/[\p{Script=Thai}\p{Script=Hangul}]$/u, 0.4],
]
/** Of a letter's size: so close together. */
const CLOSE = 0.6
/** As many lines don't end there by chance. */
const ENOUGH = 3

/** The furthest place where several lines end, or any one does: a table may be wider than the text. */
function edgeOf(lines: readonly PrintedLine[]): number {
  const close = CLOSE * (lines[0]?.size ?? 0)
  for (const [sign, share] of ALIGNED) {
    const ends = lines
      .filter(({ text }) => sign.test(text))
      .map(({ end }) => end)
      .sort((a, b) => b - a)
    if (ends.length <= lines.length / 2) continue
    const several = Math.max(ENOUGH, Math.ceil(share * ends.length))
    const edge = ends.find((end, at) => end - (ends[at + several - 1] ?? 0) < close)
    if (edge) return edge
  }
  return lines.reduce((most, { end }) => Math.max(most, end), 0)
}

/** Of most lines. */
export function textSize(lines: readonly PrintedLine[]): number {
  const sizes = lines.map(({ size }) => size).sort((a, b) => a - b)
  return sizes[Math.floor(sizes.length / 2)] || 1
}

/** A title may go on beyond the edge. */
export const isOfSize = (line: PrintedLine, size: number): boolean => Math.abs(line.size - size) < 1

interface Column {
  lines: PrintedLine[]
  left: number
  edge: number
  /** With titles and the like. */
  widest: number
  size: number
}

function columnOf(lines: PrintedLine[]): Column {
  const size = textSize(lines)
  const text = lines.filter((line) => isOfSize(line, size))
  const ends = text.filter((line) => !HANGING.test(line.text))
  return {
    lines,
    left: text.reduce((least, { x }) => Math.min(least, x), Number.POSITIVE_INFINITY),
    edge: edgeOf(ends.length > 0 ? ends : text),
    widest: lines.reduce((most, { end }) => Math.max(most, end), 0),
    size,
  }
}

/** The lines with the place up to which each had room: pages of few lines have the edge of others. */
export function withEdges(lines: readonly PrintedLine[]): PrintedLine[] {
  const columns = columnsOf(lines).map(columnOf)
  const edges = new Map<number, Set<number>>()
  const placeOf = ({ left }: Column) => Math.round(left / 10)
  for (const column of columns)
    edges.set(placeOf(column), (edges.get(placeOf(column)) ?? new Set()).add(column.edge))
  return columns.flatMap((column) => {
    const { left, widest, size } = column
    let { edge } = column
    for (const other of edges.get(placeOf(column))!)
      if (other > edge && other - column.edge < NEAR * size) edge = other
    return column.lines.map((line) => {
      return { ...line, left, edge: isOfSize(line, size) ? edge : widest }
    })
  })
}
