/*
 * Writes surveys from numbered seeds, imports them and compares, column by column, what the import
 * made with what the survey says was written into its file. `expected` and `found` bring the two
 * sides into one shape, and `differences` names the places where they part. Mismatches are
 * gathered over the whole run, so that one bad survey doesn't hide the next.
 */
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { type WrittenColumn, type WrittenSurvey, writeSurvey } from '../../../test/survey-file'
import { temporaryFolder } from '../../../test/temporary-workspace'
import { parseCsv } from '../../reading/tables/csv'
import type { VariableSummary } from '../model/dataset-page'
import type { DatasetVariable } from '../model/dataset-records'
import { prepareImport } from './prepare-import'
import { summariseData } from './summarise-data'

/** `SURVEYS=1000 SURVEY=2001` plays so many from that one on. */
const { SURVEYS = 100, SURVEY = 1 } = process.env

afterEach(() => void vi.unstubAllEnvs())

/**
 * Blanks are not counted: `['a', '', 'a']` gives `{ a: 2 }`.
 */
const tallied = (answers: readonly string[]): Record<string, number> => {
  const counts: Record<string, number> = {}
  for (const answer of answers) if (answer) counts[answer] = (counts[answer] ?? 0) + 1
  return counts
}

/**
 * Two ways of summing the same numbers may differ in the last binary digits; six decimals hide
 * that.
 */
const rounded = (number: number): number => Math.round(number * 1e6) / 1e6

/** What the Dataset's page should show of a column. */
function expected({ chosen, numbers, order, isDated, isPrivate, ...column }: WrittenColumn) {
  // The order of the checks counts: of a private column nothing but that word is compared, and its
  // cells are never looked at.
  const cells = column.inPlainDigits ?? column.cells
  if (isPrivate) return 'private'
  if (isDated) return { cells, type: 'date' }
  if (chosen) return { cells: chosen, counts: tallied(chosen.flat()) }
  if (!numbers) return { cells, counts: tallied(cells), ...(order && { order }) }
  // Entries that are not numbers are left out of the sum and of the divisor too, so a blank
  // doesn't pull the mean down.
  const given = numbers.filter((number) => typeof number === 'number')
  const sum = given.reduce((all, number) => all + number, 0)
  return { cells, mean: rounded(sum / given.length), most: Math.max(...given) }
}

/** The same as the import has it. */
function found(
  column: WrittenColumn,
  cells: readonly string[],
  variable: DatasetVariable,
  summary: VariableSummary,
) {
  if (variable.pii) return 'private'
  if (column.isDated) return { cells, type: variable.type }
  if (column.chosen) {
    const parts = cells.map((cell) =>
      cell
        .split(variable.separator ?? '\n')
        .map((part) => part.trim())
        .filter(Boolean),
    )
    return { cells: parts, counts: countsOf(summary) }
  }
  if (!column.numbers) {
    // The answers of a text are tallied from the cells here; the summary is asked only for the
    // other types.
    const counts = variable.type === 'text' ? tallied(cells) : countsOf(summary)
    return { cells, counts, ...(column.order && { order: variable.values }) }
  }
  if (summary.numbers)
    return { cells, mean: rounded(summary.numbers.mean), most: summary.numbers.max }
  // Without figures in the summary, the counts are spread out again: value 4 with `n` 3 becomes 4,
  // 4, 4, from which mean and highest follow.
  const points = (summary.counts ?? []).flatMap(({ value, n }) => Array(n).fill(Number(value)))
  const mean = points.reduce((all, point) => all + point, 0) / points.length
  return { cells, mean: rounded(mean), most: Math.max(...points) }
}

/**
 * Options that nobody chose go, since `tallied` has no zeros to match them.
 */
const countsOf = ({ counts = [] }: VariableSummary) =>
  Object.fromEntries(counts.filter(({ n }) => n > 0).map(({ value, n }) => [value, n]))

async function imported(survey: WrittenSurvey, folder: string) {
  const file = join(folder, survey.name)
  await writeFile(file, survey.bytes)
  const { variables: made, lines } = await prepareImport(file, folder)
  const variables = made.map((variable, at) => ({ ...variable, id: `var-${at}` }))
  const names = variables.flatMap(({ name }) => name ?? [])
  // The lines come without a header, so one is put before them. Variables without a name have no
  // column in it.
  const text = `${['respondent', ...names].join(',')}\n${await readFile(lines.file, 'utf8')}`
  const [, ...rows] = parseCsv(text, ',')
  const summaries = summariseData(variables, text).variables
  return survey.columns.map((column, at) => {
    // The 1 skips the respondent. A variable without a name therefore lands on the respondents'
    // column, but `found` returns for a private one before it reads the cells.
    const cells = rows.map((row) => row[names.indexOf(variables[at]!.name ?? '') + 1] ?? '')
    return found(column, cells, variables[at]!, summaries[at]!)
  })
}

/** Where two differ, as far as that helps: `cells.3: 3;50, not 3,50`. */
function differences(found: unknown, expected: unknown, at = ''): string[] {
  // Keys in another order make the texts differ too, but then the walk through the keys finds
  // nothing to tell.
  if (JSON.stringify(found) === JSON.stringify(expected)) return []
  if (typeof found !== 'object' || typeof expected !== 'object' || !found || !expected)
    return [`${at}: ${JSON.stringify(found)}, not ${JSON.stringify(expected)}`]
  const keys = new Set([...Object.keys(found), ...Object.keys(expected)])
  const partOf = (all: object, key: string) => (all as Record<string, unknown>)[key]
  return [...keys].flatMap((key) =>
    differences(partOf(found, key), partOf(expected, key), at ? `${at}.${key}` : key).slice(0, 3),
  )
}

test('a survey comes in as people answered it, whatever wrote its file', async () => {
  const folder = await temporaryFolder('surveys')
  const wrong: string[] = []
  // The environment gives text, and adding `'2001'` and `'1000'` unconverted would join them.
  for (let seed = Number(SURVEY); seed < Number(SURVEY) + Number(SURVEYS); seed++) {
    const survey = writeSurvey(seed)
    vi.stubEnv('LANG', survey.locale)
    const columns = await imported(survey, folder)
    for (const [at, column] of survey.columns.entries())
      for (const difference of differences(columns[at], expected(column)))
        wrong.push(`${survey.name}, ${column.question} ${difference}`)
  }
  expect(wrong).toEqual([])
})
