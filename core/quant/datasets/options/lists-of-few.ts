import { norm } from '../../model/answers'
import { countsOf } from '../numbers/answer-counts'

/** With fewer answers hardly any option comes often enough to be known by that. */
export const FEW = 30

/** So much of what few respondents chose was chosen more than once. */
const MOSTLY = 0.6

/** `She asks for it every week!` */
const SENTENCE = /\p{L}[.!?]$|(?:\S+ ){4}\S/u

/** An answer's parts, and how many gave it. */
interface List {
  parts: string[]
  n: number
}

/** How many chose each option, and in how many different answers it stands. */
function optionsIn(lists: readonly List[]): Map<string, { count: number; lists: number }> {
  const options = new Map<string, { count: number; lists: number }>()
  for (const { parts, n } of lists)
    for (const form of new Set(parts.map(norm))) {
      const { count = 0, lists = 0 } = options.get(form) ?? {}
      options.set(form, { count: count + n, lists: lists + 1 })
    }
  return options
}

/** Who lists things in their own words does so in any order; options keep theirs. */
function areInOrder(lists: readonly List[]): boolean {
  const pairs = new Set(
    lists.flatMap(({ parts }) =>
      parts.slice(1).map((part, at) => [parts[at]!, part].map(norm).join('\t')),
    ),
  )
  return ![...pairs].some((pair) => pairs.has(pair.split('\t').reverse().join('\t')))
}

/**
 * Whether few answers are lists of options that `separator` parts, or texts that have it: "Quiet, clean"
 * goes on with a small letter, where "Email, Phone" has one option beside another. Null where they don't
 * tell.
 */
export function areListsOfFew(answers: readonly string[], separator: string): boolean | null {
  const lists = [...countsOf(answers)].map(([answer, n]) => ({
    parts: answer.split(separator).flatMap((part) => part.trim() || []),
    n,
  }))
  const options = optionsIn(lists)
  const all = [...options.values()]
  const shared = all.filter((option) => option.lists > 1).length
  // What stands in one answer alone is one option: `A newspaper, radio or TV`
  if (shared === 0) return false

  // Who types options in by hand writes `Email, phone`; beside whole sentences that is a text, too.
  const isOwn = (part: string) => SENTENCE.test(part) && options.get(norm(part))?.count === 1
  const formOf = lists.some(({ parts }) => parts.some(isOwn)) ? (part: string) => part : norm
  const firsts = new Set(lists.map(({ parts: [first = ''] }) => formOf(first)))
  const further = lists.flatMap(({ parts, n }) => parts.slice(1).map((part) => ({ part, n })))
  const countOf = (some: typeof further) => some.reduce((sum, { n }) => sum + n, 0)
  const goOn = further.filter(({ part }) => /^\p{Ll}/u.test(part) && !firsts.has(formOf(part)))
  if (2 * countOf(goOn) > countOf(further)) return false

  const chosen = all.reduce((sum, { count }) => sum + count, 0)
  const again = all.reduce((sum, { count }) => sum + (count > 1 ? count : 0), 0)
  const areCapital = further.every(({ part }) => /^\p{Lu}/u.test(part))
  const once = all.filter(({ count }) => count === 1).length
  const areOptions = areCapital
    ? 2 * again >= chosen
    : shared > 1 && again >= MOSTLY * chosen && 2 * once < all.length
  return areOptions && areInOrder(lists) ? true : null
}
