import { figure, plural } from '../../../core/base/text'
import type {
  AsideRows,
  ColumnChoice,
  ColumnGuess,
  Keep,
} from '../../../core/quant/model/dataset-import'
import type { DecimalSign, VariableType } from '../../../core/quant/model/dataset-records'
import { numberText } from '../../../core/quant/model/number-text'

/** A column whose place the researcher has yet to say has none. */
export type OpenChoice = Omit<ColumnChoice, 'keep'> & { keep?: Keep }

/** By the guess, but for what the researcher `changed`. */
export const choiceOf = (
  { pii, mayHold, type, question }: ColumnGuess,
  changed: Partial<OpenChoice>,
): OpenChoice => ({
  keep: pii ? 'private' : mayHold ? undefined : 'data',
  type,
  question,
  ...changed,
})

export const TYPES: readonly { id: VariableType; label: string }[] = [
  { id: 'single', label: 'Single choice' },
  { id: 'multiple', label: 'Multiple choice' },
  { id: 'ordinal', label: 'Scale (ordinal)' },
  { id: 'numeric', label: 'Number' },
  { id: 'date', label: 'Date' },
  { id: 'text', label: 'Open text' },
  { id: 'id', label: 'ID' },
  { id: 'metadata', label: 'Metadata' },
]

export const PLACES: readonly { id: Keep; label: string }[] = [
  { id: 'data', label: 'In the data' },
  { id: 'private', label: 'Private' },
  { id: 'skip', label: 'Skip' },
]

/** What `9.150` is with each sign before decimals: 9,150 or 9.15. */
export const readingOf = (written: string, decimal: DecimalSign): string =>
  numberText(
    Number(written.includes(decimal) ? written.replace(',', '.') : written.replace(/[^\d-]/g, '')),
    6,
  )

/** A large survey has a hundred remarks, and some are long. */
const SHOWN_ANSWERS = 5
const SHOWN_LENGTH = 60

const quoted = (answer: string): string =>
  `“${answer.length > SHOWN_LENGTH ? `${answer.slice(0, SHOWN_LENGTH).trimEnd()}…` : answer}”`

/** Answers that are in no mean: of a scale, or of numbers. */
export function noPointsText(answers: readonly string[], isScale: boolean): string {
  const shown = answers.slice(0, SHOWN_ANSWERS).map(quoted).join(', ')
  const more = answers.length - SHOWN_ANSWERS
  const what = isScale ? 'No point of the scale, counts as missing' : 'Counts as missing'
  return `${what}: ${shown}${more > 0 ? ` and ${figure(more)} more` : ''}`
}

/** What is imported, and what becomes of personal data; `size` once the file was read. */
export function importCaption(
  file: string,
  size: { respondents: number; columns: number } | null,
): string {
  const holds = size
    ? ` · ${plural(size.respondents, 'respondent')}, ${plural(size.columns, 'column')}`
    : ''
  return `From ${file}${holds}. Each respondent gets an ID like R0001; columns kept private stay on this computer, outside the Workspace folder, and your agent never sees them.`
}

/** What becomes of rows that seem to be no respondent's, while the box is ticked. */
export function asideLabel({ kind, text }: AsideRows): string {
  switch (kind) {
    case 'title':
      return `Leave out “${text}”, a title above the headers`
    case 'questions':
      return `Read “${text}” as the questions, not as answers`
    case 'figures':
      return `Leave out “${text}”, counted from the answers above`
    case 'notes':
      return `Leave out “${text}”, written below the answers`
  }
}

/** What the researcher is asked about a column that may hold personal data. */
export const openQuestion = ({ mayHold, telling }: ColumnGuess): string =>
  mayHold === 'phones'
    ? `Is there a phone number in “${telling}”? Then keep this private.`
    : 'Are these people’s names? Then keep them private.'

export function placeSummary(
  choices: readonly OpenChoice[],
  columns: readonly ColumnGuess[],
): string {
  const count = (place: Keep) => choices.filter(({ keep }) => keep === place).length
  const countOpen = (kind: ColumnGuess['mayHold']) =>
    choices.filter(({ keep }, column) => !keep && columns[column]!.mayHold === kind).length
  const hidden = count('private')
  const skipped = count('skip')
  const names = countOpen('names')
  const phones = countOpen('phones')
  return [
    `${count('data')} in the data`,
    ...(hidden > 0 ? [`${hidden} private`] : []),
    ...(skipped > 0 ? [`${skipped} skipped`] : []),
    ...(names > 0 ? [`${names} may name people`] : []),
    ...(phones > 0 ? [`${phones} may hold a phone number`] : []),
  ].join(' · ')
}
