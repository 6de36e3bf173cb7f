import { clip } from '../../../base/text'
import type { Rows } from '../../../reading/tables/csv'
import type { AsideKind, AsideRows } from '../../model/dataset-import'
import { isDate } from '../numbers/dates'
import { isNumber } from '../numbers/numbers'
import { type LoneHeading, loneHeading } from './lone-heading'
import {
  areSums,
  FEWEST_SUMMED,
  isFurtherFigure,
  isNameOfFurther,
  isNameOfSums,
} from './spreadsheet-sums'
import { filledIn } from './survey-table'

/** Nobody works by hand on longer tables. */
const MOST_ROWS = 10_000
/** A title, a date and a remark. */
const MOST_ABOVE = 4
/** The sum, the mean and the like. */
const MOST_BELOW = 6
/** Fewer numbers may stand in one column by chance. */
const ENOUGH = 8

/** As much of such rows as tells which they are. */
export const asideText = (rows: Rows): string => clip(rows.flatMap(filledIn).join(' · '), 80)

/**
 * A table without the title above it and the sums below, which people add in a spreadsheet. Some may
 * be a respondent's after all: the researcher is told of each, and `asAnswers` stay.
 */
export function partedTable(
  rows: Rows,
  asAnswers: readonly AsideKind[],
): { rows: Rows; asides: AsideRows[]; heading?: LoneHeading } {
  const start = headerRow(rows)
  const notes = firstNote(rows.slice(start)) + start
  const figures = firstSums(rows.slice(start, notes)) + start
  const sums = figures < notes && isNameOfSums(rows[figures - 1] ?? []) ? figures - 1 : figures
  const asides: AsideRows[] = []
  const kept = rows.slice(start, sums)
  const heading = start > 0 ? loneHeading(rows.slice(start - 1, sums)) : undefined
  const titles = rows.slice(0, heading ? start - 1 : start)
  if (titles.length > 0) asides.push({ kind: 'title', text: asideText(titles) })
  if (sums < notes) asides.push({ kind: 'figures', text: asideText(rows.slice(sums, notes)) })
  if (notes < rows.length) asides.push({ kind: 'notes', text: asideText(rows.slice(notes)) })
  if (asAnswers.includes('title')) kept.unshift(...rows.slice(0, start))
  if (asAnswers.includes('figures')) kept.push(...rows.slice(sums, notes))
  if (asAnswers.includes('notes')) kept.push(...rows.slice(notes))
  return { rows: kept, asides, ...(!asAnswers.includes('title') && { heading }) }
}

/** `Source: paper forms`, `注：…`, `* without children`, `n = valid answers`, `1 = very good` */
const NOTE =
  /^[*†※]|^(?:\p{L}{2,20}(?: \p{L}{2,20})?|\p{Script=Han})[ \u00a0]?[:：]\s*\S|^[\p{L}\d][\p{L}\d-]{0,3} ?[=＝] ?\S/u

/** `P07`, `TN-12` */
const CODE = /^\S*\d$/

/** Fewer answers each may be all that somebody gave. */
const MANY_ANSWERS = 2

/**
 * Where notes on the table begin below it; behind the last row where there are none. Each stands alone
 * in its row, among numbers or with a word for what it is: a name alone is somebody who didn't answer.
 */
function firstNote(rows: Rows): number {
  if (rows.length > MOST_ROWS) return rows.length
  const respondents = rows.slice(1).filter((row) => filledIn(row).length > 1)
  const isNote = (row: readonly string[]) => {
    const [text = '', ...others] = filledIn(row)
    if (others.length > 0) return false
    const column = row.indexOf(text)
    const answers = respondents.flatMap((answer) => answer[column] || [])
    const isCounted = (cell: string) => CODE.test(cell) || isNumber(cell) || isDate(cell)
    return (
      (NOTE.test(text) && !answers.some((answer) => NOTE.test(answer))) ||
      (answers.length >= ENOUGH &&
        !isCounted(text) &&
        / \S+ /.test(text) &&
        answers.every(isCounted))
    )
  }
  let first = rows.length
  while (first > rows.length - MOST_BELOW && first > 2 && isNote(rows[first - 1]!)) first--
  const filled = rows.slice(1, first).reduce((sum, row) => sum + filledIn(row).length, 0)
  return filled >= MANY_ANSWERS * (first - 1) ? first : rows.length
}

/** Titles stand alone in their rows, and the headers below them are words. */
function headerRow(rows: Rows): number {
  const first = rows.findIndex((row) => filledIn(row).length > 1)
  const [names = [], below = []] = rows.slice(Math.max(0, first))
  // What groups some columns stands above their headers.
  const joined = Array.from(below, (cell, column) => cell || (names[column] ?? ''))
  const areHeaders = isHeaders(names) || isHeaders(joined)
  return first > 0 && first <= MOST_ABOVE && areHeaders ? first : 0
}

function isHeaders(row: readonly string[]): boolean {
  const headers = filledIn(row)
  return (
    headers.length > 2 &&
    new Set(headers).size > headers.length / 2 &&
    !headers.some((cell) => isNumber(cell) || isDate(cell))
  )
}

/** Where the sums begin; behind the last row where there are none. */
function firstSums(rows: Rows): number {
  if (rows.length > MOST_ROWS) return rows.length
  for (let at = Math.max(FEWEST_SUMMED + 1, rows.length - MOST_BELOW); at < rows.length; at++) {
    const answers = rows.slice(1, at)
    const [sums = [], ...others] = rows.slice(at)
    // "Max" alone may be somebody; nobody else stands beside "Min" and "Max".
    const areNamed = others.length > 0 && isNameOfFurther(sums)
    if (
      (areNamed || areSums(sums, answers)) &&
      others.every((row) => isFurtherFigure(row, answers))
    )
      return at
  }
  return rows.length
}
