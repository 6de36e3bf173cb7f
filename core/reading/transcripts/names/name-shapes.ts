/** The most frequent first. */
export function countNames(turns: readonly { name: string }[]): Map<string, number> {
  const counts = new Map<string, number>()
  for (const { name } of turns) counts.set(name, (counts.get(name) ?? 0) + 1)
  return new Map([...counts].sort(([, a], [, b]) => b - a))
}

/** Two or more speak again and again. */
export const takeTurns = (counts: ReadonlyMap<string, number>): boolean =>
  [...counts.values()].filter((count) => count > 1).length > 1

/** Georgian knows no capital letters, though each of its letters counts as a small one. */
export const SMALL = String.raw`(?!\p{Script=Georgian})\p{Ll}`
const BEGINS_SMALL = new RegExp(`^\\P{L}*${SMALL}`, 'u')

const PARTICLES =
  /^(?:(?:dr|prof|mgr|ing)\.?|a[fl]|and|bin|con|d[aeiuo]|de[lnr]|dela|dos|el|en|et|e|i|ibn|la|le|med\.?|mit|o[fgr]|och|oder|['’]?t|te[nr]|the|und|v[ao]n|with|y|zu)$/

/** `Unknown speaker`, `Note taker`, `Male voice` */
const ROLE =
  /^(?:speaker|voice|taker|interviewer|moderator|facilitator|researcher|observer|participant|respondent)$/

const NUMBERED = /^(?:\p{N}+\.? \p{L}+|\p{L}+(?: \p{L}{1,3}\.)? \p{N}+)$/u

/** `Ana Horvat (moderator)` may be called `Ana` later on. */
export const withoutRole = (name: string): string => name.replace(/\s*\([^()]*\)$/, '')

/** Each word has a capital letter, or a sign: `Doe, John`, `P3 – Maria`, `mujer 2`. Some scripts know none. */
export const looksLikeName = (name: string): boolean => {
  const words = withoutRole(name).split(/\s+/)
  const isCapital = (word: string, at: number) =>
    !BEGINS_SMALL.test(word) ||
    /^(?:d['’]|i)\p{Lu}/u.test(word) ||
    (at < words.length - 1 ? PARTICLES : ROLE).test(word)
  return (
    !/[、，،]/.test(name) && (words.length === 1 || NUMBERED.test(name) || words.every(isCapital))
  )
}

export const isCased = (name: string): boolean => /\p{Lu}/u.test(name)

/** More than letters, as in `P7 – Jonas`. */
export const HAS_SIGN = /[\p{N}&|#/*:+@–-]/u

/** Scripts without capitals are told from others: there, "Laptop" is no speaker's name. */
const kindOfWord = (word: string): string =>
  word.toLowerCase() === word.toUpperCase() ? 'x' : /^\p{Lu}+$/u.test(word) ? 'A' : 'a'

/** In a group, `Participant #7` may speak once, and `P7 – Jonas`: others are called alike. */
export const kindOf = (name: string): string =>
  name
    .replace(/\p{N}+/gu, '0')
    .replace(/\p{L}[\p{L}\p{M}.'’-]+/gu, kindOfWord)
    .replace(/([ax])(?: \1)+/gi, '$1 $1')
