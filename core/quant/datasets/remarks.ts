import { norm } from '../model/answers'
import { isDate } from './dates'
import { isNumber, numbersIn } from './numbers'
import { optionPlace } from './option-order'

/** Fewer don't tell what the others were asked for. */
const ENOUGH = 10
/** So many in a hundred may be remarks. */
const MOST = 0.05
/** More different numbers are no list of options. */
const MOST_OPTIONS = 12

/** `A12` among numbers is a code, and they are codes too; `2e-04` is no remark either. */
const CODE = /^(?:[a-z]{1,3}[-_]?\d+|\d+[-_]?[a-z]{1,2}|-?[\d.,]+e[-+]?\d+)$/i

/** What a few wrote in their own words where everybody else gave a number, or a date: `about 5`. */
export function remarksAmong(answers: readonly string[]): ReadonlySet<string> {
  const remarks = others(answers, isNumber)
  if (remarks.size === 0) return others(answers, isDate)
  const numbers = new Set(answers.filter((answer) => !remarks.has(answer)).map(norm))
  const isOption = [...remarks].some(
    (remark) =>
      CODE.test(remark) ||
      (goesOn(numbers, norm(remark)) && (/\d/.test(remark) || isRepeated(answers, remark))),
  )
  return isOption ? new Set() : remarks
}

function others(
  answers: readonly string[],
  isCounted: (answer: string) => boolean,
): ReadonlySet<string> {
  if (answers.length < ENOUGH) return new Set()
  const most = Math.max(1, MOST * answers.length)
  const found: string[] = []
  for (const answer of answers)
    if (!isCounted(answer) && found.push(answer) > most) return new Set()
  return new Set(found)
}

/** What only one respondent wrote is nobody's option: `test` */
const isRepeated = (answers: readonly string[], remark: string): boolean =>
  answers.indexOf(remark) < answers.lastIndexOf(remark)

/** "4 or more" is the last of 0, 1, 2 and 3, and "None of them" may stand beside these. */
function goesOn(numbers: ReadonlySet<string>, answer: string): boolean {
  const points = numbers.size <= MOST_OPTIONS ? numbersIn([...numbers]) : null
  if (!points) return false
  const at = /\d/.test(answer) ? optionPlace(answer)?.at : undefined
  return at === undefined || at > Math.max(...points) || at < Math.min(...points)
}
