/** Reads an answer, or gives null when it is no number. */
export type NumberReader = (answer: string) => number | null

/** Digits in threes: `1,234.5` and `1.234,5`. */
const IN_THREES = {
  ',': /^-?[1-9]\d{0,2}(?:,\d{3})+(?:\.\d+)?$/,
  '.': /^-?[1-9]\d{0,2}(?:\.\d{3})+(?:,\d+)?$/,
}

/**
 * How the numbers of one column are meant. People write 1'200, 3,5 and 12,500:
 * a comma before three digits parts thousands, unless another answer shows that
 * commas are decimal here. Scripts read them the same way (`.qm_numbers`).
 */
export function numberReader(answers: Iterable<string>): NumberReader {
  const digitsOf = (answer: string) => answer.replaceAll("'", '')
  let thousands: ',' | '.' = ','
  for (const answer of answers) {
    const digits = digitsOf(answer)
    if (/^-?[\d.]+,\d+$/.test(digits) && !IN_THREES[','].test(digits)) {
      thousands = '.'
      break
    }
  }
  return (answer) => {
    const digits = digitsOf(answer)
    const whole = IN_THREES[thousands].test(digits) ? digits.replaceAll(thousands, '') : digits
    const plain = whole.replace(',', '.')
    return /^-?\d+(?:\.\d+)?$/.test(plain) ? Number(plain) : null
  }
}

/** The numbers that all of these are, or null. */
export function numbersIn(answers: readonly string[]): number[] | null {
  const read = numberReader(answers)
  const numbers: number[] = []
  for (const answer of answers) {
    const number = read(answer)
    if (number === null) return null
    numbers.push(number)
  }
  return numbers
}
