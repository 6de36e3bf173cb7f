import { readFile } from 'node:fs/promises'
import { basename } from '../../base/text'
import type { Rows } from '../../reading/tables/csv'
import { tableOf } from '../../reading/tables/table-file'
import { DatasetError } from '../../records/model/errors'
import { fitted, headersOf, type SurveyTable } from './survey-table'

/** `{"ImportId":"QID1"}`: how a survey platform finds its columns again. */
const IMPORT_ID = /^\{\s*"ImportId"\s*:.*\}$/s

/** Above the row of import ids, if there is one, stand the questions' texts. */
const MOST_HEADER_ROWS = 3

const isImportIds = (row: readonly string[]): boolean => {
  const filled = row.filter(Boolean)
  return filled.length > 0 && filled.every((cell) => IMPORT_ID.test(cell))
}

/** A CSV, TSV or Excel file. */
export async function readTableFile(file: string): Promise<SurveyTable> {
  const rows = tableOf(file, await readFile(file))
  if (rows.length === 0) throw new DatasetError(`${basename(file)} is empty.`)
  return surveyOf(rows)
}

function surveyOf(rows: Rows): SurveyTable {
  const [names = []] = rows
  const width = rows.reduce((most, { length }) => Math.max(most, length), 0)
  const columns = headersOf(fitted(names, width))
  const ids = rows.slice(0, MOST_HEADER_ROWS).findLastIndex(isImportIds)
  const texts = ids > 1 ? rows[1] : undefined
  return {
    columns,
    rows: rows.slice(Math.max(ids, 0) + 1).map((row) => fitted(row, width)),
    questions: columns.map((column, at) => texts?.[at] || column),
  }
}
