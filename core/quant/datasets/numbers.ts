import { norm } from '../model/answers'
import type { Decimals } from '../model/dataset-import'
import type { DecimalSign } from '../model/dataset-records'
import { isMissingAnswer } from '../model/missing-answers'

/** Reads an answer, or gives null when it is no number. */
export type NumberReader = (answer: string) => number | null

/** Digits in threes: `1,234.5` and `1.234,5`. */
const IN_THREES = {
  ',': /^-?[1-9]\d{0,2}(?:,\d{3})+(?:\.\d+)?$/,
  '.': /^-?[1-9]\d{0,2}(?:\.\d{3})+(?:,\d+)?$/,
}

/** `1 234,5` and `1’234.5`, with whichever blank a program puts there. */
const PARTED = /^-?[1-9]\d{0,2}(?:[ \u00a0\u2009\u202f’]\d{3})+(?:[.,]\d+)?$/
const PARTING = /[ \u00a0\u2009\u202f’]/g

/** `$1,148.50`, `23 %`, `CHF 40` */
const UNIT =
  /^(-?)(?:us|a|c)?([$€£¥₹]|(?:chf|eur|usd|gbp)\b) ?(?=\d)|(?<=\d)[ \u00a0\u202f]?([$€£¥₹%]|(?:chf|eur|usd|gbp|euros?)\b)$/i

/** An open answer may be as long as a file. */
const LONGEST = 50

const withoutUnit = (answer: string): string => answer.replace(UNIT, '$1')

/** What stands beside the numbers of a column. */
export const unitsOf = (answers: Iterable<string>): Set<string> => {
  const units = new Set<string>()
  for (const answer of answers) {
    const [, , before, behind] = UNIT.exec(answer) ?? []
    const unit = before ?? behind
    if (unit) units.add(unit.toLowerCase())
  }
  return units
}

/**
 * How the numbers of one column are meant: people write 1'200, 3,5 and 12,500.
 * `decimal` is what its data dictionary says. Where it says nothing, a comma before three
 * digits parts thousands, unless another answer shows that commas are decimal here.
 * Scripts read them the same way (`.qm_numbers`).
 */
export function numberReader(answers: Iterable<string>, decimal?: DecimalSign): NumberReader {
  const digitsOf = (answer: string) => {
    const digits = withoutUnit(answer).replaceAll("'", '')
    return decimal && PARTED.test(digits) ? digits.replace(PARTING, '') : digits
  }
  let thousands: DecimalSign = decimal === ',' ? '.' : ','
  for (const answer of decimal ? [] : answers) {
    if (answer.length > LONGEST) continue
    const digits = digitsOf(answer)
    if (/^-?[\d.]+,\d+$/.test(digits) && !IN_THREES[','].test(digits)) {
      thousands = '.'
      break
    }
  }
  return (answer) => {
    if (answer.length > LONGEST) return null
    const digits = digitsOf(answer)
    const whole = IN_THREES[thousands].test(digits) ? digits.replaceAll(thousands, '') : digits
    const plain = whole.replace(',', '.')
    return /^-?\d+(?:\.\d+)?$/.test(plain) ? Number(plain) : null
  }
}

/** The numbers that all of these are, or null; `$5` and `€5` are no two of a kind. */
export function numbersIn(answers: readonly string[], decimal?: DecimalSign): number[] | null {
  const read = numberReader(answers, decimal)
  const numbers: number[] = []
  for (const answer of answers) {
    const number = read(answer)
    if (number === null) return null
    numbers.push(number)
  }
  return unitsOf(answers).size > 1 ? null : numbers
}

/** What a number shows of its column: 1.234,5 leaves no doubt, 3,5 little, 9.150 leaves it open. */
function shown(answer: string): { sign: DecimalSign; doubt: 'none' | 'little' } | 'open' | null {
  if (answer.length > LONGEST) return null
  const number = withoutUnit(answer).replace(/['’\s]/g, '')
  const [first, ...more] = number.match(/[.,]/g) ?? []
  if (!first) return null
  const isParted = IN_THREES[first as DecimalSign].test(number)
  if (more.length > 0) return isParted ? { sign: first === ',' ? '.' : ',', doubt: 'none' } : null
  if (isParted) return 'open'
  return /^-?\d+[.,]\d+$/.test(number) ? { sign: first as DecimalSign, doubt: 'little' } : null
}

/**
 * What stands before the decimals of a column's numbers. `9.150` may be nine thousand or nine:
 * where no other answer tells, it is `usual`, what the rest of the file shows. Null where all
 * numbers are whole and written without signs, and where there are none.
 */
export function decimalSignsOf(answers: Iterable<string>, usual: DecimalSign): Decimals | null {
  const likely = new Set<DecimalSign>()
  let unsure: string | undefined
  let isParted = false
  for (const answer of answers) {
    const found = shown(answer)
    isParted ||= answer.length <= LONGEST && PARTED.test(withoutUnit(answer))
    if (found === 'open') unsure ??= answer
    else if (found?.doubt === 'none') return { sign: found.sign }
    else if (found) likely.add(found.sign)
  }
  // Where people wrote 3,5 and 3.5, the thousands of 9.150 aren't parted either.
  if (likely.size > 0) return { sign: likely.has('.') ? '.' : ',' }
  if (unsure !== undefined) return { sign: usual, unsure }
  return isParted ? { sign: usual } : null
}

/** `1,3` may be the options 1 and 3. */
function isPair(cell: string): boolean {
  const [, first, second] = /^([1-9]\d?),([1-9]\d?)$/.exec(cell) ?? []
  return Number(first) < Number(second)
}

/** Whether a column's cells are numbers with decimal commas; some platforms join options by them. */
export function hasDecimalCommas(cells: readonly string[], joinsOptions = false): boolean {
  const isDecimal = (cell: string) =>
    cell.length <= LONGEST &&
    /^-?[\d.]*\d,\d+$/.test(withoutUnit(cell)) &&
    !(joinsOptions && isPair(cell))
  if (!cells.some(isDecimal)) return false
  const answers = cells.filter((cell) => cell && !isMissingAnswer(norm(cell)))
  return numbersIn(answers) !== null && decimalSignsOf(answers, '.')?.sign === ','
}
