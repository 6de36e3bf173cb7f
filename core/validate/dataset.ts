/*
 * Checks the files of one survey Dataset folder, dataset.yaml, schema.yaml and data.csv, and
 * reports each problem at the key or line it belongs to. The validators are picked by path. The
 * schema and data validators also read each other's file, so a disagreement between dictionary and
 * columns can show up from either side. In the schema check one Dictionary object carries the ids
 * and names seen so far from variable to variable, which is how repeats are found. The data check
 * parses the CSV once and hands the same rows to the checks of respondents and answers.
 */
import { asMapping, type Mapping } from '../base/mapping'
import { dirname } from '../base/text'
import type { FileCheck, Validator } from '../kernel/model/module'
import type { ReadOnlyWorkspace } from '../kernel/model/workspace'
import { neverKept, piiOf } from '../quant/datasets/private/personal-data'
import {
  DATA_FILE,
  DATASET_FILE,
  DATASET_ID,
  DATE_ORDERS,
  DECIMAL_SIGNS,
  LEVELS,
  RESPONDENT_COLUMN,
  RESPONDENT_ID,
  SCHEMA_FILE,
  VARIABLE_ID,
  VARIABLE_TYPES,
} from '../quant/model/dataset-records'
import { parseCsv, type Rows } from '../reading/tables/csv'
import { readMappingFile } from '../records/files/parsed-text'
import { textOf } from '../records/files/record-fields'
import type { CheckedPlace } from './checked-place'
import { datasetWithId } from './lookups'
import { asJson, type Checked, checkChoice, checkedRecord, isFilled, liesAt } from './record'

const NEVER_CHANGE = 'Never change an existing id.'
const IMPORT_AGAIN = 'Import the data again in the app.'

const datasetMeta: Validator = {
  id: 'research.dataset',
  matches: liesAt(`studies/*/surveys/*/${DATASET_FILE}`),
  async check(file) {
    const dataset = checkedRecord(file, 'dataset.yaml must be a mapping with id and name.')
    if (!dataset) return
    const { record, place } = dataset
    const folder = dirname(file.path)
    const { id } = record
    if (typeof id !== 'string' || !DATASET_ID.test(id)) {
      place.error(
        'id',
        `Dataset id ${asJson(id)} must be ds- followed by 10 lowercase letters or digits, e.g. ds-k3v9x2m4qa.`,
        NEVER_CHANGE,
      )
    } else {
      // Asked only once the id is well formed, so a malformed id gets one message and costs no
      // lookup.
      const other = await datasetWithId(file.ws, id, folder)
      if (other)
        place.error(
          'id',
          `Dataset id ${id} is also used by ${other}.`,
          'Dataset ids are unique across the Workspace.',
        )
    }
    if (!textOf(record.name))
      place.error(
        'name',
        'name must be a non-empty text.',
        'Set `name:` to the name the app shows for this Dataset.',
      )
    for (const name of [SCHEMA_FILE, DATA_FILE])
      if (!(await file.ws.exists(`${folder}/${name}`)))
        file.error(`This Dataset has no ${name}.`, { line: 1, fix: IMPORT_AGAIN })
  },
}

const schemaFile: Validator = {
  id: 'research.dataset-schema',
  matches: liesAt(`studies/*/surveys/*/${SCHEMA_FILE}`),
  // Compares in both directions: checkVariable reports names without a column, and the closing
  // loop reports columns without a variable.
  async check(file) {
    const needsList = 'schema.yaml must have a `variables:` list.'
    const schema = checkedRecord(file, needsList)
    if (!schema) return
    const { variables } = schema.record
    if (!Array.isArray(variables)) {
      file.error(needsList, { line: 1 })
      return
    }
    // Null switches off both comparisons with data.csv, so a dictionary without data is judged on
    // its own.
    const header = await headerOf(file.ws, dirname(file.path))
    const ids = new Set<unknown>()
    const names = new Set<unknown>()
    for (const [index, entry] of variables.entries())
      checkVariable(entry, index, schema.place.at('variables'), { ids, names, header })
    // Personal data that names its column is an error above, and describes it all the same.
    const described = new Set(variables.map((entry) => asMapping(entry)?.name))
    // The first column is left out because it holds the respondent ids, which need no variable.
    // With q1 and q2 after it and a single variable named q1, only q2 gets the warning.
    for (const column of header?.slice(1) ?? [])
      if (!described.has(column))
        file.warning(`data.csv has a column ${column} this dictionary doesn't describe.`, {
          line: 1,
          fix: `Add a variable with \`name: ${column}\`.`,
        })
  },
}

