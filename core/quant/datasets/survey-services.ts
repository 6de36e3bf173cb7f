import type { Rows } from '../../reading/tables/csv'
import { isColumnCode, norm } from '../model/answers'
import { isMissingAnswer } from '../model/missing-answers'
import { withClearOptions } from './clear-options'
import { isDate } from './dates'
import { numbersIn } from './numbers'
import { inPlainDigits } from './plain-digits'
import { withPlainNumbers } from './plain-numbers'
import { fitted, headersOf, type SurveyTable } from './survey-table'

/** `{"ImportId":"QID1"}`: how a survey platform finds its columns again. */
const IMPORT_ID = /^\{\s*"ImportId"\s*:.*\}$/s

/** Times of a page, scores and places, whatever the language of the headers. */
const WRITTEN_BY_PLATFORM = /"(?:QID\w+_(?:FIRST_CLICK|LAST_CLICK|PAGE_SUBMIT)|SC_\w+|location\w+)"/

/** Above the row of import ids, if there is one, stand the questions' texts. */
const MOST_HEADER_ROWS = 3

const isImportIds = (row: readonly string[]): boolean => {
  const filled = row.filter(Boolean)
  return filled.length > 0 && filled.every((cell) => IMPORT_ID.test(cell))
}

/** Each survey service writes other rows above the answers: codes, questions, options, ids. */
export function surveyOf([names = [], ...below]: Rows): SurveyTable {
  const rows = [names, ...inPlainDigits(below)]
  const [, second = []] = rows
  // Spreadsheets write many columns at the end that hold nothing.
  const width = rows.reduce((most, row) => Math.max(most, row.findLastIndex(Boolean) + 1), 0)
  if (hasOptionsBelow(rows)) {
    const columns = headersOf(withOptions(fitted(names, width), second))
    return {
      columns,
      ...withPlainNumbers(withClearOptions(answersFrom(rows, 2, width), width, false), columns),
      questions: columns,
      monthFirst: columns.map((_, at) => !second[at]),
    }
  }
  const columns = headersOf(fitted(names, width))
  const ids = rows.slice(0, MOST_HEADER_ROWS).findLastIndex(isImportIds)
  const hasTexts = ids < 0 && hasTextsBelow(rows, width)
  const texts = ids > 1 || hasTexts ? second : undefined
  const answers = answersFrom(rows, hasTexts ? 2 : Math.max(ids, 0) + 1, width)
  const questions = columns.map((column, at) => texts?.[at] || column)
  return {
    columns,
    ...withPlainNumbers(withClearOptions(answers, width, ids > 0), questions),
    ...(ids > 0 && {
      oneSign: columns.map((_, at) => WRITTEN_BY_PLATFORM.test(rows[ids]![at] ?? '')),
    }),
    questions,
    hasTightCommas: ids > 0,
  }
}

const answersFrom = (rows: Rows, first: number, width: number): Rows =>
  rows.slice(first).map((row) => fitted(row, width))

/**
 * Some platforms write a question once, above the first of its columns, and each
 * column's option below. That row has no respondent, as every row of answers does.
 */
function hasOptionsBelow([names = [], second = [], third]: Rows): boolean {
  const [first = ''] = names
  if (second[0] !== '' || !third?.[0]) return false
  // In another language, what stands beside the id is empty below as well.
  return (
    /^respondent ?id$/i.test(first) ||
    (/\bid\b/i.test(first) && names.length > 3 && !second.slice(0, 4).some(Boolean))
  )
}

/** So many rows tell whether the second is one of them. */
const ENOUGH_ROWS = 100

/** So many in a hundred say something else where numbers are asked for. */
const MOST_REMARKS = 0.05

/**
 * Whether the second row holds the questions' texts: words stand there in columns that hold only
 * numbers and dates further down, or below mere codes what no answer asks, or what nobody answers
 * where all others say the same few things.
 */
function hasTextsBelow([names = [], second = [], ...rows]: Rows, width: number): boolean {
  const some = rows.slice(0, ENOUGH_ROWS)
  if (some.length < 2) return false
  const isCounted = (cell: string) => isDate(cell) || numbersIn([cell]) !== null
  const isQuestion = (cell = '') => /(?:[?:？：؟\u037e]|\p{Script=Greek};)$/u.test(cell)
  let words = 0
  let questions = 0
  let apart = 0
  for (let column = 0; column < width; column++) {
    const text = second[column] ?? ''
    const answers = some
      .map((row) => row[column] ?? '')
      .filter((cell) => !isMissingAnswer(norm(cell)))
    const filled = answers.filter(Boolean)
    if (!text || filled.length < 2) continue
    if (isCounted(text)) return false
    const remarks = filled.filter((cell) => !isCounted(cell))
    const isWord = remarks.length <= MOST_REMARKS * filled.length && !isMissingAnswer(norm(text))
    if (isWord) words++
    if (!isColumnCode(names[column] ?? '')) continue
    if (isQuestion(text) && !filled.some(isQuestion)) questions++
    if (filled.includes(text)) apart = Number.NEGATIVE_INFINITY
    else if (!isWord && new Set(filled).size <= filled.length / 3) apart++
  }
  const isApart = apart > 0 && apart + words + questions > 1
  return words > 1 || isApart || questions > second.filter(Boolean).length / 2
}

/** What stands below a question with a single column. */
const NO_OPTION =
  /^(?:(?:open-ended )?response|(?:offene )?antwort|beantwortung mit offenem ende|réponse(?: ouverte)?|respuesta(?: abierta)?)$/i

function withOptions(names: readonly string[], options: readonly string[]): string[] {
  let question = ''
  return names.map((name, at) => {
    question = name || question
    const option = options[at] ?? ''
    return option && !NO_OPTION.test(option) ? `${question} - ${option}` : name
  })
}
