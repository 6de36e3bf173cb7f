import type { PageRules, Rule } from '../drawn/drawn-rules'
import type { PdfItem } from '../drawn/pdf-item'

export interface PageBox {
  left: number
  bottom: number
  right: number
  top: number
}

/** In rows and columns of its table, from the top and the left. */
export interface GridCell extends PageBox {
  row: number
  column: number
  rows: number
  columns: number
}

export interface RuledGrid extends PageBox {
  /** Where its columns meet, with both ends. */
  columns: readonly number[]
  /** Whether lines stand there; else its texts alone show that it is a table. */
  hasColumnsDrawn: boolean
  cells: readonly GridCell[]
}

export type PagePlace = readonly [x: number, y: number]

/** Where most of a text's letters stand, which may hang out a little. */
export const middleOf = ({ x, y, width, size }: PdfItem): PagePlace => [x + width / 2, y + size / 4]

/** Without taking the place apart, which lasts ten times as long: large tables ask this millions of times. */
export const liesIn = (box: PageBox, place: PagePlace): boolean =>
  place[1] > box.bottom && place[1] < box.top && place[0] > box.left && place[0] < box.right

export const gridAt = (grids: readonly RuledGrid[], place: PagePlace): RuledGrid | undefined =>
  grids.find((grid) => liesIn(grid, place))

export const cellAt = (grids: readonly RuledGrid[], place: PagePlace): GridCell | null =>
  gridAt(grids, place)?.cells.find((cell) => liesIn(cell, place)) ?? null

/** In points: lines that end so near to each other meet. */
export const NEAR = 3
/** No cell is narrower. */
const NARROWEST = 5
/** More of them are a map, or squared paper. */
const MOST_RULES = 3000
const MOST_CELLS = 20_000

/**
 * The tables that a page's lines part in cells, and the level lines that belong to none: a frame around one text is no
 * table.
 */
export function gridsOf({ level, upright }: PageRules): { grids: RuledGrid[]; others: Rule[] } {
  if (level.length + upright.length > MOST_RULES) return { grids: [], others: [] }
  const grids: RuledGrid[] = []
  const others = new Set(level)
  for (const group of connected(level, upright)) {
    const grid = gridOf(group)
    if (grid) grids.push(grid)
    if (grid || group.level.length <= 2) for (const rule of group.level) others.delete(rule)
  }
  return {
    // A page may itself be laid out in a table.
    grids: grids.filter((grid) => !grids.some((other) => other !== grid && isInside(other, grid))),
    others: [...others],
  }
}

const isInside = (inner: PageBox, outer: PageBox): boolean =>
  inner.left > outer.left - NEAR &&
  inner.right < outer.right + NEAR &&
  inner.bottom > outer.bottom - NEAR &&
  inner.top < outer.top + NEAR

/** In points: web pages leave as much between cells, each with a border of its own. */
const BETWEEN_CELLS = 4.5

const meet = (level: Rule, upright: Rule): boolean =>
  upright.at > level.from - BETWEEN_CELLS &&
  upright.at < level.to + BETWEEN_CELLS &&
  level.at > upright.from - BETWEEN_CELLS &&
  level.at < upright.to + BETWEEN_CELLS

/** The lines that meet each other. */
function connected(level: readonly Rule[], upright: readonly Rule[]): PageRules[] {
  const groups: PageRules[] = []
  const [levelLeft, uprightLeft] = [new Set(level), new Set(upright)]
  for (const first of upright) {
    if (!uprightLeft.delete(first)) continue
    const group: PageRules = { level: [], upright: [first] }
    for (let [l, u] = [0, 0]; l < group.level.length || u < group.upright.length; ) {
      const next = group.upright[u]
      if (next) {
        u++
        for (const each of levelLeft)
          if (meet(each, next) && levelLeft.delete(each)) group.level.push(each)
      } else {
        const line = group.level[l++]!
        for (const each of uprightLeft)
          if (meet(line, each) && uprightLeft.delete(each)) group.upright.push(each)
      }
    }
    groups.push(group)
  }
  return groups
}

