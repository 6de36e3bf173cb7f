/*
 * Guesses from a column's header and cells what type of variable it is, whether it holds personal
 * data and which options its answers have. `guessesOf` goes through a table and hands each column
 * to `guessVariable`, which sets the marks of missing answers aside before `typeOf` decides.
 * `typeOf` asks `scaleOf` and `separatorOf` on its way, and `valuesOf` uses `scaleOf` again to put
 * the options in order. Answers are compared in the form that `norm` gives them, so sets and
 * scales passed between these functions have to be in that form.
 */
import type { ColumnGuess } from '../model/dataset-import'
import type { VariableType } from '../model/dataset-records'
import { headerKey, isDate, listed, MISSING, norm } from './answers'
import { numbersIn } from './numbers'
import { piiOf } from './personal-data'
import { cellsOf, type SurveyTable } from './survey-table'

/** Facts about the response itself, which survey tools put before the answers. */
const METADATA: ReadonlySet<string> = new Set(
  listed(
    'start date, startdate, end date, enddate, recorded date, recordeddate, submitted, submitted at, submission, submission date, submission time, timestamp, date submitted, status, progress, duration, duration (in seconds), finished, distribution channel, distributionchannel, user language, userlanguage, q recaptcha score, qrecaptcha score, q recaptchascore, qrecaptchascore, network id, networkid, browser, user agent, useragent, device, operating system, operatingsystem, token, collector, completion time',
  ),
)

/**
 * The space matters: `user id` is an identifier, `paid` is not.
 */
const IDENTIFIER = /^id$|^id | id$|identifier|^#$/

/** Small whole numbers under such a header are counted, not points on a scale. */
const COUNTED = /age|how many|number|count|times|years|minutes|hours|price|amount|salary|income/

/** `00123` names something; as a number it would lose its zeros. */
const CODE = /^0\d/

/** From low to high. */
const SCALES = [
  'strongly disagree, disagree, somewhat disagree, neither agree nor disagree, neutral, somewhat agree, agree, strongly agree',
  'very dissatisfied, dissatisfied, somewhat dissatisfied, neither satisfied nor dissatisfied, neutral, somewhat satisfied, satisfied, very satisfied',
  'extremely unlikely, very unlikely, unlikely, somewhat unlikely, neither likely nor unlikely, neutral, somewhat likely, likely, very likely, extremely likely',
  'never, rarely, sometimes, often, very often, always',
  'very poor, poor, fair, average, good, very good, excellent',
  'not at all, slightly, somewhat, moderately, very, extremely',
  'very difficult, difficult, somewhat difficult, neither easy nor difficult, neutral, somewhat easy, easy, very easy',
  'not at all important, slightly important, somewhat important, moderately important, important, very important, extremely important',
].map(listed)

/**
 * The first that fits wins, so the comma is tried only where neither of the others separates.
 */
const SEPARATORS = [';', '|', ',']
const MOST_OPTIONS = 30
const SAMPLES = 3

/** The scale that all of these answers are points of; one answer alone tells nothing. */
export const scaleOf = (answers: readonly string[]): readonly string[] | null =>
  (answers.length >= 2 &&
    SCALES.find((scale) => answers.every((answer) => scale.includes(answer)))) ||
  null

/**
 * Labels in the file show that a column has fixed options, so it becomes `single` even if its
 * cells look like numbers or text. A guess of `ordinal` stays, as it says more, and so does the
 * type of a personal column.
 */
export function guessesOf(table: SurveyTable): ColumnGuess[] {
  return table.columns.map((header, column) => {
    const question = table.questions[column] ?? header
    const guess = guessVariable(header, question, cellsOf(table, column))
    const isLabelled = (table.values?.[column] ?? []).length > 0
    const isChoice = guess.type === 'ordinal' || guess.type === 'single'
    return isLabelled && !isChoice && !guess.pii ? { ...guess, type: 'single' } : guess
  })
}

export function guessVariable(
  header: string,
  question: string,
  cells: readonly string[],
): ColumnGuess {
  // Marks such as those in `MISSING` stay in `filled`, so they may turn up among the samples and
  // don't count as empty. Only `answers` and `distinct` are without them.
  const filled = cells.map((cell) => cell.trim()).filter(Boolean)
  const answers: string[] = []
  const distinct = new Set<string>()
  for (const cell of filled) {
    const form = norm(cell)
    if (MISSING.has(form)) continue
    answers.push(cell)
    distinct.add(form)
  }
  const type = typeOf(header, answers, distinct, cells.length)
  // Half or fewer are different: 5 different ones among 10 answers count as repeated, 6 don't.
  // `piiOf` is told, since options that many people share are weaker signs of a person than
  // answers given once.
  const isRepeated = answers.length > 0 && distinct.size <= answers.length / 2
  const isChoice = type === 'ordinal' || type === 'multiple' || isRepeated
  const piiReason = piiOf(header, filled, { question, isChoice })
  return {
    header,
    question,
    type,
    pii: piiReason !== null,
    piiReason,
    samples: firstDifferent(filled, SAMPLES),
    distinct: distinct.size,
    empty: cells.length - filled.length,
  }
}

