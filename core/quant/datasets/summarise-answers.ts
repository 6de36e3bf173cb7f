import { comparePlain } from '../../base/text'
import { inDigits, isDate, isNoAnswer, norm } from '../model/answers'
import type { AnswerCount, DateSummary, NumberSummary, TextSummary } from '../model/dataset-page'
import type { DecimalSign } from '../model/dataset-records'
import { numberReader } from './numbers'

const EXAMPLES = 3
const EXAMPLE_LENGTH = 140

/** How often each different answer was given, in order of first appearance. */
export type Answers = ReadonlyMap<string, number>

export const countOf = (answers: Answers): number => {
  let count = 0
  for (const n of answers.values()) count += n
  return count
}

/**
 * The listed options in their order, also those that nobody chose, then other
 * answers, the most frequent first. An option counts once an answer.
 */
export function countAnswers(
  answers: Answers,
  values: readonly string[] = [],
  separator?: string,
): AnswerCount[] {
  const counts = separator ? countParts(answers, separator) : answers
  const listed = new Set(values)
  const others = [...counts].filter(([value]) => !listed.has(value))
  return [
    ...values.map((value) => ({ value, n: counts.get(value) ?? 0 })),
    ...others
      .sort(([, a], [, b]) => b - a)
      // "Prefer not to say" is no point of a scale, but nothing odd either.
      .map(([value, n]) => ({
        value,
        n,
        ...(!isNoAnswer(norm(value)) && { unlisted: true as const }),
      })),
  ]
}

function countParts(answers: Answers, separator: string): Answers {
  const counts = new Map<string, number>()
  for (const [answer, n] of answers)
    for (const part of new Set(answer.split(separator).map((each) => each.trim())))
      if (part) counts.set(part, (counts.get(part) ?? 0) + n)
  return counts
}

export function numbersOf(answers: Answers, decimal?: DecimalSign): NumberSummary | null {
  const read = numberReader(answers.keys(), decimal)
  const given = [...answers].flatMap(([answer, n]) => {
    const number = read(answer)
    return number === null ? [] : [{ number, n }]
  })
  if (given.length === 0) return null
  const sorted = new Float64Array(given.reduce((count, { n }) => count + n, 0))
  let filled = 0
  for (const { number, n } of given) {
    sorted.fill(number, filled, filled + n)
    filled += n
  }
  sorted.sort()
  const half = sorted.length / 2
  return {
    min: sorted[0]!,
    max: sorted.at(-1)!,
    mean: sorted.reduce((sum, number) => sum + number, 0) / sorted.length,
    median: (sorted[Math.ceil(half) - 1]! + sorted[Math.floor(half)]!) / 2,
    other: countOf(answers) - sorted.length,
  }
}

const YEAR_FIRST = /^(\d{4})[-/](\d\d?)[-/](\d\d?)(?!\d)/
const DAY_FIRST = /^(\d\d?)[./](\d\d?)[./](\d{2,4})(?!\d)/
const TIME = /[ T](\d\d?):(\d\d)(?::(\d\d))?(?:.*?\b([ap])\.?m\b)?/i

/** Whether these can only be meant so: `1/15/2024`. */
function isMonthFirst(answers: Iterable<string>): boolean {
  let isFound = false
  for (const answer of answers) {
    const [, first, second] = (isDate(answer) && DAY_FIRST.exec(answer)) || []
    if (Number(first) > 12) return false
    if (Number(second) > 12) isFound = true
  }
  return isFound
}

const isInCalendar = ([year = 0, month = 0, day = 0]: number[]): boolean =>
  month >= 1 && month <= 12 && day >= 1 && day <= new Date(Date.UTC(year, month, 0)).getUTCDate()

/** A date as digits that sort like time, or null. Days stand before months. */
export function dateKey(answer: string): string | null {
  const text = inDigits(answer)
  const yearFirst = YEAR_FIRST.exec(text)?.slice(1)
  const dayFirst = isDate(text) ? DAY_FIRST.exec(text)?.slice(1) : undefined
  if (!yearFirst && !dayFirst) return null
  const [day = '', month = '', year = ''] = dayFirst ?? []
  const date = yearFirst ?? [year.length === 2 ? `20${year}` : year, month, day]
  if (!isInCalendar(date.map(Number))) return null
  const [, hours = '', minutes = '', seconds = '', half] = TIME.exec(text) ?? []
  const hour = half ? (Number(hours) % 12) + (half.toLowerCase() === 'p' ? 12 : 0) : hours
  return [...date, `${hour}`, minutes, seconds].map((part) => part.padStart(2, '0')).join('')
}

export function datesOf(answers: Answers): DateSummary | null {
  const dates: { answer: string; key: string }[] = []
  const monthFirst = isMonthFirst(answers.keys())
  let other = 0
  for (const [answer, n] of answers) {
    const key = dateKey(
      monthFirst ? answer.replace(/^(\d\d?)([./])(\d\d?)(?=[./])/, '$3$2$1') : answer,
    )
    if (key) dates.push({ answer, key })
    else other += n
  }
  dates.sort((a, b) => comparePlain(a.key, b.key))
  const [first] = dates
  const last = dates.at(-1)
  return first && last ? { first: first.answer, last: last.answer, other } : null
}

export function summariseText(answers: Answers): TextSummary {
  const examples = [...answers.keys()]
    .slice(0, EXAMPLES)
    .map((text) =>
      text.length > EXAMPLE_LENGTH ? `${text.slice(0, EXAMPLE_LENGTH).trimEnd()}…` : text,
    )
  return { distinct: answers.size, examples }
}
