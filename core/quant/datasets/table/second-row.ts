import type { Rows } from '../../../reading/tables/csv'
import { isColumnCode, norm, withoutNumbering } from '../../model/answers'
import { isMissingAnswer } from '../../model/missing-answers'
import { isDate } from '../numbers/dates'
import { knownUnitOf } from '../numbers/known-units'
import { isNumber, numbersIn } from '../numbers/numbers'
import { scalesWith } from '../scales/ready-made'
import { filledIn } from './survey-table'

/**
 * Some platforms write a question once, above the first of its columns, and each
 * column's option below. That row has no respondent, as every row of answers does.
 */
export function hasOptionsBelow([names = [], second = [], third]: Rows): boolean {
  const [first = ''] = names
  if (second[0] !== '' || !third?.[0]) return false
  // In another language, what stands beside the id is empty below as well.
  return (
    /^respondent ?id$/i.test(first) ||
    (/\bid\b/i.test(first) && names.length > 3 && !second.slice(0, 4).some(Boolean))
  )
}

/**
 * By hand, people write what some columns have in common above the first of these, and their headers
 * below: no answer stands there, and nobody leaves out the headers of several columns with answers.
 */
export function hasGroupsAbove([names = [], second = [], ...rows]: Rows, width: number): boolean {
  const some = rows.slice(0, ENOUGH_ROWS)
  let below = 0
  for (let column = 0; column < width; column++) {
    const text = second[column]
    const answers = some.flatMap((row) => row[column] || [])
    if (!text || answers.length === 0) continue
    // Above ticks stand the points from 1 to 5.
    const isCounted = isNumber(text) || isDate(text)
    if (answers.includes(text) || (isCounted && answers.some((cell) => !isTick(cell)))) return false
    if (!names[column] && answers.length > 1) below++
  }
  // What numbers the respondents may stand in the upper row alone.
  const isNobody = !!names[0] && !second[0] && some.length > 2 && some.every(([first]) => first)
  return below > (isNobody ? 0 : 1)
}

const isTick = (cell: string): boolean => /^[x×✓✔☑☒]$/i.test(cell)

/** So many rows tell whether the second is one of them. */
const ENOUGH_ROWS = 100

/** `(€)`, `in kg` */
export const bareUnit = (cell: string): string => cell.replace(/^(?:in )?[([]?|[)\]]$/g, '')

/** Whether the second row says what the numbers below it are counted in, and nothing else. */
export function hasUnitsBelow([, second = [], ...rows]: Rows): boolean {
  const some = rows.slice(0, ENOUGH_ROWS)
  return (
    filledIn(second).length > 0 &&
    some.length > 1 &&
    second.every((cell, at) => {
      if (!cell) return true
      const answers = some.flatMap((row) => row[at] || [])
      return (
        knownUnitOf(`1 ${bareUnit(cell)}`) !== null &&
        answers.filter(isNumber).length > answers.length / 2
      )
    })
  )
}

/** So many in a hundred say something else where numbers are asked for. */
const MOST_REMARKS = 0.05

/**
 * Whether the second row holds the questions' texts: words stand there in columns that hold only
 * numbers and dates further down, or below mere codes what no answer asks, or a sentence that nobody
 * answers where all others say the same few things.
 */
export function hasTextsBelow([names = [], second = [], ...rows]: Rows, width: number): boolean {
  const some = rows.slice(0, ENOUGH_ROWS)
  if (some.length < 2) return false
  const isCounted = (cell: string) => isDate(cell) || numbersIn([cell]) !== null
  // Phone numbers, times and email addresses are no words either.
  const isSign = (cell: string) => /^\W*\d|@/.test(cell) || isCounted(cell)
  const isQuestion = (cell = '') => /(?:[?:？：؟\u037e]|\p{Script=Greek};)$/u.test(cell)
  let words = 0
  let questions = 0
  let apart = 0
  for (let column = 0; column < width; column++) {
    const text = withoutNumbering(second[column] ?? '')
    const answers = some
      .map((row) => row[column] ?? '')
      .filter((cell) => !isMissingAnswer(norm(cell)))
    const filled = answers.filter(Boolean)
    if (!text || filled.length < 2) continue
    if (isCounted(text)) return false
    const remarks = filled.filter((cell) => !isSign(cell))
    const isWord =
      remarks.length <= MOST_REMARKS * filled.length &&
      !isSign(text) &&
      !isMissingAnswer(norm(text))
    const name = names[column] ?? ''
    const isCode = isColumnCode(name)
    // Below "Visits" somebody answered "many"; the question itself is longer.
    if (isWord && (isCode || text.length > name.length)) words++
    if (!isCode) continue
    if (isQuestion(text) && !filled.some(isQuestion)) questions++
    if (filled.includes(text)) apart = Number.NEGATIVE_INFINITY
    else if (!isWord && saysMore(text, new Set(filled), filled.length)) apart++
  }
  const isApart = apart > 0 && apart + words + questions > 1
  const areQuestions = questions > second.filter(Boolean).length / 2
  return words > 1 || isApart || areQuestions || (words > 0 && questions > 1)
}

const wordsIn = (text: string): number => text.split(/\s+/).length

/** Fewer respondents may have left an option to the first of them. */
const ENOUGH_SAME = 12

/** Whether it goes beyond the few things that all others said, of which `Rarely` may be one. */
const saysMore = (text: string, options: ReadonlySet<string>, count: number): boolean =>
  options.size <= count / 3 &&
  (count >= ENOUGH_SAME || [...options].every((option) => wordsIn(option) < wordsIn(text))) &&
  scalesWith([text, ...options]).length === 0
