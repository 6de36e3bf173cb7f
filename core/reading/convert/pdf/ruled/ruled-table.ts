import type { PdfItem } from '../drawn/pdf-item'
import type { ToldRow } from '../told/told-parts'
import type { GridCell, RuledGrid } from './ruled-grids'

export interface RuledCell {
  /** Two cells are one where a page's end has cut it. */
  id: string
  place: GridCell
  items: readonly PdfItem[]
}

/** With its cells in the order in which they are read. */
export interface RuledRow {
  told: ToldRow
  cells: RuledCell[]
}

export interface RuledTable {
  grid: RuledGrid
  rows: RuledRow[]
}

/** A page's texts, with its tables among them. */
export type PagePart = PdfItem | RuledTable

export const isRuledTable = (part: PagePart): part is RuledTable => 'rows' in part
export const isPageText = (part: PagePart): part is PdfItem => !isRuledTable(part)
