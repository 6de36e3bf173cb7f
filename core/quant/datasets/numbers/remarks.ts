import { norm } from '../../model/answers'
import { type AnswerCounts, countOf } from './answer-counts'
import { isDate } from './dates'
import { unitsByAnswer, withoutKnownUnit } from './known-units'
import { isNumber, numbersIn } from './numbers'
import { optionPlace } from './range-places'
import { saysAbout, sharedUnits, withoutSharedUnit } from './shared-units'

/** Fewer don't tell what the others were asked for. */
const ENOUGH = 10
/** So many in a hundred may be remarks. */
const MOST = 0.05
/** And so many where the others typed their numbers. */
const MOST_TYPED = 0.3
/** Who offers lengths of time or prices offers no more. */
const MOST_LENGTHS = 7
/** More different numbers are no list of options. */
const MOST_OPTIONS = 12

/** `A12` among numbers is a code, and they are codes too; `2e-04` and `2,5,7` are no remarks either. */
const CODE =
  /^(?:\d{1,2}(?:[,;/+] ?\d{1,2}){2,}|[a-z]{1,3}[-_]?\d+|\d+[-_]?[a-z]{1,2}|-?[\d.,]+e[-+]?\d+)$/i

/** What a few wrote in their own words where everybody else gave a number, or a date: `about 5`. */
export function remarksAmong(counts: AnswerCounts): ReadonlySet<string> {
  const total = countOf(counts)
  if (total < ENOUGH) return new Set()
  const most = Math.max(1, MOST * total)
  const units = sharedUnits(counts.keys())
  const isWritten = (answer: string) => isNumber(withoutSharedUnit(answer, units))
  const owns = fewOf(
    counts,
    Math.max(most, MOST_TYPED * total),
    (answer) => !isWritten(answer) && !saysAbout(answer),
  )
  const words = owns && new Set([...counts.keys()].filter((answer) => !isWritten(answer)))
  const numbers = [...counts.keys()].filter((answer) => !words?.has(answer))
  const areTyped = words !== null && ([...words].some(saysAbout) || seemTyped(numbers, counts))
  const areFew = owns !== null && countOf(counts, owns) <= most
  const others = areTyped || areFew ? fewOf(counts, most, otherUnitsAmong(counts)) : null
  if (!words || !others || words.size + others.size === 0)
    return fewOf(counts, most, (answer) => !isDate(answer)) ?? new Set()
  const points = new Set(numbers.filter((answer) => !others.has(answer)).map(norm))
  const isOption = (word: string) =>
    CODE.test(word) ||
    (!areTyped &&
      !saysAbout(word) &&
      // What only one respondent wrote is nobody's option: `test`
      goesOn(points, norm(word)) &&
      (/\d/.test(word) || counts.get(word)! > 1))
  return [...words].some(isOption) ? new Set() : new Set([...words, ...others])
}

/**
 * Whether people typed these numbers: nobody is offered as many, nor `20` and `20 min`, and of a few options some
 * come again and again.
 */
function seemTyped(answers: readonly string[], counts: AnswerCounts): boolean {
  const numbers = new Set(answers.map((answer) => withoutKnownUnit(answer)))
  const given = countOf(counts, answers)
  return numbers.size > MOST_LENGTHS || numbers.size < answers.length || numbers.size >= given / 2
}

/** Null where they are no few. */
function fewOf(
  counts: AnswerCounts,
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
function otherUnitsAmong(counts: AnswerCounts): (answer: string) => boolean {
  const units = unitsByAnswer(counts.keys())
  const often = new Map<RegExp, number>()
  for (const [answer, unit] of units) often.set(unit, (often.get(unit) ?? 0) + counts.get(answer)!)
  const [[usual] = []] = [...often].sort(([, a], [, b]) => b - a)
  return (answer) => (units.get(answer) ?? usual) !== usual
}

/** "4 or more" is the last of 0, 1, 2 and 3, and "None of them" may stand beside these. */
function goesOn(numbers: ReadonlySet<string>, answer: string): boolean {
  const points = numbers.size <= MOST_OPTIONS ? numbersIn([...numbers]) : null
  if (!points) return false
  const at = /\d/.test(answer) ? optionPlace(answer)?.at : undefined
  return at === undefined || at > Math.max(...points) || at < Math.min(...points)
}
