import { norm } from '../../model/answers'
import type { Decimals } from '../../model/dataset-import'
import type { DecimalSign } from '../../model/dataset-records'
import { isMissingAnswer } from '../../model/missing-answers'
import { isMoney, LONGEST_NUMBER, withoutKnownUnit } from './known-units'
import { IN_THREES, numbersIn, PARTED } from './numbers'

/** What a number shows of its column: 1.234,5 leaves no doubt, 3,5 little, 9.150 leaves it open. */
function shown(answer: string): { sign: DecimalSign; doubt: 'none' | 'little' } | 'open' | null {
  if (answer.length > LONGEST_NUMBER) return null
  const number = withoutKnownUnit(answer).replace(/['’\s]/g, '')
  const [first, ...more] = number.match(/[.,]/g) ?? []
  if (!first) return null
  const isParted = IN_THREES[first as DecimalSign].test(number)
  if (more.length > 0) return isParted ? { sign: first === ',' ? '.' : ',', doubt: 'none' } : null
  // Only small prices have three decimals, as that of petrol: `33.000 €` are thousands.
  if (isParted && /^\D*\d\d/.test(number) && isMoney(answer))
    return { sign: first === ',' ? '.' : ',', doubt: 'none' }
  if (isParted) return 'open'
  return /^-?\d+[.,]\d+$/.test(number) ? { sign: first as DecimalSign, doubt: 'little' } : null
}

/** So many numbers tell how people round. */
const ENOUGH = 10

/** `51.100`, `9.500`, `12.000`: most pays end in a zero, and few measured numbers do. */
const areRound = (numbers: readonly string[]): boolean =>
  numbers.length >= ENOUGH
    ? numbers.filter((each) => each.endsWith('0')).length > numbers.length / 2
    : numbers.length > 2 &&
      numbers.every((each) => each.endsWith('00')) &&
      numbers.some((each) => /^\d\d/.test(each))

/**
 * What stands before the decimals of a column's numbers. `9.150` may be nine thousand or nine:
 * where no other answer tells, it is `usual`, what the rest of the file shows. Null where all
 * numbers are whole and written without signs, and where there are none.
 */
export function decimalSignsOf(answers: Iterable<string>, usual: DecimalSign): Decimals | null {
  const likely = new Set<DecimalSign>()
  const open: string[] = []
  let isParted = false
  const whole = { all: 0, thousands: 0 }
  for (const answer of answers) {
    if (/^[1-9]\d*$/.test(answer)) whole.all++
    if (/^[1-9]\d{3,}$/.test(answer)) whole.thousands++
    const found = shown(answer)
    isParted ||= answer.length <= LONGEST_NUMBER && PARTED.test(withoutKnownUnit(answer))
    if (found === 'open') open.push(withoutKnownUnit(answer))
    else if (found?.doubt === 'none') return { sign: found.sign }
    else if (found) likely.add(found.sign)
  }
  // Where people wrote 3,5 and 3.5, the thousands of 9.150 aren't parted either.
  if (likely.size > 0) return { sign: likely.has('.') ? '.' : ',' }
  const [unsure] = open
  if (unsure !== undefined) {
    // Beside 1440 and 5760, `4.440` is no small number.
    const areThousands = whole.thousands > 2 && whole.thousands > whole.all / 2
    const parting = areThousands || areRound(open) ? /[.,]/.exec(unsure)?.[0] : undefined
    return { sign: parting ? (parting === ',' ? '.' : ',') : usual, unsure }
  }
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
    cell.length <= LONGEST_NUMBER &&
    /^-?[\d.]*\d,\d+$/.test(withoutKnownUnit(cell)) &&
    !(joinsOptions && isPair(cell))
  if (!cells.some(isDecimal)) return false
  const answers = cells.filter((cell) => cell && !isMissingAnswer(norm(cell)))
  return numbersIn(answers) !== null && decimalSignsOf(answers, '.')?.sign === ','
}
