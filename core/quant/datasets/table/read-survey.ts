/*
 * Picks the reader for a survey file and makes sure that the result holds answers. The path is
 * checked first, then the file's head is read, and the first adapter that accepts name and head
 * does the reading. SPSS files go to R and other tables to the generic reader, both giving the
 * same kind of table. Known failures are reworded as sentences on the way out; others pass through
 * as they are.
 */
import { isAbsolute } from 'node:path'
import { basename } from '../../../base/text'
import { refuseLinkOut } from '../../../kernel/import-source'
import { readHead } from '../../../reading/convert/file-head'
import { bareExtension, isTable, SPSS_EXTENSIONS } from '../../../reading/model/formats'
import { TableFormatError } from '../../../reading/tables/xlsx-reader'
import { DatasetError } from '../../../records/model/errors'
import type { AsideKind } from '../../model/dataset-import'
import { readSav } from './read-spss'
import { readTableFile } from './read-table'
import type { SurveyTable } from './survey-table'

interface DatasetAdapter {
  /** As `dataset.yaml` names it. */
  id: 'spss' | 'table'
  /** `head` holds the file's first bytes. */
  detect(file: string, head: Uint8Array): boolean
  /**
   * The kinds of set-aside rows that shall count as answers after all. The SPSS adapter ignores
   * them.
   */
  read(file: string, asAnswers?: readonly AsideKind[]): Promise<SurveyTable>
}

/**
 * The signature counts as much as the extension, so an SPSS file that was renamed to .csv is still
 * found.
 */
const isSpss = (file: string, head: Uint8Array): boolean =>
  SPSS_EXTENSIONS.includes(bareExtension(file)) ||
  /^\$FL[23]/.test(String.fromCharCode(...head.subarray(0, 4)))

const spssFile: DatasetAdapter = { id: 'spss', detect: isSpss, read: (file) => readSav(file) }
const genericTable: DatasetAdapter = { id: 'table', detect: isTable, read: readTableFile }

/** The first that takes a file reads it. */
const DATASET_ADAPTERS = [spssFile, genericTable]

async function adapterFor(file: string): Promise<DatasetAdapter> {
  const { head } = await readHead(file).catch((problem: NodeJS.ErrnoException) => {
    throw problem.code === 'ENOENT' ? new DatasetError(`File not found: ${file}`) : problem
  })
  const adapter = DATASET_ADAPTERS.find(({ detect }) => detect(file, head))
  if (adapter) return adapter
  throw new DatasetError(
    `${basename(file)} isn't a table Quillmoor reads yet: export it as CSV, Excel (.xlsx) or SPSS (.sav).`,
  )
}

/**
 * A class of its own lets callers tell an empty survey from a file that can't be read.
 */
export class NoAnswersError extends DatasetError {}

export interface SurveyFile {
  adapter: DatasetAdapter['id']
  table: SurveyTable
}

/** A survey export as texts; every failure is a sentence for the researcher. */
export async function readSurveyFile(
  file: unknown,
  asAnswers?: readonly AsideKind[],
): Promise<SurveyFile> {
  if (typeof file !== 'string' || !isAbsolute(file))
    throw new DatasetError('Choose a CSV, Excel or SPSS file to import.')
  // Stands before the first access to the content.
  await refuseLinkOut(file)
  const { id, read } = await adapterFor(file)
  const table = await read(file, asAnswers).catch((problem: unknown) => {
    if (!(problem instanceof TableFormatError)) throw problem
    throw new DatasetError(`Can't read ${basename(file)}: ${problem.message}`)
  })
  // Holds for both adapters, so neither has to check it.
  if (table.rows.length === 0)
    throw new NoAnswersError(`${basename(file)} has a header but no answers.`)
  return { adapter: id, table }
}
