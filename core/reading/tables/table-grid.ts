import { checkLimit, DOCUMENT_LIMITS } from '../limits'
import type { Rows } from './csv'

/** As browsers do: a span is no reason to fill the memory. */
const WIDEST_SPAN = 1000

/**
 * A table being read whose cells can cover several columns and rows. What a
 * cell covers stays empty, so that the values behind it keep their headings.
 */
export class TableGrid {
  readonly rows: Rows = []
  private row: string[] = []
  private column = 0
  /** Of each column that a cell above covers, the number of the row where that ends. */
  private readonly coveredTo: number[] = []
  private filled = 0

  /** Leaves columns out. */
  skip(columns: number): void {
    this.column += spanOf(columns)
  }

  add(text: string, columns = 1, rows = 1): void {
    const number = this.rows.length
    while (this.coveredTo[this.column]! > number) this.column++
    const end = this.column + Math.max(1, spanOf(columns))
    this.filled += (rows > 1 ? end : this.column + 1) - this.row.length
    checkLimit(this.filled, DOCUMENT_LIMITS.cells)
    while (this.row.length < this.column) this.row.push('')
    this.row.push(text)
    if (rows > 1) for (let at = this.column; at < end; at++) this.coveredTo[at] = number + rows
    this.column = end
  }

  endRow(): void {
    this.rows.push(this.row)
    this.row = []
    this.column = 0
  }
}

const spanOf = (columns: number): number => Math.min(WIDEST_SPAN, Math.max(0, columns || 0))
