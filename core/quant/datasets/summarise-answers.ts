import { norm } from '../model/answers'
import type { AnswerCount, NumberSummary, TextSummary } from '../model/dataset-page'
import type { DecimalSign } from '../model/dataset-records'
import { isNoAnswer } from '../model/missing-answers'
import { type AnswerCounts, countOf } from './numbers/answer-counts'
import { numberReader } from './numbers/numbers'

const EXAMPLES = 3
const EXAMPLE_LENGTH = 140

/**
 * The listed options in their order, also those that nobody chose, then other
 * answers, the most frequent first. An option counts once an answer; whoever types
 * forms in by hand writes `yes` for `Yes`. The R helper's `.qm_options` does the same.
 */
export function countAnswers(
  answers: AnswerCounts,
  values: readonly string[] = [],
  separator?: string,
): AnswerCount[] {
  const listed = new Set(values)
  const options = new Map(values.map((value) => [norm(value), value]))
  const optionOf = (answer: string) =>
    listed.has(answer) ? answer : (options.get(norm(answer)) ?? answer)
  const counts = new Map<string, number>()
  for (const [answer, n] of answers) {
    const parts = separator ? answer.split(separator).map((part) => part.trim()) : [answer]
    for (const option of new Set(parts.filter(Boolean).map(optionOf)))
      counts.set(option, (counts.get(option) ?? 0) + n)
  }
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

export function numbersOf(
  answers: AnswerCounts,
  decimal?: DecimalSign,
  units?: readonly string[],
): NumberSummary | null {
  const read = numberReader(answers.keys(), decimal, units)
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

export function summariseText(answers: AnswerCounts): TextSummary {
  const examples = [...answers.keys()]
    .slice(0, EXAMPLES)
    .map((text) =>
      text.length > EXAMPLE_LENGTH ? `${text.slice(0, EXAMPLE_LENGTH).trimEnd()}…` : text,
    )
  return { distinct: answers.size, examples }
}
