/** A cell with the place of its text, if it has any. */
export interface PlacedCell {
  text: string
  columns: number
  rows: number
  x?: number
  end?: number
}

/** The columns of a row being placed; those that a cell above covers are left out. */
class RowColumns {
  column = 0

  constructor(
    private readonly covered: Map<number, number>,
    private readonly row: number,
  ) {
    this.leaveCovered()
  }

  add({ columns, rows }: PlacedCell): void {
    for (const end = this.column + columns; this.column < end; this.column++)
      if (rows > 1) this.covered.set(this.column, this.row + rows)
    this.leaveCovered()
  }

  private leaveCovered(): void {
    while ((this.covered.get(this.column) ?? 0) > this.row) this.column++
  }
}

const EMPTY: PlacedCell = { text: '', columns: 1, rows: 1 }

/**
 * The cells of each row, with those that the file doesn't tell of: browsers leave out the empty ones, and all behind
 * them would stand in another column. Where the texts of whole rows stand shows which ones they are.
 */
export function withEmptyCells(
  rows: readonly (readonly PlacedCell[])[],
): readonly (readonly PlacedCell[])[] {
  const covered = new Map<number, number>()
  const places = rows.map((cells, row) => {
    const columns = new RowColumns(covered, row)
    const starts = cells.map((cell) => {
      const start = columns.column
      columns.add(cell)
      return start
    })
    return { starts, width: columns.column }
  })
  const width = Math.max(...places.map((place) => place.width))
  if (places.every((place) => place.width === width)) return rows
  const texts = Array.from({ length: width }, () => ({ x: Number.POSITIVE_INFINITY, end: 0 }))
  for (const [row, cells] of rows.entries())
    for (const [at, { columns, x, end }] of cells.entries()) {
      if (places[row]!.width < width || columns > 1 || x === undefined) continue
      const text = texts[places[row]!.starts[at]!]!
      text.x = Math.min(text.x, x)
      text.end = Math.max(text.end, end!)
    }
  const gapTo = ({ x = 0, end = 0 }: PlacedCell, column: number): number =>
    Math.max(0, x - texts[column]!.end, texts[column]!.x - end)
  covered.clear()
  return rows.map((cells, row) => {
    const columns = new RowColumns(covered, row)
    let missing = width - places[row]!.width
    return cells.flatMap((cell) => {
      const before: PlacedCell[] = []
      if (cell.x !== undefined) {
        const near = Array.from({ length: missing + 1 }, (_, at) =>
          gapTo(cell, columns.column + at),
        )
        const empty = near.indexOf(Math.min(...near))
        for (; before.length < empty; missing--) {
          before.push(EMPTY)
          columns.add(EMPTY)
        }
      }
      columns.add(cell)
      return [...before, cell]
    })
  })
}
