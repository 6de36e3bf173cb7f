import { mkdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { basename } from '../../base/text'
import { isCompound } from '../../reading/compound-file'
import { DATASET_LIMITS } from '../../reading/limits'
import { bareExtension, mayHoldTable } from '../../reading/model/formats'
import type { Rows } from '../../reading/tables/csv'
import { oldSheets } from '../../reading/tables/old-sheets'
import { openDocumentSheets } from '../../reading/tables/open-document-sheets'
import { allSheets } from '../../reading/tables/xlsx-reader'
import { eachZipEntry, isZip, zipEntries } from '../../reading/zip'
import { readFile } from '../../system/read-file'
import { temporaryFolderFor } from '../../system/temporary-folders'
import type { PersonalColumn } from '../model/dataset-import'
import { LINK_COLUMNS } from '../model/personal-headers'
import { guessesOf } from './columns/guess-columns'
import { arePages } from './private/page-links'
import { piiOf } from './private/personal-data'
import { NoAnswersError, readSurveyFile } from './table/read-survey'
import { surveyOf } from './table/survey-of-rows'
import { cellsOf, type SurveyTable } from './table/survey-table'

/** An archive may hold itself. */
const DEEPEST = 5

/**
 * The columns of a file's tables that an import would propose to keep private, also of those on further
 * sheets and in archives; null when it can't be read here.
 */
export async function privateColumnsOf(file: string): Promise<PersonalColumn[] | null> {
  try {
    return await columnsIn(file, 0)
  } catch {
    return null // an SPSS file needs R, which may be missing
  }
}

async function columnsIn(file: string, depth: number): Promise<PersonalColumn[]> {
  if (bareExtension(file) === 'zip') return columnsInArchive(file, depth)
  const sheets = await sheetsOf(file)
  if (sheets.length > 0)
    return sheets.flatMap((rows, n) =>
      personalIn(surveyOf(rows)).map((column) => (n > 0 ? { ...column, isBeyond: true } : column)),
    )
  try {
    return personalIn((await readSurveyFile(file)).table)
  } catch (problem) {
    if (problem instanceof NoAnswersError) return []
    throw problem
  }
}

/** The rows of every sheet of a workbook, whatever its name ends in; none for any other table. */
async function sheetsOf(file: string): Promise<Rows[]> {
  const bytes = await readFile(file)
  const sheets = isCompound(bytes) ? oldSheets(bytes) : isZip(bytes) ? newSheets(bytes) : []
  return sheets.map((rows) => rows.filter((row) => row.some((cell) => cell.trim() !== '')))
}

const newSheets = (zip: Uint8Array): Rows[] =>
  zipEntries(zip).includes('content.xml')
    ? openDocumentSheets(zip)
    : [...allSheets(zip, DATASET_LIMITS)].map(({ rows }) => rows)

async function columnsInArchive(file: string, depth: number): Promise<PersonalColumn[]> {
  if (depth === DEEPEST) throw new RangeError('An archive within archives')
  const found: PersonalColumn[] = []
  const folder = await temporaryFolderFor('archive')
  try {
    let room = DATASET_LIMITS.bytes
    for (const [n, { name, unpack }] of [...eachZipEntry(await readFile(file))].entries()) {
      if (!mayHoldTable(name) || name.startsWith('__MACOSX/')) continue
      const bytes = unpack(room)
      room -= bytes.length
      const inner = join(folder, `${n}`, basename(name))
      await mkdir(join(folder, `${n}`))
      await writeFile(inner, bytes)
      found.push(...(await columnsIn(inner, depth + 1)))
    }
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
  return found
}

/** Words that could as well be names stand in any list of features or days. */
const personalIn = (table: SurveyTable): PersonalColumn[] =>
  (table.rows.length > 0 ? guessesOf(table) : []).flatMap(({ header, piiReason }, column) => {
    const answers = cellsOf(table, column)
      .map((cell) => cell.trim())
      .filter(Boolean)
    // A list of a site's pages has such a column, too.
    const reason = piiReason === LINK_COLUMNS && arePages(answers) ? piiOf('', answers) : piiReason
    return reason === null ? [] : [{ header, reason }]
  })
