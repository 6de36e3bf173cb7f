/*
 * Turns an SPSS file into a survey table with the help of R. A script run by Rscript writes two
 * CSV files into a temporary folder, the answers and a description of their variables, and both
 * are parsed here. The two are matched by position, so the description needs its rows in the order
 * of the data's columns. What keeps R from reading the file ends as a DatasetError with a
 * sentence, and the folder goes either way.
 */
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { basename } from '../../../base/text'
import { parseCsv, type Rows } from '../../../reading/tables/csv'
import { DatasetError } from '../../../records/model/errors'
import { hasEnd, readFile } from '../../../system/read-file'
import { temporaryFolderFor } from '../../../system/temporary-folders'
import { norm } from '../../model/answers'
import { isNoAnswer } from '../../model/missing-answers'
import { R_PROJECT } from '../../model/r-project'
import { findRscript, rscriptRun } from '../../r/rscript'
import readSavScript from '../../r/scripts/read-sav.R'
import { fitted, headersOf, type SurveyTable } from './survey-table'

export const SPSS_NEEDS_R = `Reading an SPSS file (.sav) needs R with its haven package, and R isn't installed or Quillmoor can't find its Rscript. Install R from ${R_PROJECT}, or export the data from SPSS as CSV.`

export const SPSS_NEEDS_HAVEN =
  'Reading an SPSS file (.sav) needs the R package haven, which isn’t installed. Quillmoor can install it for you, or in R: install.packages("haven")'

/** How R ends without haven. */
const NO_HAVEN = 3

/** Between a variable's value labels, which may hold any sign that people type. */
const UNIT_SEPARATOR = '\u001f'

/** An SPSS data file, read by the researcher's own R. */
export async function readSav(
  file: string,
  env: NodeJS.ProcessEnv = process.env,
): Promise<SurveyTable> {
  const rscript = findRscript(env)
  if (!rscript) throw new DatasetError(SPSS_NEEDS_R)
  if (!(await hasEnd(file))) throw new DatasetError(unreadable(file, ''))
  const folder = await temporaryFolderFor('sav')
  try {
    const data = join(folder, 'data.csv')
    const meta = join(folder, 'meta.csv')
    const run = ['-e', readSavScript, file, data, meta]
    const { code, stderr } = await rscriptRun(rscript, run, { cwd: folder, env })
    // Asked before the general failure below, which would otherwise bury the advice to install
    // haven in an unreadable-file message.
    if (code === NO_HAVEN) throw new DatasetError(SPSS_NEEDS_HAVEN)
    if (code !== 0) throw new DatasetError(unreadable(file, stderr))
    return surveyOf(
      parseCsv(await readFile(data, 'utf8'), ','),
      parseCsv(await readFile(meta, 'utf8'), ','),
    )
  } finally {
    // Both files are read and parsed before this runs, as the returned table is built inside the
    // try.
    await rm(folder, { recursive: true, force: true })
  }
}

/**
 * The description's own header row is skipped. A column without a row there gets an empty
 * description, so its name serves as its question.
 */
function surveyOf([names = [], ...rows]: Rows, [, ...variables]: Rows): SurveyTable {
  const columns = headersOf(names)
  const about = columns.map((_, at) => variableOf(variables[at] ?? []))
  return {
    columns,
    rows: rows.map((row) =>
      fitted(row, columns.length).map((cell, at) => (about[at]!.unanswered.has(cell) ? '' : cell)),
    ),
    questions: columns.map((column, at) => about[at]!.question || column),
    measured: about.map(({ isMeasured }) => isMeasured),
    values: about.map(({ values }) => values),
    labels: about.map(({ labels }) => labels),
  }
}

/** "None" is a number of children; `99` for "Refused" is no age. */
const saysNothing = (label: string): boolean =>
  /^refus/i.test(label) || (isNoAnswer(norm(label)) && norm(label) !== 'none')

/**
 * Labels and codes come as two joined texts and are paired by position, so both need the same
 * length and order.
 */
function variableOf([, question = '', joined = '', codes = '', type]: readonly string[]) {
  const isCounted = type === 'counted'
  // Splitting an empty text would give one empty label instead of none.
  const texts = joined ? joined.split(UNIT_SEPARATOR).map((label) => label.trim()) : []
  const numbers = codes ? codes.split(UNIT_SEPARATOR) : []
  const labels = numbers.map((code, at) => [code, texts[at]!] as const)
  /** Then the place of an answer among the others tells its number. */
  const countsFromOne = !isCounted && numbers.every((code, at) => code === String(at + 1))
  /** Blank, as are those that the file itself calls missing. */
  const unanswered = new Set(
    labels.flatMap(([code, label]) => (isCounted && saysNothing(label) ? [code] : [])),
  )
  // With the codes 0 for "None" and 99 for "Refused" in a counted variable, 99 is unanswered and
  // the labels keep just 0. With 1 for "Yes" and 2 for "No" in one that isn't counted, the labels
  // are null, as the order of the values says the same.
  return {
    question,
    isMeasured: isCounted || type === 'number',
    // Two codes may share a label.
    values: texts.length > 0 && !isCounted ? [...new Set(texts)] : null,
    labels:
      countsFromOne || labels.length === 0
        ? null
        : Object.fromEntries(
            labels.filter(([code, label]) => !unanswered.has(code) && code !== label),
          ),
    unanswered,
  }
}

/**
 * The last two filled lines of R's output give the reason: "Error in f(x) : Failed to parse"
 * becomes "Failed to parse".
 */
function unreadable(file: string, stderr: string): string {
  const lines = stderr.split('\n').map((line) => line.trim())
  const why = lines
    .filter(Boolean)
    .slice(-2)
    .join(' ')
    .replace(/^Error[^:]*:\s*/, '')
  return `Can't read ${basename(file)} as an SPSS file${why ? `: ${why}` : '.'}`
}
