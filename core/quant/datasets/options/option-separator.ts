import { norm } from '../../model/answers'
import { countsOf } from '../numbers/answer-counts'
import { areListsOfFew, FEW } from './lists-of-few'

const SEPARATORS = [';', '|', '/', ',']
const MOST_OPTIONS = 30
/** So many in a hundred may name what isn't among the options. */
const MOST_OWN = 0.15

/** With others inside: `Chat (at work, at home (both))` */
const BRACKETS = /\([^()]*(?:\([^()]*\)[^()]*)*\)/g

/** An answer with another sign for its commas inside brackets, which separate nothing. */
export const withInnerCommas = (answer: string, sign: string): string =>
  answer.includes('(') ? answer.replace(BRACKETS, (text) => text.replaceAll(',', sign)) : answer

/** `03/2018`, `4/5`, `04/03/2024 10h15` */
const areFractions = (answers: readonly string[]): boolean =>
  answers.every((answer) => !answer.includes('/') || /^\d+(?: ?\/ ?\d+)+(?!\d*\/)/.test(answer))

/** Whether a slash stands between the same two words each time, which nobody chose by themselves: `Bus/tram`, `900 €/month` */
function isWithinOne(answers: readonly string[]): boolean {
  const pairs = new Set(
    answers.flatMap((answer) => norm(answer).match(/[^\s,;/]+\/[^\s,;/]+/g) ?? []),
  )
  const [pair = ''] = pairs
  const words = pair.split('/')
  return pairs.size === 1 && !answers.some((answer) => words.includes(norm(answer)))
}

/** Fewer things are options, also where somebody typed them from paper. */
const MANY_THINGS = 8

/**
 * Whether people typed the many things that they name, most of them one: forms write an option alike each
 * time, none twice and all in their order, and somebody who bought "Pasta, coffee" may be next to "Coffee".
 */
function areTyped(
  answers: readonly string[],
  joined: readonly string[],
  separator: string,
): boolean {
  const alone = new Map(answers.map((answer) => [norm(answer), answer.trim()]))
  const lists = joined.map((answer) => answer.split(separator).map((part) => part.trim()))
  const parts = lists.map((list) => list.map(norm).filter(Boolean))
  if (new Set(parts.flat()).size <= MANY_THINGS) return false
  const isOtherwise = (part: string) => (alone.get(norm(part)) ?? part) !== part
  return (
    parts.some((list) => new Set(list).size < list.length) ||
    lists.filter((list) => list.some(isOtherwise)).length > lists.length / 2 ||
    !haveOneOrder(parts)
  )
}

/** Whether no two things stand in both orders, nor three in a circle: what is first nowhere behind goes, one by one. */
function haveOneOrder(lists: readonly (readonly string[])[]): boolean {
  let left = lists.filter((list) => list.length > 1)
  while (left.length > 0) {
    const behind = new Set(left.flatMap((list) => list.slice(1)))
    if (left.every(([first]) => behind.has(first!))) return false
    left = left
      .map((list) => (behind.has(list[0]!) ? list : list.slice(1)))
      .filter((list) => list.length > 1)
  }
  return true
}

/** So much of what stands together stands alone elsewhere, too. */
const MOST_KNOWN = 0.8

/** Whether the few longer answers are made of what many chose alone: `Phone`, `Email`, and once `Email|Phone`. */
function areOfKnown(
  answers: readonly string[],
  joined: readonly string[],
  separator: string,
): boolean {
  if (joined.length === 0) return false
  const others = answers.filter((answer) => !answer.includes(separator))
  const alone = countsOf(others.map(norm))
  const parts = joined.flatMap((answer) => answer.split(separator).map(norm).filter(Boolean))
  const known = parts.filter((part) => alone.has(part) && /\p{L}/u.test(part))
  return (
    alone.size > 2 &&
    alone.size <= Math.min(MOST_OPTIONS, others.length / 2) &&
    parts.length > joined.length &&
    // Hardly anybody writes a semicolon.
    known.length >= (separator === ',' || separator === '/' ? MOST_KNOWN : 0.5) * parts.length &&
    !areTyped(answers, joined, separator)
  )
}

