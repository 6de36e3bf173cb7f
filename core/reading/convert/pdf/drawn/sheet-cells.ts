import type { Span } from '../ruled/cell-texts'
import { areBelow, isLevel, type SheetText } from './sheet-texts'

/** Of the text's size: the lines of one cell don't stand further apart. */
const NEXT_LINE = 2.4
/** So much further apart than the lines of a cell are two cells; those of Chinese and the like stand closer. */
const FURTHER = 0.08

interface SheetRow {
  /** Numbers may stand lower than words. */
  heights: readonly number[]
  cells: readonly Span[]
}

export interface WrappedCell {
  /** The number of its row; null where none is there. */
  row: number | null
  lines: SheetText[]
}

const goesOn = (above: SheetText, line: SheetText): boolean => {
  const gap = above.y - line.y
  const isBeside = line.x > above.end || above.x > line.end
  return !isBeside && !isLevel(above.y, line.y, line) && gap > 0 && gap < NEXT_LINE * line.size
}

function groupsOf(
  lines: readonly SheetText[],
  isOne: (above: SheetText, line: SheetText) => boolean,
): SheetText[][] {
  const groups: SheetText[][] = []
  for (const line of lines) {
    const group = groups.at(-1)
    if (group && isOne(group.at(-1)!, line)) group.push(line)
    else groups.push([line])
  }
  return groups
}

/** Where the row of a cell with these lines may be: at its top, its end or its middle. */
function heightsOf(cell: readonly SheetText[]): [top: number, end: number, middle: number] {
  const [top, end] = [cell[0]!.y, cell.at(-1)!.y]
  return [top, end, (top + end) / 2]
}

/** How far the lines of a cell stand apart. */
const pitchOf = (lines: readonly SheetText[]): number =>
  Math.min(
    ...lines.flatMap((line, at) =>
      at > 0 && goesOn(lines[at - 1]!, line) ? lines[at - 1]!.y - line.y : [],
    ),
  )

/** The heights of rows in which all texts have several lines: two or more cells begin, end or have their middle there. */
export function heightsOfOthers(lines: readonly SheetText[], rows: readonly number[]): number[] {
  const pitch = pitchOf(lines)
  const cells = groupsOf(
    lines,
    (above, line) => goesOn(above, line) && above.y - line.y < pitch + FURTHER * line.size,
  )
  const isIn = (heights: readonly number[], y: number, cell: readonly SheetText[]) =>
    heights.some((height) => isLevel(height, y, cell[0]!))
  const others = cells.filter((cell) => !heightsOf(cell).some((y) => isIn(rows, y, cell)))
  const shared = [0, 1, 2].map((way) => {
    const found: number[] = []
    for (const cell of others) {
      const y = heightsOf(cell)[way]!
      const isShared = others.some(
        (other) => other !== cell && isIn([heightsOf(other)[way]!], y, cell),
      )
      if (isShared && !isIn(found, y, cell)) found.push(y)
    }
    return found
  })
  return shared.reduce((most, each) => (each.length > most.length ? each : most))
}

interface Parted {
  /** How many lines have a row, less what speaks against these cells. */
  score: number
  cells: WrappedCell[]
}

/** Most cells of a sheet have their row at the same place, and more room between them than between their lines. */
const OTHER_PLACE = 0.3
const ROOM_WITHIN = 2

/** The cells that lines belong to, so that as many as can be have a row. */
export function wrappedCells(
  lines: readonly SheetText[],
  rows: readonly SheetRow[],
): WrappedCell[] {
  const columns = groupsOf(lines, goesOn)
  const pitch = pitchOf(lines)
  const all = [0, 1, 2].map((way) => {
    const parted = columns.map((column) => cellsIn(column, rows, pitch, way))
    return {
      score: parted.reduce((sum, { score }) => sum + score, 0),
      cells: parted.flatMap(({ cells }) => cells),
    }
  })
  return all.reduce((best, each) => (each.score > best.score ? each : best)).cells
}

function cellsIn(
  column: readonly SheetText[],
  rows: readonly SheetRow[],
  pitch: number,
  way: number,
): Parted {
  /** For so many of its lines. */
  const best: Parted[] = [{ score: 0, cells: [] }]
  for (const [last, line] of column.entries()) {
    const { score, cells } = best[last]!
    let most: Parted = { score, cells: [...cells, { row: null, lines: [line] }] }
    let room = 0
    for (let first = last; first >= 0; first--) {
      const lines = column.slice(first, last + 1)
      if (lines.length > 1) room += (lines[0]!.y - lines[1]!.y - pitch) / line.size
      const row = rowOf(lines, rows)
      if (row === null) continue
      const isOther = !rows[row]!.heights.some((y) => isLevel(heightsOf(lines)[way]!, y, line))
      const before = best[first]!
      const score = before.score + lines.length - ROOM_WITHIN * room - (isOther ? OTHER_PLACE : 0)
      if (score > most.score) most = { score, cells: [...before.cells, { row, lines }] }
    }
    best.push(most)
  }
  return best.at(-1)!
}

/** Beside a cell, there is no other row than its own, but for those that have a text below or above it. */
function rowOf(cell: readonly SheetText[], rows: readonly SheetRow[]): number | null {
  const [top, end] = [cell[0]!, cell.at(-1)!]
  const room: Span = [Math.min(...cell.map(({ x }) => x)), Math.max(...cell.map(({ end }) => end))]
  const isBeside = (y: number) =>
    (y < top.y && y > end.y) || isLevel(y, top.y, top) || isLevel(y, end.y, end)
  const beside = rows.flatMap(({ heights, cells }, at) =>
    heights.some(isBeside) && !cells.some((other) => areBelow(other, room)) ? at : [],
  )
  const own = heightsOf(cell)
  const isOwn =
    beside.length === 1 &&
    rows[beside[0]!]!.heights.some((y) => own.some((height) => isLevel(height, y, top)))
  return isOwn ? beside[0]! : null
}
