import { inOneForm } from '../../../base/text'
import { isMissing, listed, norm } from '../../../quant/model/answers'
import { withoutCountries } from './countries'
import { isEveryday, smallWordsIn, standsAsName } from './everyday-words'

/** A Dataset's own keys in the private store: names that may be known, unlike what they hold. */
const STORE_KEYS = new Set(['dataset', 'variables', 'id'])

/** What a private store's documents hold that must never leave this machine. */
export function privateValues(documents: readonly unknown[]): string[] {
  const found = new Set<string>()
  const walk = (value: unknown): void => {
    if (typeof value === 'string') {
      const text = value.trim()
      if (tellsSomething(text)) found.add(text)
    } else if (Array.isArray(value)) value.forEach(walk)
    else if (typeof value === 'object' && value !== null)
      for (const [key, inside] of Object.entries(value)) if (!STORE_KEYS.has(key)) walk(inside)
  }
  documents.map(withoutCountries).forEach(walk)
  return [...found]
}

/** What people write who don't want to tell. */
const NOTHING: ReadonlySet<string> = new Set(
  listed('yes, nein, oui, non, test, anonymous, anonym, anonyme, private, privat, xxx'),
)

/** Short numbers, dates and times are in every file, and so is "Prefer not to say". */
function tellsSomething(text: string): boolean {
  if (text.length < 3 || (text.length <= 5 && /^[\d\s.,:/+-]+$/.test(text))) return false
  const form = norm(text)
  return !isMissing(form) && !NOTHING.has(form)
}

/** A word with what stands before it. */
const STEP = /[^\p{L}\p{N}]*[\p{L}\p{N}]+/gu
const FIRST_WORD = /[\p{L}\p{N}]/u
const ENDS_IN_WORD = /[\p{L}\p{N}]$/u
const STARTS_WITH_WORD = /^[\p{L}\p{N}]/u

/** So many values are compared one by one. */
const FEW = 8

interface Sought {
  text: string
  /** Where its first word begins. */
  at: number
}

interface Branch {
  here: Sought[]
  next: Map<string, Branch>
}

/** Tells whether a line holds something private. */
export type IsPrivate = (line: string) => boolean

/**
 * Looks for the values as words of their own, in any letter case. They are found by their
 * words, so that tens of thousands cost no more than a few. `ownTexts` are the app's, which every
 * Workspace holds: their words must stop no Sync.
 */
export function privateSearch(
  values: readonly string[],
  ownTexts: readonly string[] = [],
): IsPrivate {
  let search: IsPrivate | undefined
  return (line) => {
    search ??= searchFor(values, smallWordsIn(ownTexts)) // takes a while, and most Syncs send little or nothing
    return search(line)
  }
}

function searchFor(values: readonly string[], ownWords: ReadonlySet<string>): IsPrivate {
  const wordless: string[] = []
  const everyday = new Set<string>()
  const sought: Sought[] = []
  for (const text of new Set(values.map(longestLine).filter(tellsSomething).map(folded))) {
    const at = text.search(FIRST_WORD)
    const word = text.replace(/^[^\p{L}\p{N}]+|[^\p{L}\p{N}]+$/gu, '')
    if (at < 0) wordless.push(text)
    else if (isEveryday(word, ownWords)) everyday.add(word)
    else sought.push({ text, at })
  }
  const root = branchOf(sought, 0, 0)

  return (line) => {
    const text = folded(line)
    if (wordless.some((value) => holds(text, value))) return true
    const steps = text.match(STEP) ?? []
    let end = 0
    return steps.some((step, n) => {
      end += step.length
      const word = step.slice(step.search(FIRST_WORD))
      if (everyday.has(word) && isNamed(line, word)) return true
      const branch = root.next.get(word)
      return branch !== undefined && isIn(branch, text, end - word.length, steps, n + 1)
    })
  }
}

/** Whether the word names somebody anywhere in the line. */
function isNamed(line: string, word: string): boolean {
  const text = inOneForm(line)
  return [...text.matchAll(/[\p{L}\p{N}]+/gu)].some(
    ({ 0: written, index }) =>
      folded(written) === word &&
      standsAsName(text.slice(0, index), written, text.slice(index + written.length)),
  )
}

/** An answer of several lines is never on one: the longest gives it away. */
const longestLine = (value: string): string =>
  value
    .split(/[\r\n]+/)
    .map((line) => line.trim())
    .reduce((longest, line) => (line.length > longest.length ? line : longest))

function folded(text: string): string {
  if (/^[\0-\x7f]*$/.test(text)) return text.toLowerCase()
  return inOneForm(text).toUpperCase().toLowerCase().replaceAll('ς', 'σ')
}

/** Values that begin with the same `length` characters, from their first word on. */
function branchOf(values: Sought[], length: number, few = FEW): Branch {
  const branch: Branch = { here: [], next: new Map() }
  if (values.length <= few) return { ...branch, here: values }
  const groups = new Map<string, Sought[]>()
  for (const value of values) {
    STEP.lastIndex = value.at + length
    const step = STEP.exec(value.text)?.[0]
    if (step === undefined) branch.here.push(value)
    else if (!groups.get(step)?.push(value)) groups.set(step, [value])
  }
  for (const [step, group] of groups) branch.next.set(step, branchOf(group, length + step.length))
  return branch
}

function isIn(branch: Branch, text: string, at: number, steps: string[], depth: number): boolean {
  if (branch.here.some((value) => standsAt(text, value.text, at - value.at))) return true
  const next = branch.next.get(steps[depth] ?? '')
  return next !== undefined && isIn(next, text, at, steps, depth + 1)
}

const standsAt = (text: string, value: string, at: number): boolean =>
  at >= 0 &&
  text.startsWith(value, at) &&
  !ENDS_IN_WORD.test(text.slice(Math.max(0, at - 2), at)) &&
  !STARTS_WITH_WORD.test(text.slice(at + value.length, at + value.length + 2))

function holds(text: string, value: string): boolean {
  for (let at = text.indexOf(value); at >= 0; at = text.indexOf(value, at + 1))
    if (standsAt(text, value, at)) return true
  return false
}
