import type { Rows } from '../../../reading/tables/csv'
import { isColumnCode, norm, withoutNumbering } from '../../model/answers'
import type { AsideKind } from '../../model/dataset-import'
import { isMissingAnswer } from '../../model/missing-answers'
import { isDate } from '../numbers/dates'
import { unitOf } from '../numbers/known-units'
import { isNumber, numbersIn } from '../numbers/numbers'
import { inPlainDigits } from '../numbers/plain-digits'
import { withClearOptions } from '../options/clear-separators'
import { scalesWith } from '../scales/ready-made'
import { filledIn, fitted, headersOf, type SurveyTable } from './survey-table'
import { asideText, partedTable } from './table-asides'
import { withPlainNumbers } from './worded-numbers'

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

/**
 * Each survey service writes other rows above the answers: codes, questions, options, ids. People add
 * a title and sums. `asAnswers` are such rows that are answers all the same.
 */
export function surveyOf(table: Rows, asAnswers: readonly AsideKind[] = []): SurveyTable {
  const { asides, heading, ...parted } = partedTable(table, asAnswers)
  const [names = [], ...all] = parted.rows
  // Where several files were put together, the headers come again, but for what groups some of them.
  const isAgain = (row: readonly string[], place: number) => {
    if (row.length > 1 && row.every((cell, at) => cell === (names[at] ?? ''))) return true
    // There stand the questions' texts, which some columns have in common with the codes above them.
    if (place < MOST_HEADER_ROWS) return false
    const same = row.flatMap((cell, at) => (cell && cell === names[at] ? [at] : []))
    // Below "Email" stands "Email" and nothing else, where people ticked it.
    return (
      same.length > Math.max(2, filledIn(row).length / 2) &&
      same.filter((at) => new Set(all.map((each) => each[at])).size > 3).length > 2
    )
  }
  const below = all.filter((row, place) => !isAgain(row, place))
  const rows = [names, ...inPlainDigits(below)]
  const [, second = [], third = []] = rows
  // Spreadsheets write many columns at the end that hold nothing.
  const width = rows.reduce((most, row) => Math.max(most, row.findLastIndex(Boolean) + 1), 0)
  if (hasOptionsBelow(rows)) {
    const columns = withOptions(fitted(names, width), second)
    const monthFirst = columns.map((_, at) => !second[at])
    return { ...belowTwoRows(rows, columns), monthFirst, asides }
  }
  if (hasGroupsAbove(rows, width))
    return { ...belowTwoRows(rows, withOptions(fitted(names, width), second), second), asides }
  const columns = headersOf(fitted(names, width))
  const ids = rows.slice(0, MOST_HEADER_ROWS).findLastIndex(isImportIds)
  // Below a title that is the header stand respondents.
  const isBelowHeaders = ids < 0 && !asAnswers.includes('title')
  const areUnits = isBelowHeaders && hasUnitsBelow(rows)
  const seemTexts = areUnits || (isBelowHeaders && hasTextsBelow(rows, width))
  // Below the question may stand what each of its columns is about.
  const areParted = seemTexts && !areUnits && hasTextsBelow([names, ...rows.slice(2)], width)
  const above = areParted ? [second, third] : [second]
  if (seemTexts) asides.push({ kind: 'questions', text: asideText(above) })
  const hasTexts = seemTexts && !asAnswers.includes('questions')
  const texts = ids > 1 || hasTexts ? second : undefined
  const answers = answersFrom(rows, hasTexts ? above.length + 1 : Math.max(ids, 0) + 1, width)
  const questions = columns.map((column, at) => {
    const isBelow = heading && at >= heading.from && at < heading.end
    if (areUnits && texts?.[at]) return `${column} (${bareUnit(texts[at])})`
    if (hasTexts && areParted && third[at])
      return [texts?.[at], third[at]].filter(Boolean).join(' - ')
    return texts?.[at] || (isBelow ? `${heading.text} - ${column}` : column)
  })
  const clear = withClearOptions(answers, columns, ids > 0)
  return {
    columns,
    lists: clear.lists,
    ...withPlainNumbers(clear.rows, questions),
    ...(ids > 0 && {
      oneSign: columns.map((_, at) => WRITTEN_BY_PLATFORM.test(rows[ids]![at] ?? '')),
    }),
    questions,
    asides,
    hasTightCommas: ids > 0,
  }
}

/** `headers` are those that stand by themselves, where what is above them only groups them. */
function belowTwoRows(
  rows: Rows,
  named: readonly string[],
  headers: readonly string[] = [],
): Pick<SurveyTable, 'columns' | 'rows' | 'labels' | 'lists' | 'questions'> {
  const questions = headersOf(named)
  const isAlone = (header = '') => header && headers.indexOf(header) === headers.lastIndexOf(header)
  const columns = questions.map((question, at) => (isAlone(headers[at]) ? headers[at]! : question))
  const clear = withClearOptions(answersFrom(rows, 2, named.length), questions, false)
  return { columns, questions, lists: clear.lists, ...withPlainNumbers(clear.rows, questions) }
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

/**
 * By hand, people write what some columns have in common above the first of these, and their headers
 * below: no answer stands there, and nobody leaves out the headers of several columns with answers.
 */
function hasGroupsAbove([names = [], second = [], ...rows]: Rows, width: number): boolean {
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
const bareUnit = (cell: string): string => cell.replace(/^(?:in )?[([]?|[)\]]$/g, '')

/** Whether the second row says what the numbers below it are counted in, and nothing else. */
function hasUnitsBelow([, second = [], ...rows]: Rows): boolean {
  const some = rows.slice(0, ENOUGH_ROWS)
  return (
    filledIn(second).length > 0 &&
    some.length > 1 &&
    second.every((cell, at) => {
      if (!cell) return true
      const answers = some.flatMap((row) => row[at] || [])
      return (
        unitOf(`1 ${bareUnit(cell)}`) !== null &&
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
function hasTextsBelow([names = [], second = [], ...rows]: Rows, width: number): boolean {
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

/** What stands below a question with a single column. */
const NO_OPTION =
  /^(?:(?:open-ended )?response|(?:offene )?antwort|beantwortung mit offenem ende|réponse(?: ouverte)?|respuesta(?: abierta)?)$/i

function withOptions(names: readonly string[], options: readonly string[]): string[] {
  let question = ''
  return names.map((name, at) => {
    question = name || question
    const option = options[at] ?? ''
    if (!option || NO_OPTION.test(option)) return name
    // Before the first of them stands whose answers these are.
    return question ? `${question} - ${option}` : option
  })
}
