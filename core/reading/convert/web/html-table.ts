import type { Rows } from '../../tables/csv'
import { TableGrid } from '../../tables/table-grid'
import { partedText } from './html-apart'
import { htmlAttribute } from './html-tokens'

/** A table of a web page while it is read. */
export class HtmlTable {
  /** The pieces of the open cell's text. */
  cell: string[] | null = null
  private readonly grid = new TableGrid()
  private isInRow = false
  /** The attributes of the cell. */
  private attributes = ''
  /** Tables open within the cell; their text is the cell's. */
  private inner = 0

  /**
   * Takes its tags in turn, and tells whether the table ended. Rows and cells also end where the next
   * begins, as their end tags may be left out.
   */
  tag(name: string, isStart: boolean, attributes: string): boolean {
    if (name === 'table' && (isStart || this.inner > 0)) {
      this.inner += isStart ? 1 : -1
      this.cell?.push(' ')
    } else if (this.inner > 0) this.cell?.push(' ')
    else if (name === 'table') return true
    else if (name === 'tr') {
      this.endRow()
      this.isInRow = isStart
    } else {
      this.endCell()
      if (isStart) this.cell = []
      this.attributes = attributes
    }
    return false
  }

  /** Of the whole table, at its end. */
  rows(): Rows {
    this.endRow()
    return this.grid.rows.filter((row) => row.length > 0)
  }

  private endCell(): void {
    if (!this.cell) return
    const text = partedText(this.cell.join('')).replace(/\s+/g, ' ').trim()
    if (this.attributes) this.grid.add(text, this.span('colspan'), this.span('rowspan'))
    else this.grid.add(text)
    this.isInRow = true
    this.cell = null
  }

  private endRow(): void {
    this.endCell()
    if (this.isInRow) this.grid.endRow()
    this.isInRow = false
  }

  private span(name: string): number {
    return Number.parseInt(htmlAttribute(this.attributes, name), 10)
  }
}
