import { norm } from '../../model/answers'
import {
  isMissingAnswer,
  isNoAnswer,
  MISSING_CODES,
  missingCodesAmong,
} from '../../model/missing-answers'
import { countsOf } from '../numbers/answer-counts'
import { remarksAmong } from '../numbers/remarks'

/** One column's answers: each different one by its form, as it was first written. */
export interface GivenAnswers {
  written: ReadonlyMap<string, string>
  /** The forms of those that one respondent alone gave. */
  once: ReadonlySet<string>
  count: number
  /** Those that say nothing, written the same way. "None" or "Not sure" may still be a point. */
  asides: ReadonlyMap<string, string>
  /** What a few wrote in place of a number or a date, and codes that could be numbers, as -77. */
  remarks: readonly string[]
}

/** The same with all that stands in the column. */
export interface ColumnAnswers extends GivenAnswers {
  /** The cells that aren't blank, trimmed. */
  filled: string[]
  /** Those that are no missing answers, nor remarks. */
  answers: string[]
}

export function answersIn(cells: readonly string[]): ColumnAnswers {
  const filled = cells.map((cell) => cell.trim()).filter(Boolean)
  const counts = countsOf(filled)
  const codes = missingCodesAmong(counts.keys())
  const written = new Map<string, string>()
  const once = new Set<string>()
  const missing = new Set<string>()
  const asides = new Map<string, string>()
  const told: string[] = []
  const left = new Set<string>()
  for (const [cell, n] of counts) {
    const form = norm(cell)
    if (missing.has(form)) {
      left.add(cell)
      continue
    }
    if (!written.has(form) && (codes.has(form) || isMissingAnswer(form))) {
      missing.add(form)
      left.add(cell)
      if (isNoAnswer(form)) asides.set(form, cell)
      else if (!MISSING_CODES.has(form)) told.push(cell)
      continue
    }
    if (written.has(form) || n > 1) once.delete(form)
    else once.add(form)
    if (!written.has(form)) written.set(form, cell)
  }
  for (const cell of left) counts.delete(cell)
  for (const remark of remarksAmong(counts)) {
    written.delete(norm(remark))
    left.add(remark)
    told.push(remark)
  }
  const answers = left.size > 0 ? filled.filter((cell) => !left.has(cell)) : filled
  return { filled, answers, written, once, count: answers.length, asides, remarks: told }
}
