import { join } from 'node:path'
import { DatasetError } from '../../records/model/errors'
import { norm } from '../model/answers'
import {
  type AsideKind,
  type ColumnChoice,
  type ColumnGuess,
  type DatasetPreview,
  KEEPS,
  type Keep,
} from '../model/dataset-import'
import { DECIMAL_SIGNS, VARIABLE_TYPES } from '../model/dataset-records'
import { buildVariables, type NewVariable } from './build-variables'
import { guessesOf } from './columns/guess-columns'
import { csvLine } from './dataset-files'
import { refuseAddresses } from './private/personal-data'
import { type RowTexts, writeRowTexts } from './row-texts'
import { readSurveyFile, type SurveyFile } from './table/read-survey'
import { cellsOf } from './table/survey-table'

/** All that an import writes, but for the ids. */
export interface PreparedImport {
  adapter: SurveyFile['adapter']
  /** The file holds more than is imported. */
  hasFurtherSheets?: boolean
  variables: NewVariable[]
  /** Each respondent's line of `data.csv`, from behind the id on. */
  lines: RowTexts
  /** Each respondent's cells of the private columns, as an entry of a JSON object. */
  personal: RowTexts
}

/** What a file holds and what each column seems to be. */
export async function previewOf(
  file: string,
  asAnswers?: readonly AsideKind[],
): Promise<Omit<DatasetPreview, 'file' | 'name'>> {
  const { adapter, table } = await readSurveyFile(file, asAnswers)
  const { rows, asides } = table
  // Nobody misses what is hidden.
  const hasFurtherSheets = table.furtherSheets === 'shown'
  return { adapter, respondents: rows.length, columns: guessesOf(table), asides, hasFurtherSheets }
}

/**
 * Fails when the choices would put email addresses into the Workspace, or no
 * column at all. The answers go into `folder`.
 */
export async function prepareImport(
  file: string,
  folder: string,
  asked: readonly Partial<ColumnChoice>[] = [],
  asAnswers?: readonly AsideKind[],
): Promise<PreparedImport> {
  const { adapter, table } = await readSurveyFile(file, asAnswers)
  const guesses = guessesOf(table)
  const choices = guesses.map((guess, column) => choiceOf(guess, asked[column]))
  for (const [column, guess] of guesses.entries()) {
    const choice = choices[column]!
    checkKeep(guess, choice.keep, () => cellsOf(table, column))
    if (choice.keep === 'data' && choice.type === 'ordinal') checkPoints(guess, choice)
  }
  if (!choices.some(({ keep }) => keep === 'data'))
    throw new DatasetError('Keep at least one column in the data.')
  const cellsKept = (wanted: Keep): string[][] => {
    const columns = choices.flatMap(({ keep }, column) => (keep === wanted ? [column] : []))
    return table.rows.map((row) => columns.map((column) => row[column]!))
  }
  return {
    adapter,
    hasFurtherSheets: table.furtherSheets !== undefined,
    variables: buildVariables(table, choices),
    lines: await writeRowTexts(
      join(folder, 'data'),
      cellsKept('data').map((cells) => `,${csvLine(cells)}\n`),
    ),
    personal: await writeRowTexts(
      join(folder, 'personal'),
      cellsKept('private').map((cells) => `":${JSON.stringify(cells)}`),
    ),
  }
}

function choiceOf(guess: ColumnGuess, asked: Partial<ColumnChoice> = {}): ColumnChoice {
  // What went into the Workspace may be shared before anybody sees it there.
  const isPrivate = guess.pii || guess.mayHold !== undefined
  const { keep = isPrivate ? 'private' : 'data', type = guess.type } = asked
  const { decimal = guess.decimals?.sign } = asked
  if (!VARIABLE_TYPES.includes(type))
    throw new DatasetError(`Unknown type ${JSON.stringify(type)} for “${guess.header}”.`)
  if (decimal !== undefined && !DECIMAL_SIGNS.includes(decimal))
    throw new DatasetError(`Choose “.” or “,” before the decimals of “${guess.header}”.`)
  const question = (asked.question ?? guess.question).trim() || guess.header
  const { points = guess.scales?.[0], noPoints = guess.noPoints } = asked
  return { keep, type, question, decimal, points, noPoints }
}

/** In a wrong order every mean would be wrong, and nothing would tell. */
function checkPoints(
  { header, scales, answers = [] }: ColumnGuess,
  { points = [], noPoints = [] }: ColumnChoice,
): void {
  if (scales?.length === 0 && answers.length === 0)
    throw new DatasetError(`“${header}” has too many different answers for a scale.`)
  const known = new Set([...points, ...noPoints].map(norm))
  const isOrdered = answers.length === 0 || points.length > 1
  if (!isOrdered || !answers.every((answer) => known.has(norm(answer))))
    throw new DatasetError(`Put the answers of “${header}” in their order, from low to high.`)
}

function checkKeep({ header, piiReason }: ColumnGuess, keep: Keep, cells: () => string[]): void {
  if (!KEEPS.includes(keep)) throw new DatasetError(`Choose data, private or skip for “${header}”.`)
  if (keep === 'data' && piiReason !== null) refuseAddresses(header, cells().filter(Boolean))
}
