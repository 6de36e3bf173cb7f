import { NOTE_SIZE } from '../across-pages'
import type { Span, WrittenCell } from './cell-texts'
import { hasEqualBlanks, isJustified } from './justified-lines'
import { cellsBetween, isHeaderOf, textOfRow } from './open-headers'
import {
  columnsAmong,
  columnsFilled,
  columnsWith,
  gapAbove,
  hasFigure,
  isBelow,
  rowSize,
  type TextRow,
} from './open-rows'

/** Of the usual gap between them. */
const FAR = 1.8

/** Rows that leave the same columns free, as far as they were read. */
export class OpenTable {
  private readonly rows: TextRow[]
  private columns: readonly Span[]
  /** How many cells the rows have that have the most. */
  private counts: number[]
  private hasFigures: boolean
  /** Below its end on a page, footnotes may stand. */
  private isEnded = false

  constructor(
    first: TextRow,
    private readonly least: number,
    /** What stands above its first row, maybe the header. */
    private readonly before: TextRow | undefined,
  ) {
    this.rows = [first]
    this.columns = columnsWith([], first)
    this.counts = [first.cells.length]
    this.hasFigures = hasFigure(first)
  }

  /** Whether the first figures stand below the row, or in it: blanks of the lines above may stand where its columns part. */
  endsAbove(row: TextRow, next: TextRow | undefined): boolean {
    if (this.hasFigures) return false
    return hasFigure(row) ? this.rows.length > 1 : row.cells.length === 2 && hasFigure(next)
  }

  /** Whether the row belongs to these, or is a footnote below them. */
  add(row: TextRow): boolean {
    // A caption may stand above the header.
    for (const header of row.isFirst ? this.rows.slice(0, 2) : []) {
      const parts = partedHeader(header, row)
      if (parts) return parts.every((part) => this.add(part))
    }
    if (row.isFirst && this.addHeader(row)) return true
    const above = this.rows.at(-1)!
    if (isLastItem(above, row)) return false
    const columns = columnsWith(this.columns, row)
    const kept = columns.filter((column) => this.columns.some((own) => isPartOfSpan(own, column)))
    const isSamePage = above.page === row.page
    // The first row may be a caption.
    const isAgain = this.rows.slice(0, 2).some((header) => isHeaderOf([header], row))
    if (
      !(isSamePage && this.isEnded) &&
      isBelow(above, row) &&
      !isJustified(row) &&
      !(this.hasFigures && !isAgain && hasEqualBlanks(row)) &&
      isWithin(this.columns, row) &&
      // A caption may reach over the columns.
      (this.rows.length > 1 || above.cells.length > 1) &&
      columns.length >= this.least &&
      // Else these are lines of a text above the first row.
      (this.hasFigures || columns.length >= Math.min(row.cells.length, this.counts[0]! + 1)) &&
      kept.length >= Math.min(this.columns.length, this.usualCells())
    ) {
      this.rows.push(row)
      this.hasFigures ||= hasFigure(row)
      this.columns = columns
      this.counts = [...this.counts, row.cells.length].sort((a, b) => b - a).slice(0, 2)
      this.isEnded = false
      return true
    }
    this.isEnded =
      isSamePage &&
      this.rows.length > 1 &&
      this.columns.length >= this.least &&
      // Its number may stand apart.
      row.cells.length <= 2 &&
      rowSize(row) < NOTE_SIZE * rowSize(above)
    return this.isEnded
  }

  /** Whether the header comes again, whose cells may stand so close that only the columns tell them apart. */
  private addHeader(row: TextRow): boolean {
    const { before } = this
    if (!before || before === this.rows[0] || textOfRow(before) !== textOfRow(row)) return false
    const [first, again] = [before, row].map(
      (header) => isBelow(before, this.rows[0]!) && cellsBetween(header, this.columns),
    )
    if (!first || !again) return false
    this.rows.unshift({ ...before, cells: first })
    this.rows.push({ ...row, cells: again })
    return true
  }

  /** As many as several rows have: the last word of a justified cell may stand far from the others. */
  private usualCells(): number {
    return this.counts[1] ?? 0
  }

  /** What stands far from its rows, and fills not all columns, is no row: a heading, or a text. */
  parts(): TextRow[][] {
    const { rows } = this
    const columns = columnsAmong(rows)
    const gaps = rows.map((row, at) => (at > 0 ? gapAbove(rows[at - 1]!, row) : null))
    const known = gaps.filter((gap) => gap !== null).sort((a, b) => a - b)
    const usual = known[Math.floor(known.length / 2)] ?? 0
    const filled = new Map(rows.map((row) => [row, columnsFilled(row, columns)]))
    const parts: TextRow[][] = [[]]
    for (const [at, row] of rows.entries()) {
      const areFull = [rows[at - 1], row].every((each) => filled.get(each!) === columns.length)
      if ((gaps[at] ?? 0) > FAR * usual && !areFull) parts.push([])
      parts.at(-1)!.push(row)
    }
    // The last words of a cell may stand alone on the next page, or below the header that comes again there.
    const isRest = (row: TextRow, above: TextRow | undefined) =>
      row.isFirst
        ? /^\p{Ll}/u.test(row.cells[0]!.text)
        : above?.isFirst && above !== rows[0] && isHeaderOf(rows, above)
    const isRow = (row: TextRow, at: number, part: readonly TextRow[]) =>
      filled.get(row)! > 1 || isRest(row, part[at - 1])
    return parts.map((part) => part.slice(part.findIndex(isRow), part.findLastIndex(isRow) + 1))
  }
}

const isLabelled = ({ cells }: TextRow): boolean => /^\s*\p{N}{1,2}[.)]\s*$/u.test(cells[0]!.text)

/** The last item of a list may stand above a table's header. */
const isLastItem = (above: TextRow, row: TextRow): boolean =>
  above.cells.length === 2 && row.cells.length > 2 && isLabelled(above) && !isLabelled(row)

const isPartOfSpan = ([left, right]: Span, [from, to]: Span): boolean => left >= from && right <= to

/** On the next page, a table may go on in another column of the text. */
const isWithin = (columns: readonly Span[], { cells }: TextRow): boolean =>
  cells[0]!.left < columns.at(-1)![1] && cells.at(-1)!.right > columns[0]![0]

/** Below a header that comes again, the rest of a row that the page's end has cut looks like more of the header. */
function partedHeader(header: TextRow, row: TextRow): TextRow[] | null {
  if (row.cells.length !== header.cells.length) return null
  const rest: WrittenCell[] = []
  for (const [at, cell] of row.cells.entries()) {
    const { text } = header.cells[at]!
    if (cell.text === text) continue
    if (cell.second === undefined || !cell.text.startsWith(`${text} `)) return null
    rest.push({ ...cell, text: cell.text.slice(text.length + 1), first: cell.second })
  }
  if (rest.length === 0) return null
  const cells = row.cells.map(({ first }, at) => ({ ...header.cells[at]!, first, last: first }))
  return [
    { ...row, cells },
    { ...row, cells: rest, isFirst: false },
  ]
}