/** `Email; a letter`, `Fine;)` */
const IN_TEXT = /\s[;|]|[;|](?:\s|[^\p{L}\d]*$)/u

/** So much of what was chosen stands in several different answers. */
const MOSTLY_SHARED = 0.6

/** Whether a form wrote lists of options, as `Email;Phone`: people put a blank behind such a sign. */
function areWrittenByForm(
  answers: readonly string[],
  joined: readonly string[],
  separator: string,
): boolean {
  if (joined.length < 2 || !/[;|]/.test(separator) || joined.some((each) => IN_TEXT.test(each)))
    return false
  // A large survey has few different lists.
  const lists = [...countsOf(answers)].map(([answer, n]) => ({
    parts: answer.split(separator).map(norm),
    n,
  }))
  const options = countsOf(lists.flatMap(({ parts }) => parts))
  let chosen = 0
  let shared = 0
  for (const { parts, n } of lists) {
    chosen += n * parts.length
    shared += n * parts.filter((part) => options.get(part)! > 1).length
  }
  return shared >= MOSTLY_SHARED * chosen
}

/** What stands between several options in one answer. */
export function separatorOf(
  answers: readonly string[],
  distinct: ReadonlySet<string>,
  { hasTightCommas }: { hasTightCommas?: boolean } = {},
): string | null {
  const separates = (separator: string): boolean => {
    const joined = answers.filter((answer) => answer.includes(separator))
    if (areWrittenByForm(answers, joined, separator)) return true
    if (joined.length < Math.max(2, 0.2 * answers.length))
      return areOfKnown(answers, joined, separator)
    if (joined.length < answers.length / 2 && areTyped(answers, joined, separator)) return false
    if (separator === '/' && (isWithinOne(answers) || areFractions(answers))) return false
    // `$18,000 - 35,999`
    const inNumbers = joined.filter((answer) => /\d,\d{3}(?!\d)/.test(answer)).length
    if (separator === ',' && inNumbers > joined.length / 2) return false
    // Where such commas stood between others, another sign does now: these belong to texts.
    const isInText = (answer: string) =>
      (hasTightCommas && answer.includes(', ')) || withInnerCommas(answer, '') !== answer
    if (separator === ',' && answers.some(isInText)) return false
    const areLists = answers.length < FEW ? areListsOfFew(answers, separator) : null
    return areLists ?? haveSharedParts(answers, distinct, separator)
  }
  // Some forms end every answer with it, also where only one was chosen.
  if (answers.length > 1 && answers.every((answer) => /[^;];$/.test(answer))) return ';'
  return SEPARATORS.find(separates) ?? null
}

/**
 * Whether the answers are made of few parts that come again and again, as options do and the words of texts
 * don't.
 */
function haveSharedParts(
  answers: readonly string[],
  distinct: ReadonlySet<string>,
  separator: string,
): boolean {
  const counts = new Map<string, number>()
  const mostOwn = MOST_OWN * answers.length
  for (const [answer, n] of countsOf(answers))
    for (const part of answer.split(separator)) {
      const option = norm(part)
      if (option) counts.set(option, (counts.get(option) ?? 0) + n)
      if (counts.size > MOST_OPTIONS + mostOwn) return false
    }
  const repeated = [...counts.values()].filter((count) => count > 1).length
  const own = counts.size - repeated
  const comeAgain = own <= mostOwn || repeated >= 0.6 * counts.size
  return counts.size < distinct.size && repeated <= MOST_OPTIONS && comeAgain
}

/** What parts the options where the researcher says that there are several: the sign that most answers have. */
export function likelySeparator(answers: readonly string[]): string | null {
  // `3,50`
  const texts = answers.map((answer) => answer.replace(/(?<=\d),(?=\d)/g, ''))
  const counts = SEPARATORS.map((sign) => texts.filter((text) => text.includes(sign)).length)
  const most = Math.max(...counts)
  return most > 0 ? SEPARATORS[counts.indexOf(most)]! : null
}