/** Without those that are too near to the one before them. */
export function apart(places: readonly number[], least: number): number[] {
  const kept: number[] = []
  for (const place of places.toSorted((a, b) => a - b))
    if (kept.length === 0 || place - kept.at(-1)! > least) kept.push(place)
  return kept
}

/** Where lines end, on one side: the edge of a text's background may touch one of them, and reach further. */
function outmost(places: readonly number[], way: 1 | -1): number {
  const sorted = places.toSorted((a, b) => way * (a - b))
  const shared = sorted.find((place, at) => Math.abs((sorted[at + 1] ?? Infinity) - place) < NEAR)
  return (sorted.length > 2 && shared) || sorted[0]!
}

/** Some tables have no line on their left and right, or at their top and end. */
function gridOf({ level, upright }: PageRules): RuledGrid | null {
  if (level.length === 0) return null
  const ends = (rules: readonly Rule[]) => [
    outmost(
      rules.map(({ from }) => from),
      1,
    ),
    outmost(
      rules.map(({ to }) => to),
      -1,
    ),
  ]
  const columns = apart([...upright.map(({ at }) => at), ...ends(level)], NARROWEST)
  const rows = apart([...level.map(({ at }) => at), ...ends(upright)], NARROWEST).reverse()
  if (columns.length < 3 || rows.length < 2 || columns.length * rows.length > MOST_CELLS)
    return null
  const cells = cellsOf({ level, upright }, columns, rows)
  const isRuledTable = cells.some((cell) =>
    cells.some((other) => other.row === cell.row && other !== cell),
  )
  if (!isRuledTable) return null
  return {
    left: columns[0]!,
    right: columns.at(-1)!,
    top: rows[0]!,
    bottom: rows.at(-1)!,
    columns,
    hasColumnsDrawn: true,
    cells,
  }
}

/** Places that no line parts are one cell. */
function cellsOf(
  { level, upright }: PageRules,
  columns: readonly number[],
  rows: readonly number[],
): GridCell[] {
  const isDrawn = (rules: readonly Rule[], at: number, from: number, to: number) =>
    rules.some((rule) => {
      const middle = (from + to) / 2
      return Math.abs(rule.at - at) < NARROWEST && rule.from < middle && rule.to > middle
    })
  const cells: GridCell[] = []
  const taken = new Set<string>()
  for (let row = 0; row < rows.length - 1; row++)
    for (let column = 0; column < columns.length - 1; column++) {
      if (taken.has(`${row} ${column}`)) continue
      let [lastRow, lastColumn] = [row, column]
      while (
        lastColumn < columns.length - 2 &&
        !taken.has(`${row} ${lastColumn + 1}`) &&
        !isDrawn(upright, columns[lastColumn + 1]!, rows[row + 1]!, rows[row]!)
      )
        lastColumn++
      while (
        lastRow < rows.length - 2 &&
        !isDrawn(level, rows[lastRow + 1]!, columns[column]!, columns[lastColumn + 1]!)
      )
        lastRow++
      for (let y = row; y <= lastRow; y++)
        for (let x = column; x <= lastColumn; x++) taken.add(`${y} ${x}`)
      cells.push({
        row,
        column,
        rows: lastRow - row + 1,
        columns: lastColumn - column + 1,
        left: columns[column]!,
        right: columns[lastColumn + 1]!,
        top: rows[row]!,
        bottom: rows[lastRow + 1]!,
      })
    }
  return cells
}

/** The next column of a page stands on the left where that is read from the right. */
export const isBeside = (one: PageBox, other: PageBox): boolean =>
  other.left > one.right - NEAR || other.right < one.left + NEAR

/** In points: where no line shows it, columns part anywhere between their texts. */
const BETWEEN_TEXTS = 30

export function haveSameColumns(one: RuledGrid, other: RuledGrid): boolean {
  const most = one.hasColumnsDrawn && other.hasColumnsDrawn ? NEAR : BETWEEN_TEXTS
  return (
    one.columns.length === other.columns.length &&
    Math.abs(one.right - one.left - other.right + other.left) < 2 * NEAR &&
    one.columns.every(
      (at, index) => Math.abs(at - one.left - other.columns[index]! + other.left) < most,
    )
  )
}
