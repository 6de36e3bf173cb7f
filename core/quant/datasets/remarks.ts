import { norm } from '../model/answers'
import { unitOf } from './currencies'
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
  const areCounted = others(answers, (answer) => !isNumber(answer)) !== null
  const hasOtherUnit = areCounted ? otherUnitsAmong(answers) : () => false
  const remarks = areCounted
    ? others(answers, (answer) => !isNumber(answer) || hasOtherUnit(answer))
    : null
  if (!remarks?.size) return others(answers, (answer) => !isDate(answer)) ?? new Set()
  const numbers = new Set(answers.filter((answer) => !remarks.has(answer)).map(norm))
  const words = [...remarks].filter((remark) => !isNumber(remark))
  const isOption = words.some(
    (remark) =>
      CODE.test(remark) ||
      (goesOn(numbers, norm(remark)) && (/\d/.test(remark) || isRepeated(answers, remark))),
  )
  return isOption ? new Set() : remarks
}

/** Null where they are no few. */
function others(
  answers: readonly string[],
  isOther: (answer: string) => boolean,
): ReadonlySet<string> | null {
  if (answers.length < ENOUGH) return null
  const most = Math.max(1, MOST * answers.length)
  const found: string[] = []
  for (const answer of answers) if (isOther(answer) && found.push(answer) > most) return null
  return new Set(found)
}

/** "2 weeks" among prices, and one amount in dollars among those in euros. */
function otherUnitsAmong(answers: readonly string[]): (answer: string) => boolean {
  const counts = new Map<RegExp, number>()
  for (const answer of answers) {
    const unit = unitOf(answer)
    if (unit) counts.set(unit, (counts.get(unit) ?? 0) + 1)
  }
  if (counts.size < 2) return () => false
  const [[usual] = []] = [...counts].sort(([, a], [, b]) => b - a)
  return (answer) => (unitOf(answer) ?? usual) !== usual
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
