import type { AnswerCount, DateSummary, NumberSummary, TextSummary } from '../model/dataset-page'

const EXAMPLES = 3
const EXAMPLE_LENGTH = 140

/** How often each text occurs, in order of first appearance. */
export function tally(texts: Iterable<string>): Map<string, number> {
  const counts = new Map<string, number>()
  for (const text of texts) counts.set(text, (counts.get(text) ?? 0) + 1)
  return counts
}

/**
 * The listed options in their order, also those that nobody chose, then other
 * answers, the most frequent first. An option counts once an answer.
 */
export function countAnswers(
  answers: readonly string[],
  values: readonly string[] = [],
  separator?: string,
): AnswerCount[] {
  const counts = separator ? countParts(tally(answers), separator) : tally(answers)
  const listed = new Set(values)
  const others = [...counts].filter(([value]) => !listed.has(value))
  return [
    ...values.map((value) => ({ value, n: counts.get(value) ?? 0 })),
    ...others
      .sort(([, a], [, b]) => b - a)
      .map(([value, n]) => ({ value, n, unlisted: true as const })),
  ]
}

function countParts(answers: ReadonlyMap<string, number>, separator: string): Map<string, number> {
  const counts = new Map<string, number>()
  for (const [answer, n] of answers)
    for (const part of new Set(answer.split(separator).map((each) => each.trim())))
      if (part) counts.set(part, (counts.get(part) ?? 0) + n)
  return counts
}

/** `1'200` and `3,5` are numbers too. */
function numberIn(answer: string): number | null {
  const plain = answer.replaceAll("'", '').replace(',', '.')
  return /^-?\d+(?:\.\d+)?$/.test(plain) ? Number(plain) : null
}

export function numbersOf(answers: readonly string[]): NumberSummary | null {
  const numbers = answers.map(numberIn).filter((number) => number !== null)
  if (numbers.length === 0) return null
  const sorted = Float64Array.from(numbers).sort()
  const half = sorted.length / 2
  return {
    min: sorted[0]!,
    max: sorted.at(-1)!,
    mean: sorted.reduce((sum, number) => sum + number, 0) / sorted.length,
    median: (sorted[Math.ceil(half) - 1]! + sorted[Math.floor(half)]!) / 2,
    other: answers.length - sorted.length,
  }
}

const YEAR_FIRST = /^(\d{4})-(\d\d)-(\d\d)(?:[ T](\d\d):(\d\d)(?::(\d\d))?)?/
const DAY_FIRST = /^(\d{1,2})[./](\d{1,2})[./](\d{2,4})(?: (\d{1,2}):(\d\d)(?::(\d\d))?)?$/

/** A date as digits that sort like time, or null. Days always stand before months. */
export function dateKey(text: string): string | null {
  const yearFirst = YEAR_FIRST.exec(text)?.slice(1)
  const dayFirst = yearFirst ? undefined : DAY_FIRST.exec(text)?.slice(1)
  if (!yearFirst && !dayFirst) return null
  const [day = '', month = '', year = '', ...time] = dayFirst ?? []
  const parts = yearFirst ?? [year.length === 2 ? `20${year}` : year, month, day, ...time]
  return parts.map((part = '') => part.padStart(2, '0')).join('')
}

export function datesOf(answers: readonly string[]): DateSummary | null {
  const dated = answers
    .map((answer) => ({ answer, key: dateKey(answer) ?? '' }))
    .filter(({ key }) => key)
  const [any] = dated
  if (!any) return null
  let first = any
  let last = any
  for (const date of dated) {
    if (date.key < first.key) first = date
    if (date.key >= last.key) last = date
  }
  return { first: first.answer, last: last.answer, other: answers.length - dated.length }
}

export function textOf(answers: readonly string[]): TextSummary {
  const distinct = new Set(answers)
  const examples = [...distinct]
    .slice(0, EXAMPLES)
    .map((text) =>
      text.length > EXAMPLE_LENGTH ? `${text.slice(0, EXAMPLE_LENGTH).trimEnd()}…` : text,
    )
  return { distinct: distinct.size, examples }
}
