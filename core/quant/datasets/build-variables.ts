import { norm } from '../model/answers'
import type { ColumnChoice } from '../model/dataset-import'
import {
  type DatasetVariable,
  levelOf,
  RESPONDENT_COLUMN,
  type VariableType,
} from '../model/dataset-records'
import { isNoAnswer, missingCodesAmong } from '../model/missing-answers'
import { dateOrdersOf } from './columns/date-order'
import { countsOf } from './numbers/answer-counts'
import { unitsBeside } from './numbers/known-units'
import { remarksAmong } from './numbers/remarks'
import { sharedUnits, withoutSharedUnit } from './numbers/shared-units'
import { answerOptions, withLabelledOptions } from './options/answer-options'
import { likelySeparator, separatorOf } from './options/option-separator'
import { cellsOf, type SurveyTable } from './table/survey-table'

/** A variable before it has its id. */
export interface NewVariable extends Omit<DatasetVariable, 'id'> {
  /** Of its column in the imported file. */
  header: string
}

const DEFAULT_SEPARATOR = ';'
const LONGEST_NAME = 40

/** `Ärger über Preis?` becomes `arger_uber_preis`, a name that R takes as it is. */
export function columnName(header: string): string {
  const name = header
    .replaceAll('ß', 'ss')
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '')
    .slice(0, LONGEST_NAME)
    .replace(/_$/, '')
  return /^\d/.test(name) ? `q${name}` : name || 'column'
}

/** A remark's "3 weeks" among prices is no way to write a price. */
function unitsAmong(answers: readonly string[]): string[] {
  const counts = countsOf(answers)
  const remarks = remarksAmong(counts)
  const numbers = [...counts.keys()].filter((answer) => !remarks.has(answer))
  const shared = sharedUnits(numbers)
  // `ca. 74 kg`
  return [...shared, ...unitsBeside(numbers.map((answer) => withoutSharedUnit(answer, shared)))]
}

function freeColumn(header: string, taken: ReadonlySet<string>): string {
  const base = columnName(header)
  let name = base
  for (let n = 2; taken.has(name); n++) name = `${base}_${n}`
  return name
}

/** Where answers are put in an order, "Not sure" would be the best of all. */
const WITH_ORDER: ReadonlySet<VariableType> = new Set(['ordinal', 'numeric', 'date'])

/** Tells of an answer, as `norm` gives it, whether it stands for a missing one. */
function missingIn(
  type: VariableType,
  codes: ReadonlySet<string>,
  values: readonly string[],
  noPoints: readonly string[] = [],
): (form: string) => boolean {
  if (!WITH_ORDER.has(type)) return (form) => codes.has(form)
  const points = new Set(values.map(norm))
  const others = new Set(type === 'ordinal' ? noPoints.map(norm) : [])
  return (form) => codes.has(form) || (!points.has(form) && (others.has(form) || isNoAnswer(form)))
}

/** As R writes a missing answer into every cell that would be blank. */
const NOT_AVAILABLE = 'NA'

/** Whether a program filled the blank cells: people leave at least one. */
const hasFilledBlanks = ({ rows }: SurveyTable): boolean =>
  rows.every((row) => !row.includes('')) && rows.some((row) => row.includes(NOT_AVAILABLE))

/** One for each column that isn't skipped, in their order. */
export function buildVariables(
  table: SurveyTable,
  choices: readonly ColumnChoice[],
): NewVariable[] {
  const taken = new Set([RESPONDENT_COLUMN])
  const dateOrders = choices.some(({ type }) => type === 'date') ? dateOrdersOf(table) : []
  const isFilled = hasFilledBlanks(table)
  return choices.flatMap(({ keep, type, question, decimal, points, noPoints }, column) => {
    if (keep === 'skip') return []
    const header = table.columns[column]!
    const cells = cellsOf(table, column)
    const answers = cells.map((cell) => cell.trim()).filter(Boolean)
    const separator =
      type === 'multiple'
        ? (separatorOf(answers, new Set(answers.map(norm)), table) ??
          likelySeparator(answers) ??
          DEFAULT_SEPARATOR)
        : null
    const isKept = keep === 'data'
    const name = isKept ? freeColumn(header, taken) : null
    if (name) taken.add(name)
    const options = type === 'ordinal' ? cells.filter((cell) => !noPoints?.includes(cell)) : cells
    const values = !isKept
      ? null
      : type === 'ordinal' && points
        ? points
        : withLabelledOptions(
            type,
            table.values?.[column],
            answerOptions(type, options, separator, decimal),
          )
    // Where the cells hold the words themselves, only a scale's numbers need them.
    const needsLabels = type === 'ordinal' || type === 'numeric' || !table.values?.[column]
    const labels = isKept && needsLabels && table.labels?.[column]
    // The dictionary holds no answer of a private column.
    const different = new Set(answers)
    const codes = missingCodesAmong(different)
    const isMissing = missingIn(isKept ? type : 'text', codes, values ?? [], noPoints)
    const missing = [...different].filter(
      (answer) => isMissing(norm(answer)) || (isFilled && answer === NOT_AVAILABLE),
    )
    const units = isKept && type === 'numeric' ? unitsAmong(answers) : []
    return {
      header,
      name,
      question,
      type,
      level: levelOf(type),
      ...(values && { values }),
      ...(labels && { labels }),
      missing,
      ...(separator && { separator }),
      ...(type === 'numeric' && decimal && { decimal }),
      ...(units.length > 0 && { units }),
      ...(isKept && type === 'date' && dateOrders[column] && { dates: dateOrders[column] }),
      pii: !isKept,
    }
  })
}
