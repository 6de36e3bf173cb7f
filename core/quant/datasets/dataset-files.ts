/*
 * Translates between the entries of `schema.yaml` and the variables that the app works with, and
 * writes lines of CSV. `variableOf` is lenient, because people may edit the file by hand: it
 * replaces what it doesn't know or leaves it out, and does not throw for it. `schemaEntry` goes
 * the other way and omits what is empty, so that the file stays short. Nothing here touches the
 * disk.
 */
import { asMapping, type Mapping } from '../../base/mapping'
import {
  DATE_ORDERS,
  type DatasetVariable,
  DECIMAL_SIGNS,
  LEVELS,
  levelOf,
  VARIABLE_TYPES,
} from '../model/dataset-records'

export const DATASET_HEADER = [
  '# One Dataset. `id` is stable: it must never change.',
  '# `data.csv` beside this file is the working data, one row per respondent and no',
  '# personal data; `schema.yaml` is its data dictionary. Columns marked `pii` there are',
  '# stored outside the Workspace folder, in the app.',
].join('\n')

/**
 * The allowed types and levels are filled in from the same lists that `variableOf` checks against,
 * so the explanation can't drift from what is accepted.
 */
export const SCHEMA_HEADER = [
  '# The data dictionary of `data.csv`. Each variable keeps its `id` for good; `name` is its',
  '# column in `data.csv`, absent for personal data, which stays outside the Workspace.',
  `# \`type\`: ${VARIABLE_TYPES.join(', ')}. \`labels\`: what numbers mean.`,
  `# \`level\`: ${LEVELS.join(', ')}. \`decimal\`: the sign before decimals; \`units\`: what stands beside`,
  '# numbers; `dates`: what comes first.',
].join('\n')

/** What `raw` says of the imported file. */
export const KEPT = 'kept privately'
export const NOT_KEPT = 'not kept'

/**
 * Null means that there is no list, which differs from an empty one. Numbers and booleans become
 * text, as in `[1, 2.5, yes]`, because answers are compared as text.
 */
const textsIn = (value: unknown): string[] | null =>
  Array.isArray(value) ? value.map(String) : null

/** A variable as `schema.yaml` has it; none for an entry without an id. */
export function variableOf(entry: unknown): DatasetVariable[] {
  const {
    id,
    name,
    question,
    type,
    level,
    values,
    labels,
    missing,
    separator,
    decimal,
    units,
    dates,
    pii,
  } = asMapping(entry) ?? {}
  // The result is a list of one or none, so an entry that is no mapping or has no text for its
  // `id` simply vanishes.
  if (typeof id !== 'string') return []
  const known = VARIABLE_TYPES.find((each) => each === type) ?? 'text'
  const options = textsIn(values)
  const named = Object.entries(asMapping(labels) ?? {}).map(([code, label]) => [code, `${label}`])
  const codes = textsIn(missing)
  const beside = textsIn(units)?.filter(Boolean)
  const sign = DECIMAL_SIGNS.find((each) => each === decimal)
  const order = DATE_ORDERS.find((each) => each === dates)
  // An unknown type such as `scale` has become `text` by now, and a missing level follows from
  // that type, not from the written one. An empty `values` or `missing` list is kept, while empty
  // `labels` and `units` are dropped. Only `true`, as a boolean or as text, marks personal data:
  // `"yes"` does not.
  return [
    {
      id,
      name: typeof name === 'string' ? name : null,
      question: typeof question === 'string' ? question : '',
      type: known,
      level: LEVELS.find((each) => each === level) ?? levelOf(known),
      ...(options && { values: options }),
      ...(named.length > 0 && { labels: Object.fromEntries(named) }),
      ...(codes && { missing: codes }),
      ...(typeof separator === 'string' && { separator }),
      ...(sign && { decimal: sign }),
      ...(beside?.length && { units: beside }),
      ...(order && { dates: order }),
      pii: pii === true || pii === 'true',
    },
  ]
}

/** The same the other way round: what has no value is left out. */
export function schemaEntry(variable: DatasetVariable): Mapping {
  const {
    id,
    name,
    question,
    type,
    level,
    values,
    labels,
    missing,
    separator,
    decimal,
    units,
    dates,
    pii,
  } = variable
  // `id`, `question` and `pii` are written even when empty or false. A `name` of null marks
  // personal data without a column in `data.csv`, and leaving it out reads back as null.
  return {
    id,
    ...(name !== null && { name }),
    question,
    type,
    ...(level && { level }),
    ...(values?.length && { values }),
    ...(labels && { labels }),
    ...(missing?.length && { missing }),
    ...(separator && { separator }),
    ...(decimal && { decimal }),
    ...(units?.length && { units }),
    ...(dates && { dates }),
    pii,
  }
}

/**
 * Spaces at either end are quoted too, since some readers trim bare cells. Quotes inside are
 * doubled: `say "hi"` becomes `"say ""hi"""`.
 */
const csvCell = (text: string): string =>
  /["\n\r,]|^\s|\s$/.test(text) ? `"${text.replaceAll('"', '""')}"` : text

/** Without the line feed that ends it. */
export const csvLine = (cells: readonly string[]): string => cells.map(csvCell).join(',')
