import type { Rows } from '../../../reading/tables/csv'
import type { AsideKind } from '../../model/dataset-import'
import { inPlainDigits } from '../numbers/plain-digits'
import { withClearSeparators } from '../options/clear-separators'
import {
  bareUnit,
  hasGroupsAbove,
  hasOptionsBelow,
  hasTextsBelow,
  hasUnitsBelow,
} from './second-row'
import { filledIn, fitted, headersOf, type SurveyTable } from './survey-table'
import { asideText, partedTable } from './table-asides'
import { withNumbersAlone } from './worded-numbers'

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
  const clear = withClearSeparators(answers, columns, ids > 0)
  return {
    columns,
    lists: clear.lists,
    ...withNumbersAlone(clear.rows, questions),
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
  const clear = withClearSeparators(answersFrom(rows, 2, named.length), questions, false)
  return { columns, questions, lists: clear.lists, ...withNumbersAlone(clear.rows, questions) }
}

const answersFrom = (rows: Rows, first: number, width: number): Rows =>
  rows.slice(first).map((row) => fitted(row, width))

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
