import type { FurtherSheets } from '../../../reading/tables/xlsx-reader'
import type { AsideRows } from '../../model/dataset-import'

/** A survey export as plain texts, whatever program wrote it. */
export interface SurveyTable {
  /** The headers, none of them blank. */
  columns: string[]
  /** The answers; every row is as long as `columns`. */
  rows: string[][]
  /** As each was asked; the header when the file doesn't say. */
  questions: string[]
  /** What stood beside the answers. */
  asides?: AsideRows[]
  /** From SPSS: a column's answer options in the order of their codes. */
  values?: (string[] | null)[]
  /** What a column's numbers stand for, where that isn't just their count from 1. */
  labels?: (Readonly<Record<string, string>> | null)[]
  /** Which columns hold numbers that a program wrote, with decimal points. */
  measured?: boolean[]
  /** Which columns hold numbers that the platform wrote: the only sign in them is the decimal one. */
  oneSign?: boolean[]
  /** Which columns hold dates that the platform wrote, always with the month first. */
  monthFirst?: boolean[]
  /** Its cells stood apart by semicolons, as where commas are decimal. */
  hasSemicolons?: boolean
  /** The workbook holds more than this, its first sheet that one sees. */
  furtherSheets?: FurtherSheets
  /** Columns that their file shows to be lists of options, however few answers they have. */
  lists?: ReadonlySet<number>
  /** Several options stand apart by a comma without a blank; with one it belongs to an option. */
  hasTightCommas?: boolean
}

/** One column's answers, in the order of the respondents. */
export const cellsOf = ({ rows }: SurveyTable, column: number): string[] =>
  rows.map((row) => row[column] ?? '')

export const headersOf = (cells: readonly string[]): string[] =>
  cells.map((cell, at) => cell.trim() || `Column ${at + 1}`)

/** A row cut or filled up to a table's width. */
export const fitted = (row: readonly string[], width: number): string[] =>
  Array.from({ length: width }, (_, at) => row[at] ?? '')

/** What stands in a row, without its empty cells. */
export const filledIn = (row: readonly string[]): string[] => row.filter(Boolean)
