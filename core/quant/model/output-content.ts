import type { QuantValue } from './figure-text'

export interface OutputTable {
  columns: string[]
  /** The first ones, as R wrote their cells. */
  rows: string[][]
  /** How many rows follow. */
  more: number
}

/** What there is to show of a Quant Result, by its kind. */
export interface OutputContent {
  /** A chart's; absent when it is too large to show. */
  svg?: string
  /** A chart's. */
  png?: Uint8Array
  table?: OutputTable
  value?: QuantValue
}
