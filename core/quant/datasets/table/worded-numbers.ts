import type { Rows } from '../../../reading/tables/csv'
import { norm } from '../../model/answers'
import { isMissingAnswer } from '../../model/missing-answers'
import { countsOf } from '../numbers/answer-counts'
import { ASKS_HOW_MANY, SAYS_NONE } from '../numbers/how-many'
import { numbersIn } from '../numbers/numbers'
import { remarksAmong } from '../numbers/remarks'
import { withoutSharedUnits } from '../numbers/shared-units'
import { scalePointIn } from '../options/option-order'
import { piiOf } from '../private/personal-data'
import type { SurveyTable } from './survey-table'

/** By the cells that hold words: the number each stands for, and its words. */
type Worded = ReadonlyMap<string, { number: string; words: string }>

/**
 * Makes numbers of `0 - Not at all likely` and, where things are counted, of "None". The words go into
 * the data dictionary, from which each such cell can be told again.
 */
export function withNumbersAlone(
  rows: Rows,
  questions: readonly string[],
): Pick<SurveyTable, 'rows' | 'labels'> {
  const worded = questions.map(
    (question, column) => noneOf(rows, column, question) ?? endsOf(rows, column),
  )
  if (!worded.some(Boolean)) return { rows }
  return {
    rows: rows.map((row) => row.map((cell, column) => worded[column]?.get(cell)?.number ?? cell)),
    labels: worded.map(
      (cells) =>
        cells &&
        Object.fromEntries([...cells.values()].map(({ number, words }) => [number, words])),
    ),
  }
}

/** Who has "None" of what is counted has 0, however it is written; elsewhere it may be no answer. */
function noneOf(rows: Rows, column: number, question: string): Worded | null {
  if (!ASKS_HOW_MANY.test(question)) return null
  const cells = countsOf(rows.flatMap((row) => row[column] || []))
  const none = [...cells.keys()].filter((cell) => SAYS_NONE.test(norm(cell)))
  for (const cell of cells.keys())
    if (none.includes(cell) || isMissingAnswer(norm(cell))) cells.delete(cell)
  const remarks = remarksAmong(cells)
  const others = [...cells.keys()].filter((cell) => !remarks.has(cell))
  if (none.length === 0 || others.length === 0 || !numbersIn(withoutSharedUnits(others)))
    return null
  return new Map(none.map((cell) => [cell, { number: '0', words: none[0]! }]))
}

/**
 * Some platforms write words beside the ends of a scale, and few or none between them. Each number then
 * stands with the same words, or without any, in every answer; all else is a respondent's remark.
 */
function endsOf(rows: Rows, column: number): Worded | null {
  const seen = new Set<string>()
  const counts = new Set<number>()
  const worded = new Map<string, { number: string; words: string }>()
  for (const row of rows) {
    const cell = row[column]
    if (!cell || seen.has(cell)) continue
    seen.add(cell)
    const point = scalePointIn(cell)
    if (!point && isMissingAnswer(norm(cell))) continue
    if (!point || counts.has(point.count)) return null
    counts.add(point.count)
    if (point.label) worded.set(cell, { number: String(point.count), words: point.label })
  }
  const [first, last] = [Math.min(...counts), Math.max(...counts)]
  const numbers = [...worded.values()].map(({ number }) => Number(number))
  const isScale = numbers.includes(first) || numbers.includes(last)
  const hasOnlyEnds = numbers.every((number) => number === first || number === last)
  const isMostlyBare =
    worded.size < counts.size && (hasOnlyEnds || worded.size < (last - first + 1) / 2)
  // The dictionary goes into the Workspace: an address stays in its cell, where it is found.
  return isScale && isMostlyBare && !piiOf('', [...worded.keys()]) ? worded : null
}