/**
 * The size is checked after adding, so `most` has to be 1 or more; with 0 the loop would run
 * through all texts.
 */
function firstDifferent(texts: Iterable<string>, most: number): string[] {
  const found = new Set<string>()
  for (const text of texts) if (found.add(text).size === most) break
  return [...found]
}

/** `distinct` are the different answers after `norm`; `rows` counts the blank ones too. */
export function typeOf(
  header: string,
  answers: readonly string[],
  distinct: ReadonlySet<string>,
  rows: number,
): VariableType {
  // The first rule that fits decides, so their order is part of the result. Numbered identifiers,
  // for example, have to be caught before the numbers are.
  const key = headerKey(header)
  if (METADATA.has(key)) return 'metadata'
  if (answers.length === 0) return 'text'
  if (IDENTIFIER.test(key) && distinct.size === answers.length) return 'id'
  if (answers.every(isDate)) return 'date'
  if (scaleOf([...distinct])) return 'ordinal'
  const points = numbersIn([...distinct])
  if (points) {
    const isPoint = (n: number) => Number.isInteger(n) && n >= 0 && n <= 10
    // Answers 1, 2 and 5 are points of a scale, but under the header `Age` they are numeric. One
    // 11 among them makes the column numeric as well.
    if (points.length <= 11 && points.every(isPoint) && !COUNTED.test(key)) return 'ordinal'
    // With a code among the answers, the column goes on to the rules for words and may still end
    // as `single`.
    if (!answers.some((answer) => CODE.test(answer))) return 'numeric'
  }
  // This comes before the check for texts, because joined options are often long and varied and
  // would pass for one.
  if (separatorOf(answers, distinct)) return 'multiple'
  const long = answers.filter(({ length }) => length > 40).length
  // 21 different ones among 30 answers are varied, as 21 is more than 18; among 40 they are not.
  const isVaried = distinct.size > 20 && distinct.size > 0.6 * answers.length
  if (long > 0.3 * answers.length || isVaried) return 'text'
  // Up to 12 options are accepted in a small table, and up to 50 in one of 100 rows.
  return distinct.size <= Math.max(12, rows / 2) ? 'single' : 'text'
}

/** What stands between several options in one answer. */
export function separatorOf(
  answers: readonly string[],
  distinct: ReadonlySet<string>,
): string | null {
  const separates = (separator: string): boolean => {
    const joined = answers.filter((answer) => answer.includes(separator)).length
    // Of 50 answers at least 10 need the sign, and never fewer than 2.
    if (joined < Math.max(2, 0.2 * answers.length)) return false
    const counts = new Map<string, number>()
    for (const answer of answers)
      for (const part of answer.split(separator)) {
        const option = norm(part)
        if (option) counts.set(option, (counts.get(option) ?? 0) + 1)
        if (counts.size > MOST_OPTIONS) return false // the words of a text
      }
    const repeated = [...counts.values()].filter((count) => count > 1).length
    // Splitting has to leave fewer options than there were answers, most of them repeated. `a;b`,
    // `a`, `b;c` and `a;c` are four answers of three options, each chosen twice or more, so `;`
    // separates. `Yes, thanks` and `No, sorry` give four parts from two answers, so the comma
    // doesn't.
    return counts.size < distinct.size && repeated >= 0.6 * counts.size
  }
  return SEPARATORS.find(separates) ?? null
}

/** The answer options in their order, each as it was first written. */
export function valuesOf(
  type: VariableType,
  cells: readonly string[],
  separator: string | null,
): string[] | null {
  if (type !== 'single' && type !== 'multiple' && type !== 'ordinal') return null
  const written = new Map<string, string>()
  for (const cell of cells)
    for (const part of separator ? cell.split(separator) : [cell]) {
      const option = norm(part)
      // The first spelling stays: after `Agree`, a later `agree` adds nothing.
      if (option && !MISSING.has(option) && !written.has(option)) written.set(option, part.trim())
    }
  const options = [...written.keys()]
  const scale = scaleOf(options)
  if (scale) options.sort((a, b) => scale.indexOf(a) - scale.indexOf(b))
  const numbers = scale ? null : numbersIn(options)
  if (numbers) {
    // `numbers` matches `options` by position, which sorting in place destroys, so the pairs are
    // fixed first. By number, 10 comes after 9; as text it would come before. Options that are
    // neither a scale nor numbers stay in the order they were found.
    const order = new Map(options.map((option, at) => [option, numbers[at]!]))
    options.sort((a, b) => order.get(a)! - order.get(b)!)
  }
  return options.map((option) => written.get(option)!)
}

/** SPSS knows the options of a question, also those that nobody chose. */
export const labelled = (
  type: VariableType,
  labels: readonly string[] | null | undefined,
  found: string[] | null,
): string[] | null =>
  labels && labels.length > 0 && (type === 'single' || type === 'ordinal')
    ? [...labels, ...(found ?? []).filter((option) => !labels.includes(option))]
    : found
