import { isColumnCode, norm } from '../../model/answers'
import type { ColumnGuess } from '../../model/dataset-import'
import type { DecimalSign } from '../../model/dataset-records'
import { lastPartOf, NAMES } from '../../model/personal-headers'
import { asksWhereDotsPart } from '../numbers/decimal-languages'
import { decimalSignsOf, hasDecimalCommas } from '../numbers/decimal-signs'
import { numbersIn } from '../numbers/numbers'
import { withoutSharedUnits } from '../numbers/shared-units'
import { cellsOf, type SurveyTable } from '../table/survey-table'
import { addScales } from './column-scales'
import { columnTypeOf } from './column-type'
import { answersIn, type ColumnAnswers } from './given-answers'
import { peopleIn } from './people-in-column'

/** How long somebody took for a page, in seconds. */
const MEASURED = /_(?:first click|last click|page submit)$/i

const SAMPLES = 3
/** One answer may fill a file: the window shows its beginning. */
const SAMPLE_LENGTH = 200

/** `12,500`, `$1,200`, as some who ask in Spanish write it */
const PARTED_BY_COMMA = /^\D{0,4}\d{1,3},\d{3}\D{0,5}$/

/** What the file tells of all its columns. */
type TableFacts = Pick<SurveyTable, 'hasTightCommas'>

/** What each column of a survey seems to hold. */
export function guessesOf(table: SurveyTable): ColumnGuess[] {
  const cells = table.columns.map((_, column) => cellsOf(table, column))
  const usual = usualSign(table, cells)
  const given = cells.map(answersIn)
  const guesses = table.columns.map((header, column) => {
    const question = table.questions[column] ?? header
    const guess = guessColumn(header, question, cells[column]!, table, usual, given[column])
    correctByFile(guess, table, column, cells[column]!)
    return guess
  })
  // Nobody takes 12,400 for 12.4 beside a 2.5.
  if (usual === '.' && guesses.some(({ decimals }) => decimals && !decimals.unsure))
    for (const { decimals } of guesses)
      if (decimals?.unsure?.includes(',')) decimals.unsure = undefined
  addScales(guesses, given, table)
  return guesses
}

/** What stands before decimals where a column doesn't tell. */
function usualSign(table: SurveyTable, columns: readonly (readonly string[])[]): DecimalSign {
  const hasCommas = (cells: readonly string[]) => hasDecimalCommas(cells, table.hasTightCommas)
  const isPartedByDots = () =>
    asksWhereDotsPart(table.questions) &&
    !columns.some((cells) => cells.some((cell) => PARTED_BY_COMMA.test(cell)))
  return table.hasSemicolons || columns.some(hasCommas) || isPartedByDots() ? ',' : '.'
}

/** What the file says of a column counts more than what its answers look like. */
function correctByFile(
  guess: ColumnGuess,
  { oneSign, measured, lists, values }: SurveyTable,
  column: number,
  cells: readonly string[],
): void {
  const hasOneSign = oneSign?.[column] || MEASURED.test(guess.header)
  const hasComma = hasOneSign && cells.some((cell) => cell.includes(','))
  // `250.000đ` beside 250000: somebody typed that dot.
  const isMeasured = measured?.[column] && cells.some((cell) => /^-?\d+\.\d+$/.test(cell))
  if (guess.decimals && (isMeasured || hasOneSign)) guess.decimals = { sign: hasComma ? ',' : '.' }
  if (lists?.has(column) && !guess.pii && cells.some((cell) => /[;|]/.test(cell)))
    Object.assign(guess, { type: 'multiple', mayHold: undefined })
  if (!values?.[column]?.length) return
  const isChoice = guess.type === 'ordinal' || guess.type === 'single'
  if (!isChoice && !guess.pii) guess.type = 'single'
  // Whoever made the survey wrote its answers.
  guess.mayHold = undefined
}

export function guessColumn(
  header: string,
  question: string,
  cells: readonly string[],
  facts: TableFacts = {},
  /** What stands before decimals, as far as the other columns show. */
  usual: DecimalSign = '.',
  given: ColumnAnswers = answersIn(cells),
): ColumnGuess {
  const { filled, answers, written, asides } = given
  const distinct = new Set(written.keys())
  const bare = withoutSharedUnits(distinct)
  const decimals = decimalSignsOf(bare, usual)
  const isOption = isOneOption(question, distinct.size > 0 ? distinct : new Set(asides.keys()))
  const title = isColumnCode(header) ? question : header
  const numbers = numbersIn(bare, decimals?.sign)
  const found = columnTypeOf(title, answers, distinct, cells.length, numbers, facts)
  const type = isOption && (distinct.size === 0 || found === 'text') ? 'single' : found
  const { telling, ...people } = peopleIn({ header, question, type, isOption, given })
  return {
    header,
    question,
    type,
    ...people,
    ...(telling && { telling: telling.slice(0, SAMPLE_LENGTH) }),
    samples: firstDifferent(filled, SAMPLES).map((text) => text.slice(0, SAMPLE_LENGTH)),
    ...(decimals && { decimals }),
    distinct: distinct.size,
    empty: cells.length - filled.length,
  }
}

/** Whether the column is for the one answer that stands in it: `Which channels? - Email` */
function isOneOption(question: string, given: ReadonlySet<string>): boolean {
  const [only = ''] = given
  return (
    given.size === 1 &&
    (` - ${norm(question)}`.endsWith(` - ${only}`) || norm(lastPartOf(question) ?? '') === only)
  )
}

/** So many answers tell what people were asked for. */
const TELLING = 1000

/**
 * Whether respondents say in a private column what they are called. Where nobody but the researcher
 * could know, it is private because they do.
 */
export function holdsNames(
  { header, question }: { header: string; question: string },
  answers: readonly string[],
): boolean {
  const guess = guessColumn(header, question, answers.slice(0, TELLING))
  return guess.piiReason === NAMES || guess.mayHold === 'names'
}

function firstDifferent(texts: Iterable<string>, most: number): string[] {
  const found = new Set<string>()
  for (const text of texts) if (found.add(text).size === most) break
  return [...found]
}
