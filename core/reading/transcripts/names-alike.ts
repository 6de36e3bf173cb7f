import { HAS_SIGN, isNobody, kindOf, looksLikeName, withoutRole } from './turn-names'

/** What a name's form says of it. */
export type NameForm = 'alike' | 'unlike' | 'noName' | 'nobody' | 'any'

/** Of the turns of whoever comes second. */
const OFTEN_SHARE = 1 / 10

/**
 * Tells names by what those who speak often are called, as in `P1`, `P2`, or `Doe, John`. `counts` has the most
 * frequent first.
 */
export function formsAmong(counts: ReadonlyMap<string, number>): (name: string) => NameForm {
  const [, second = 0] = counts.values()
  const often = Math.max(2, second * OFTEN_SHARE)
  const names = [...counts.keys()].filter(
    (name) => counts.get(name)! >= often && (looksLikeName(name) || HAS_SIGN.test(name)),
  )
  const known = new Set(names)
  const kinds = new Map<string, number>()
  for (const name of names) kinds.set(kindOf(name), (kinds.get(kindOf(name)) ?? 0) + 1)
  const [kind, alike] = [...kinds].sort(([, a], [, b]) => b - a)[0] ?? ['', 0]
  const hasSign = HAS_SIGN.test(kind)
  const mostWords = names.reduce((most, name) => Math.max(most, wordsIn(name)), 0)
  return (name) => {
    if (isNobody(name)) return 'nobody'
    const isName = looksLikeName(name)
    // Any word may look like `Ana`, and in some scripts any two like `Ana Horvat`.
    const isTelling = hasSign || (alike > 1 && kind !== 'a' && isCased(name))
    if (holdsAny(known, name)) return 'alike'
    if (isTelling && kindOf(name) === kind && (hasSign || isName)) return 'alike'
    const isLong = !isCased(name) && withoutRole(name) === name && wordsIn(name) > mostWords
    if (!isName || isLong) return 'noName'
    // Whoever asks may be called otherwise: `I`, beside `P1` and `P2`.
    return isTelling && alike > 1 && alike >= names.length - 1 ? 'unlike' : 'any'
  }
}

/** `Ana Horvat, moderator` is called `Ana` from then on. "Ana said" isn't. */
function holdsAny(known: ReadonlySet<string>, name: string): boolean {
  const [own = '', role] = name.split(/\s*[,،、(（]/)
  const mayBeAnybody = role !== undefined || (isCased(name) && looksLikeName(name))
  return mayBeAnybody && own.split(/\s+/).some((word) => word !== name && known.has(word))
}

const wordsIn = (name: string): number => name.split(/\s+/).length
const isCased = (name: string): boolean => /\p{Lu}/u.test(name)
