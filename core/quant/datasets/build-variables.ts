import { norm } from '../model/answers'
import type { ColumnChoice } from '../model/dataset-import'
import { type DatasetVariable, levelOf, RESPONDENT_COLUMN } from '../model/dataset-records'
import { MISSING_CODES } from '../model/missing-answers'
import { labelled, separatorOf, valuesOf } from './guess-variables'
import { cellsOf, type SurveyTable } from './survey-table'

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

function freeColumn(header: string, taken: ReadonlySet<string>): string {
  const base = columnName(header)
  let name = base
  for (let n = 2; taken.has(name); n++) name = `${base}_${n}`
  return name
}

/** One for each column that isn't skipped, in their order. */
export function buildVariables(
  table: SurveyTable,
  choices: readonly ColumnChoice[],
): NewVariable[] {
  const taken = new Set([RESPONDENT_COLUMN])
  return choices.flatMap(({ keep, type, question, decimal, points }, column) => {
    if (keep === 'skip') return []
    const header = table.columns[column]!
    const cells = cellsOf(table, column)
    const answers = cells.map((cell) => cell.trim()).filter(Boolean)
    const separator =
      type === 'multiple'
        ? (separatorOf(answers, new Set(answers.map(norm)), table) ?? DEFAULT_SEPARATOR)
        : null
    const isKept = keep === 'data'
    const name = isKept ? freeColumn(header, taken) : null
    if (name) taken.add(name)
    const values = !isKept
      ? null
      : type === 'ordinal' && points
        ? points
        : labelled(type, table.values?.[column], valuesOf(type, cells, separator, decimal))
    const labels = isKept && (type === 'ordinal' || type === 'numeric') && table.labels?.[column]
    const missing = new Set(answers.filter((answer) => MISSING_CODES.has(norm(answer))))
    return {
      header,
      name,
      question,
      type,
      level: levelOf(type),
      ...(values && { values }),
      ...(labels && { labels }),
      missing: [...missing],
      ...(separator && { separator }),
      ...(type === 'numeric' && decimal && { decimal }),
      pii: !isKept,
    }
  })
}
