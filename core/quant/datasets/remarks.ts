import { norm } from '../model/answers'
import { unitOf } from './currencies'
import { isDate } from './dates'
import { isNumber, numbersIn } from './numbers'
import { optionPlace } from './option-order'
import { sharedUnits, withoutShared } from './shared-units'

/** Fewer don't tell what the others were asked for. */
const ENOUGH = 10
/** So many in a hundred may be remarks. */
const MOST = 0.05
/** And so many where the others gave more different numbers than there are options. */
const MOST_BESIDE_NUMBERS = 0.2
/** More different numbers are no list of options. */
const MOST_OPTIONS = 12

/** `A12` among numbers is a code, and they are codes too; `2e-04` is no remark either. */
const CODE = /^(?:[a-z]{1,3}[-_]?\d+|\d+[-_]?[a-z]{1,2}|-?[\d.,]+e[-+]?\d+)$/i

/** How often each answer was given: most columns have few different ones, and each is looked at once. */
export type Counts = ReadonlyMap<string, number>

export function countsOf(answers: Iterable<string>): Map<string, number> {
  const counts = new Map<string, number>()
  for (const answer of answers) counts.set(answer, (counts.get(answer) ?? 0) + 1)
  return counts
}

/** What a few wrote in their own words where everybody else gave a number, or a date: `about 5`. */
export function remarksAmong(counts: Counts): ReadonlySet<string> {
  const total = [...counts.values()].reduce((sum, n) => sum + n, 0)
  if (total < ENOUGH) return new Set()
  const most = Math.max(1, MOST * total)
  const noNumbers = noNumbersAmong(counts, total, most)
  const hasOtherUnit = noNumbers ? otherUnitsAmong(counts) : () => false
  const inOthers = noNumbers && fewOf(counts, most, hasOtherUnit)
  if (!inOthers || noNumbers.size + inOthers.size === 0)
    return fewOf(counts, most, (answer) => !isDate(answer)) ?? new Set()
  const remarks = new Set([...noNumbers, ...inOthers])
  const numbers = new Set([...counts.keys()].filter((answer) => !remarks.has(answer)).map(norm))
  const isOption = [...remarks].some(
    (remark) =>
      noNumbers.has(remark) &&
      (CODE.test(remark) ||
        // What only one respondent wrote is nobody's option: `test`
        (goesOn(numbers, norm(remark)) && (/\d/.test(remark) || counts.get(remark)! > 1))),
  )
  return isOption ? new Set() : remarks
}

/** Null where they are no few. */
function noNumbersAmong(counts: Counts, total: number, most: number): ReadonlySet<string> | null {
  const units = sharedUnits(counts.keys())
  const mayBeMany = MOST_BESIDE_NUMBERS * total
  const found = fewOf(
    counts,
    Math.max(most, mayBeMany),
    (answer) => !isNumber(withoutShared(answer, units)),
  )
  const count = [...(found ?? [])].reduce((sum, answer) => sum + counts.get(answer)!, 0)
  return count <= most || counts.size - found!.size > MOST_OPTIONS ? found : null
}

/** Null where they are no few. */
function fewOf(
  counts: Counts,
  most: number,
  isOne: (answer: string) => boolean,
): ReadonlySet<string> | null {
  const found = new Set<string>()
  let count = 0
  for (const [answer, n] of counts) {
    if (!isOne(answer)) continue
    count += n
    if (count > most) return null
    found.add(answer)
  }
  return found
}

/** "2 weeks" among prices, and one amount in dollars among those in euros. */
function otherUnitsAmong(counts: Counts): (answer: string) => boolean {
  const units = new Map<RegExp, number>()
  for (const [answer, n] of counts) {
    const unit = unitOf(answer)
    if (unit) units.set(unit, (units.get(unit) ?? 0) + n)
  }
  if (units.size < 2) return () => false
  const [[usual] = []] = [...units].sort(([, a], [, b]) => b - a)
  return (answer) => (unitOf(answer) ?? usual) !== usual
}

/** "4 or more" is the last of 0, 1, 2 and 3, and "None of them" may stand beside these. */
function goesOn(numbers: ReadonlySet<string>, answer: string): boolean {
  const points = numbers.size <= MOST_OPTIONS ? numbersIn([...numbers]) : null
  if (!points) return false
  const at = /\d/.test(answer) ? optionPlace(answer)?.at : undefined
  return at === undefined || at > Math.max(...points) || at < Math.min(...points)
}
