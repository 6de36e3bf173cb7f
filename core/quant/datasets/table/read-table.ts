/*
 * Opens a CSV, TSV or Excel file as rows and lets surveyOf sort these into headers, questions and
 * answers. The bytes are read once and serve both the table and the look for further sheets.
 */
import { basename } from '../../../base/text'
import { openTable } from '../../../reading/tables/table-file'
import { furtherSheets } from '../../../reading/tables/xlsx-reader'
import { isZip } from '../../../reading/zip'
import { DatasetError } from '../../../records/model/errors'
import { readFile } from '../../../system/read-file'
import type { AsideKind } from '../../model/dataset-import'
import { surveyOf } from './survey-of-rows'
import type { SurveyTable } from './survey-table'

/** The dialog shows each, and holds up the window with many more. */
const MOST_COLUMNS = 10_000

/** A CSV, TSV or Excel file. */
export async function readTableFile(
  file: string,
  asAnswers?: readonly AsideKind[],
): Promise<SurveyTable> {
  const bytes = await readFile(file)
  const { rows, delimiter, decimals } = openTable(file, bytes)
  // Without this, an empty file would reach surveyOf with no header row at all.
  if (rows.length === 0) throw new DatasetError(`${basename(file)} is empty.`)
  const survey = surveyOf(rows, asAnswers)
  if (survey.columns.length > MOST_COLUMNS)
    throw new DatasetError(
      `${basename(file)} has ${survey.columns.length.toLocaleString('en')} columns. A survey has one for each question, and at most ${MOST_COLUMNS.toLocaleString('en')} can be imported.`,
    )
  // Stays undefined where the opened table tells nothing about decimals. Positions are those of
  // the file, so surveyOf has to keep the columns in place.
  const measured = decimals && survey.columns.map((_, column) => decimals.has(column))
  return {
    ...survey,
    measured,
    hasSemicolons: delimiter === ';',
    furtherSheets: isZip(bytes) ? furtherSheets(bytes) : undefined,
  }
}
