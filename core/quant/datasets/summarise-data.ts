/*
 * Turns the text of a `data.csv` and the schema's variables into one summary per variable and a
 * list of where the two disagree. The cells are tallied once, column by column, and each variable
 * then finds its tally by header name. Its missing codes are taken out before its type decides on
 * the kind of summary. No state is kept between calls.
 */
import { parseCsv, type Rows } from '../../reading/tables/csv'
import { readSettledText } from '../../system/settled-text'
import type { DatasetPage, VariableSummary } from '../model/dataset-page'
import { type DatasetVariable, RESPONDENT_COLUMN } from '../model/dataset-records'
import { type AnswerCounts, countOf } from './numbers/answer-counts'
import { datesOf } from './numbers/dates'
import { countAnswers, numbersOf, summariseText } from './summarise-answers'

type DataSummary = Pick<DatasetPage, 'variables' | 'problems'>

/** `file` is the absolute path of a `data.csv`, which may be missing. */
export const summariseFile = async (
  file: string,
  variables: readonly DatasetVariable[],
): Promise<DataSummary> => summariseData(variables, await readSettledText(file).catch(() => null))

/** `text` is that of `data.csv`, or null when there is none. */
export function summariseData(
  variables: readonly DatasetVariable[],
  text: string | null,
): DataSummary {
  // No text gives an empty header and no rows, so the steps below need no case for null.
  const [header = [], ...rows] = rowsOf(text ?? '')
  const cells = tallyColumns(header, rows)
  const columns = new Map(header.map((name, column) => [name, cells[column]!]))
  const summaries = variables.map((variable) => summaryOf(variable, columns, rows.length))
  const named = new Set(variables.map(({ name }) => name))
  // Private variables aren't reported as absent, nor are those without a name.
  const isMissing = ({ name, pii }: DatasetVariable) => !pii && name && !columns.has(name)
  const [first] = header
  return {
    variables: summaries,
    problems: [
      ...(text === null ? [`This Dataset has no data.csv.`] : []),
      ...(variables.length === 0 ? ['schema.yaml lists no variables.'] : []),
      ...(text === null ? [] : variables.filter(isMissing)).map(
        ({ name }) => `${name} is in schema.yaml but not in data.csv.`,
      ),
      ...header
        .slice(1)
        .filter((name) => !named.has(name))
        .map((name) => `${name} is in data.csv but not in schema.yaml, so it isn't shown.`),
      ...(first !== undefined && first !== RESPONDENT_COLUMN
        ? [`The first column of data.csv must be ${RESPONDENT_COLUMN}.`]
        : []),
    ],
  }
}

/**
 * Rows with only empty cells go, since each row left counts as a respondent.
 */
const rowsOf = (text: string): Rows =>
  parseCsv(text, ',').filter((row) => row.some((cell) => cell !== ''))

/** Each column's filled cells, gathered row by row: that is how they lie in memory. */
function tallyColumns(header: readonly string[], rows: Rows): AnswerCounts[] {
  const columns = header.map(() => new Map<string, number>())
  for (const row of rows)
    for (const [column, counts] of columns.entries()) {
      // A row shorter than the header gives undefined here, which is skipped like an empty cell.
      const cell = row[column]
      if (cell) counts.set(cell, (counts.get(cell) ?? 0) + 1)
    }
  return columns
}

function summaryOf(
  variable: DatasetVariable,
  columns: ReadonlyMap<string, AnswerCounts>,
  respondents: number,
): VariableSummary {
  const { id, name, question, type, level, pii } = variable
  const about = { id, name, question, type, level }
  // Returns before the tally is looked up, so nothing of a private column, not even how many
  // answered, gets into the summary.
  if (pii || !name) return { ...about, private: true, answered: 0, missing: 0 }
  const cells = columns.get(name)
  if (!cells) return { ...about, private: false, answered: 0, missing: respondents }
  // Codes are compared as written: with `NULL` as a code, `null` remains an answer.
  const codes = new Set(variable.missing)
  const answers = new Map([...cells].filter(([cell]) => !codes.has(cell)))
  const missingCodes = [...cells]
    .filter(([cell]) => codes.has(cell))
    .map(([value, n]) => ({ value, n }))
  const answered = countOf(answers)
  // `missing` covers codes, empty cells and short rows alike: 4 respondents with 2 answers give 2,
  // though only one may have written a code.
  return {
    ...about,
    private: false,
    answered,
    missing: respondents - answered,
    ...(missingCodes.length > 0 && { missingCodes }),
    ...answersOf(variable, answers),
  }
}

function answersOf(
  { type, values, labels = {}, separator = ';', decimal, units, dates }: DatasetVariable,
  answers: AnswerCounts,
): Pick<VariableSummary, 'counts' | 'numbers' | 'dates' | 'text'> {
  // `Object.hasOwn` keeps an answer such as `constructor` from finding an inherited property as
  // its label.
  if (type === 'single' || type === 'ordinal')
    return {
      counts: countAnswers(answers, values).map((count) =>
        Object.hasOwn(labels, count.value) ? { ...count, label: labels[count.value] } : count,
      ),
    }
  if (type === 'multiple') return { counts: countAnswers(answers, values, separator) }
  // Null, when no answer is a number, becomes undefined, as the summary's optional field expects.
  if (type === 'numeric') return { numbers: numbersOf(answers, decimal, units) ?? undefined }
  if (type === 'date') return { dates: datesOf(answers, dates) ?? undefined }
  return { text: summariseText(answers) }
}
