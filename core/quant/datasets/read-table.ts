import { basename } from '../../base/text'
import type { Rows } from '../../reading/tables/csv'
import { openTable } from '../../reading/tables/table-file'
import { DatasetError } from '../../records/model/errors'
import { readFile } from '../../system/read-file'
import { withClearOptions } from './clear-options'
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

/** A CSV, TSV or Excel file. */
export async function readTableFile(file: string): Promise<SurveyTable> {
  const { rows, delimiter, decimals } = openTable(file, await readFile(file))
  if (rows.length === 0) throw new DatasetError(`${basename(file)} is empty.`)
  const survey = surveyOf(rows)
  const measured = decimals && survey.columns.map((_, column) => decimals.has(column))
  return { ...survey, measured, hasSemicolons: delimiter === ';' }
}

function surveyOf(rows: Rows): SurveyTable {
  const [names = [], second = []] = rows
  // Spreadsheets write many columns at the end that hold nothing.
  const width = rows.reduce((most, row) => Math.max(most, row.findLastIndex(Boolean) + 1), 0)
  if (hasOptionsBelow(rows)) {
    const columns = headersOf(withOptions(fitted(names, width), second))
    return { columns, ...withPlainNumbers(answersFrom(rows, 2, width), width), questions: columns }
  }
  const columns = headersOf(fitted(names, width))
  const ids = rows.slice(0, MOST_HEADER_ROWS).findLastIndex(isImportIds)
  const texts = ids > 1 ? second : undefined
  const answers = answersFrom(rows, Math.max(ids, 0) + 1, width)
  return {
    columns,
    ...withPlainNumbers(withClearOptions(answers, width, ids > 0), width),
    ...(ids > 0 && {
      oneSign: columns.map((_, at) => WRITTEN_BY_PLATFORM.test(rows[ids]![at] ?? '')),
    }),
    questions: columns.map((column, at) => texts?.[at] || column),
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
