import type { DecimalSign } from '../../model/dataset-records'
import { isPlainNumber, knownUnitsOf, LONGEST_NUMBER, withoutKnownUnit } from './known-units'

/** Reads an answer, or gives null when it is no number. */
export type NumberReader = (answer: string) => number | null

/** Digits in threes: `1,234.5` and `1.234,5`; in India `2,85,343`. */
export const IN_THREES = {
  ',': /^-?(?:[1-9]\d{0,2}(?:,\d{3})+|[1-9]\d?(?:,\d\d)+,\d{3})(?:\.\d+)?$/,
  '.': /^-?[1-9]\d{0,2}(?:\.\d{3})+(?:,\d+)?$/,
}

/** `1 234,5` and `1’234.5`, with whichever blank a program puts there. */
export const PARTED = /^-?[1-9]\d{0,2}(?:[ \u00a0\u2009\u202f’]\d{3})+(?:[.,]\d+)?$/
const PARTING = /[ \u00a0\u2009\u202f’]/g

/** `$1,148.50`, `23 %`, `CHF 40`: what may stand beside the numbers of Datasets that name no units. */
const UNIT =
  /^(-?)(?:us|a|c)?([$€£¥₹]|(?:chf|eur|usd|gbp)\b) ?(?=\d)|(?<=\d)[ \u00a0\u202f]?([$€£¥₹%]|(?:chf|eur|usd|gbp|euros?)\b)$/i

/** `62` of `62 people`: `units` are taken away one after another. */
export function withoutUnits(answer: string, units: readonly string[]): string {
  let number = answer
  for (const unit of units)
    if (number.endsWith(unit)) number = number.slice(0, -unit.length).trim()
    else if (number.startsWith(unit)) number = number.slice(unit.length).trim()
    else if (number.startsWith(`-${unit}`)) number = `-${number.slice(unit.length + 1).trim()}`
  return number
}

/**
 * How the numbers of one column are meant: people write 1'200, 3,5 and 12,500.
 * `decimal` and `units` are what its data dictionary says. Where it says nothing, a comma before
 * three digits parts thousands, unless another answer shows that commas are decimal here.
 * Scripts read them the same way (`.qm_numbers`).
 */
export function numberReader(
  answers: Iterable<string>,
  decimal?: DecimalSign,
  units: readonly string[] = [],
): NumberReader {
  const digitsOf = (answer: string) => {
    const digits = withoutUnits(answer, units).replace(UNIT, '$1').replaceAll("'", '')
    return decimal && PARTED.test(digits) ? digits.replace(PARTING, '') : digits
  }
  let thousands: DecimalSign = decimal === ',' ? '.' : ','
  for (const answer of decimal ? [] : answers) {
    if (answer.length > LONGEST_NUMBER) continue
    const digits = digitsOf(answer)
    if (/^-?[\d.]+,\d+$/.test(digits) && !IN_THREES[','].test(digits)) {
      thousands = '.'
      break
    }
  }
  return (answer) => {
    if (answer.length > LONGEST_NUMBER) return null
    const digits = digitsOf(answer)
    const whole = IN_THREES[thousands].test(digits) ? digits.replaceAll(thousands, '') : digits
    const plain = whole.replace(',', '.')
    return /^-?\d+(?:\.\d+)?$/.test(plain) ? Number(plain) : null
  }
}

const READERS = [numberReader([], '.'), numberReader([], ',')]

/** Whether it is a number by itself, however it is written. */
export function isNumber(answer: string): boolean {
  if (isPlainNumber(answer)) return true
  const written = withoutKnownUnit(answer)
  return READERS.some((read) => read(written) !== null)
}

/** The numbers that all of these are, or null; `$5` and `€5` are no two of a kind. */
export function numbersIn(answers: readonly string[], decimal?: DecimalSign): number[] | null {
  if (!answers.every((answer) => /\d/.test(answer))) return null // as most texts show at once
  const written = answers.map(withoutKnownUnit)
  const read = numberReader(written, decimal)
  const numbers: number[] = []
  for (const answer of written) {
    const number = read(answer)
    if (number === null) return null
    numbers.push(number)
  }
  return knownUnitsOf(answers).size > 1 ? null : numbers
}