/** Null when there is no `data.csv` to compare with. */
async function headerOf(workspace: ReadOnlyWorkspace, folder: string): Promise<string[] | null> {
  // Any failed read counts as no data.csv, not just an absent file; datasetMeta is what reports
  // the absence.
  const text = await workspace.readFile(`${folder}/${DATA_FILE}`).catch(() => null)
  // Only the text before the first newline is parsed, which spares parsing the answers. When that
  // yields no row the header is an empty list, not null, so the comparison still runs and a named
  // column is reported as not found.
  return text === null ? null : (parseCsv(text.split('\n', 1)[0]!, ',')[0] ?? [])
}

interface Dictionary {
  /** Of the variables before this one. */
  ids: Set<unknown>
  /**
   * Filled by checkColumn, so the name of a variable marked as personal data never gets in.
   */
  names: Set<unknown>
  /**
   * Null when there is nothing to compare with; the column test is then skipped.
   */
  header: readonly string[] | null
}

/**
 * Goes on after a problem, so one variable can collect several errors. Only an entry that isn't a
 * mapping ends the check early, as it has no keys to look at.
 */
function checkVariable(
  entry: unknown,
  index: number,
  place: CheckedPlace,
  known: Dictionary,
): void {
  const variable = asMapping(entry)
  // Messages count from 1 and places from 0: entry 0 is Variable 1, and checkColumn takes the 1
  // off again to find the place.
  const number = index + 1
  if (!variable) {
    place.error(index, `Variable ${number} must be a mapping.`)
    return
  }
  const { name, type, pii } = variable
  const at = place.at(index)
  const label = typeof name === 'string' ? name : `Variable ${number}`
  checkVariableId(variable, label, at, known.ids)
  if (!VARIABLE_TYPES.some((each) => each === type))
    at.error('type', `${label}: type must be one of ${VARIABLE_TYPES.join(', ')}.`)
  const checked: Checked = { record: variable, place: at }
  checkChoice(checked, 'level', LEVELS, `${label}: level must be one of ${LEVELS.join(', ')}.`)
  checkChoice(checked, 'pii', [true, false], `${label}: pii must be true or false.`)
  checkChoice(checked, 'decimal', DECIMAL_SIGNS, `${label}: decimal must be "." or ",".`)
  checkChoice(checked, 'dates', DATE_ORDERS, `${label}: dates must be day first or month first.`)
  // Only a key that is left out passes. One left blank reads as null, which is no list.
  for (const key of ['values', 'missing', 'units'])
    if (variable[key] !== undefined && !Array.isArray(variable[key]))
      at.error(key, `${label}: ${key} must be a list.`)
  // Anything but a literal true is treated as a variable with a column, so a mistyped pii still
  // gets its name checked.
  if (pii !== true) checkColumn(variable, number, place, known)
  else if (name !== undefined)
    at.error(
      'name',
      `${label}: a variable with personal data has no column in data.csv.`,
      'Remove its `name`; its answers are kept outside the Workspace.',
    )
}

/**
 * An id enters `seen` only when it is well formed and new. The first variable to hold an id
 * therefore goes unreported, and each later one gets the error.
 */
