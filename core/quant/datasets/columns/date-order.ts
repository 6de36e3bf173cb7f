import { norm } from '../../model/answers'
import type { DateOrder } from '../../model/dataset-records'
import { isMissingAnswer } from '../../model/missing-answers'
import { isDate, orderIn } from '../numbers/dates'
import { cellsOf, type SurveyTable } from '../table/survey-table'

/** `When did you join? (MM/DD/YYYY)` */
const ASKED: readonly [asked: RegExp, order: DateOrder][] = [
  [/\bmm? ?\/ ?dd?\b/i, 'month first'],
  [/\bdd? ?\/ ?mm?\b/i, 'day first'],
]

/** Dots and hyphens between numbers are nowhere written with the month first. */
const WITH_SLASHES = /^\d\d?\/\d\d?\/\d/

/** So many different days are no chance. */
const SEVERAL_DAYS = 4

/**
 * Whether all dates begin with the same number, as `3/4/2026`, `3/5/2026` … do: nobody answers only
 * on the third of each month. Whole months are written by their first day, without a time.
 */
function isOneMonth(answers: readonly string[]): boolean {
  const dates = new Set(answers.map((answer) => answer.split('/', 2).map(Number).join('/')))
  const months = new Set([...dates].map((date) => date.split('/')[0]))
  const isWhole = months.has('1') && !answers[0]?.includes(':')
  return dates.size >= SEVERAL_DAYS && months.size === 1 && !isWhole
}

/**
 * What stands first in each column's dates, `3/11/2026`, where something tells: they themselves, a
 * date of birth beside them, or that all would be of one month.
 */
export function dateOrdersOf(table: SurveyTable): (DateOrder | null)[] {
  const columns = table.columns.map((header, column) => {
    const cells = cellsOf(table, column).flatMap((cell) => cell.trim() || [])
    const isMissing = (cell: string) => isMissingAnswer(norm(cell))
    // Most columns hold no such dates, which their first answer shows.
    if (!WITH_SLASHES.test(cells.find((cell) => !isMissing(cell)) ?? '')) return null
    const dates = cells.filter(isDate)
    if (dates.length < cells.length && !cells.every((cell) => isDate(cell) || isMissing(cell)))
      return null
    const asked = `${header} ${table.questions[column] ?? ''}`
    const order =
      orderIn(dates) ??
      ASKED.find(([words]) => words.test(asked))?.[1] ??
      (table.monthFirst?.[column] || isOneMonth(dates) ? 'month first' : null)
    return { order }
  })
  const known = new Set(columns.flatMap((column) => column?.order ?? []))
  const usual = known.size === 1 ? [...known][0]! : null
  return columns.map((column) => column && (column.order ?? usual))
}