function checkVariableId(
  { id }: Mapping,
  label: string,
  at: CheckedPlace,
  seen: Set<unknown>,
): void {
  if (typeof id !== 'string' || !VARIABLE_ID.test(id))
    at.error(
      'id',
      `${label}: id must be var- followed by 10 lowercase letters or digits.`,
      NEVER_CHANGE,
    )
  else if (seen.has(id)) at.error('id', `${label}: id ${id} is used twice.`)
  else seen.add(id)
}

function checkColumn(
  { name }: Mapping,
  number: number,
  place: CheckedPlace,
  { names, header }: Dictionary,
): void {
  const at = place.at(number - 1)
  // Without a name there is nothing to compare, so the error sits on the entry as a whole and the
  // two checks below are skipped.
  if (!isFilled(name)) {
    place.error(number - 1, `Variable ${number} needs the name of its column in data.csv.`)
    return
  }
  if (names.has(name)) at.error('name', `${name} is named twice.`)
  names.add(name)
  // The match is exact, capitals and spaces included.
  if (header && !header.includes(name)) at.error('name', `${name} is not a column of data.csv.`)
}

const dataFile: Validator = {
  id: 'research.dataset-data',
  matches: liesAt(`studies/*/surveys/*/${DATA_FILE}`),
  async check(file) {
    // Rows whose cells are all empty are dropped, so a trailing newline adds no respondent and a
    // file of blank lines counts as empty. The first row left is the header.
    const [header, ...rows] = parseCsv(file.text, ',').filter((row) => row.some(Boolean))
    if (!header) {
      file.error('data.csv is empty.', { line: 1 })
      return
    }
    if (header[0] !== RESPONDENT_COLUMN)
      file.error(`The first column of data.csv must be \`${RESPONDENT_COLUMN}\`.`, { line: 1 })
    checkRespondents(file, rows)
    checkAnswers(file, header, rows)
    // The dictionary's rule seen from the data: a variable marked as personal data must not have
    // its column here. A dictionary without a list of variables leaves nothing to compare.
    const { variables } = await readMappingFile(file.ws, `${dirname(file.path)}/${SCHEMA_FILE}`)
    for (const variable of Array.isArray(variables) ? variables : []) {
      const { name, pii } = asMapping(variable) ?? {}
      if (pii === true && typeof name === 'string' && header.includes(name))
        file.error(`${name} is personal data by the dictionary, but it is in data.csv.`, {
          line: 1,
        })
    }
  },
}

function checkRespondents(file: FileCheck, rows: Rows): void {
  const seen = new Set<string>()
  for (const [index, [id = '']] of rows.entries()) {
    const where = { line: index + 2 }
    // The shape is tested first, so a malformed id that recurs gets the shape message each time
    // and not the one about duplicates.
    if (!RESPONDENT_ID.test(id))
      file.error(`Row ${index + 1}: ${asJson(id)} is not a respondent id like R0142.`, where)
    else if (seen.has(id)) file.error(`Respondent ${id} appears twice.`, where)
    seen.add(id)
  }
}

/**
 * Judges by what the answers contain, whatever the dictionary says, so a column nobody marked as
 * personal can be reported too. The respondent column is skipped, as checkRespondents covers it.
 */
function checkAnswers(file: FileCheck, header: readonly string[], rows: Rows): void {
  for (const [column, name] of header.entries()) {
    if (column === 0) continue
    // A row shorter than the header has no cell here and counts as unanswered, like a blank one;
    // both are left out before the column is judged.
    const reason = piiOf('', rows.map((row) => row[column] ?? '').filter(Boolean))
    // A reason that neverKept doesn't accept passes without a message.
    if (reason && neverKept(reason))
      file.error(
        `Column ${name} looks like personal data (${reason.toLowerCase()}). It must not be in the Workspace.`,
        { line: 1, fix: 'Import the data again in the app and keep this column private.' },
      )
  }
}

export const datasetValidators = [datasetMeta, schemaFile, dataFile]
