import { asMapping } from '../../../base/mapping'
import { listed, norm } from '../../../quant/model/answers'
import { isMissingAnswer, saysNothing } from '../../../quant/model/missing-answers'

/** A Dataset's own keys in the private store: names that may be known, unlike what they hold. */
const STORE_KEYS = new Set(['dataset', 'variables', 'id'])

/** A private column as the Dataset's document describes it. */
export interface PrivateColumn {
  header: string
  question: string
}

export interface PrivateValues {
  /** Texts that must never leave this machine. */
  privateValues: string[]
  /** Those that answer another question than what somebody is called. */
  otherAnswers: ReadonlySet<string>
}

/**
 * What a private store's documents hold that must never leave this machine. `holdsNames` tells
 * the columns in which people say what they are called; whatever isn't in a column counts as a name.
 */
export function privateValues(
  documents: readonly unknown[],
  holdsNames: (column: PrivateColumn, answers: readonly string[]) => boolean = () => true,
): PrivateValues {
  const names = new Set<string>()
  const others = new Set<string>()
  const take = (text: string, into: Set<string>) => {
    const line = longestLine(text)
    if (tellsSomething(line)) into.add(line)
  }
  const walk = (value: unknown): void => {
    if (typeof value === 'string') take(value, names)
    else if (Array.isArray(value)) value.forEach(walk)
    else if (typeof value === 'object' && value !== null)
      for (const [key, inside] of Object.entries(value)) if (!STORE_KEYS.has(key)) walk(inside)
  }
  for (const document of documents) {
    const columns = columnsOf(document)
    if (!columns) walk(document)
    for (const { column, answers } of columns ?? []) {
      const into = holdsNames(column, answers) ? names : others
      for (const answer of answers) take(answer, into)
      if (into === names) for (const word of answers.flatMap(wordsInName)) names.add(word)
    }
  }
  for (const name of names) others.delete(name)
  return { privateValues: [...names, ...others], otherAnswers: others }
}

/** The columns of a Dataset's document; null for any other. */
function columnsOf(document: unknown): { column: PrivateColumn; answers: string[] }[] | null {
  const { variables, respondents, ...more } = asMapping(document) ?? {}
  const rows = Object.values(asMapping(respondents) ?? {})
  const isPlain = rows.every(
    (row): row is string[] =>
      Array.isArray(row) &&
      Array.isArray(variables) &&
      row.length <= variables.length &&
      row.every((cell) => typeof cell === 'string'),
  )
  const isDataset = Object.keys(more).every((key) => STORE_KEYS.has(key))
  if (!Array.isArray(variables) || !isPlain || !isDataset) return null
  return variables.map((variable, at) => {
    const { header, question } = asMapping(variable) ?? {}
    return {
      column: { header: String(header ?? ''), question: String(question ?? header ?? '') },
      answers: rows.flatMap((row) => row[at] || []),
    }
  })
}

/** An answer of several lines is never on one: the longest gives it away. */
export const longestLine = (value: string): string =>
  value
    .split(/[\r\n]+/)
    .map((line) => line.trim())
    .reduce((longest, line) => (line.length > longest.length ? line : longest))

/** What else stands in a name: `Frau Dr. Anna von der Heide`. */
const AROUND_NAMES: ReadonlySet<string> = new Set([
  ...listed('frau, herr, mrs, miss, mister, prof, professor, madame, monsieur, señor, señora'),
  ...listed('and, und, von, van, vom, zur, der, den, des, del, dos, das, las, los, bin, ibn, ter'),
])

/** A longer answer is a sentence. */
const MOST_WORDS = 5

/** Not initials, which are also those of much else. */
const SHORT_NAME = /^\p{Lu}\p{Ll}$/u

/** Anna Schmidt is written of as Anna, or as Frau Schmidt. */
function wordsInName(answer: string): string[] {
  const words = answer.match(/[\p{L}\p{M}]+/gu) ?? []
  if (words.length > MOST_WORDS || /\p{N}/u.test(answer)) return []
  const isWhole = words.length === 1
  return words.filter((word) =>
    word.length < 3
      ? isWhole && SHORT_NAME.test(word) && !saysNothing(norm(word))
      : tellsSomething(word) && !AROUND_NAMES.has(norm(word)),
  )
}

/** Whole names in Chinese, Japanese and Korean. */
const TWO_SIGNS = /^[\p{sc=Han}\p{sc=Hira}\p{sc=Kana}\p{sc=Hang}]{2}$/u

/** Short numbers, dates and times are in every file, and so is "Prefer not to say". */
export function tellsSomething(text: string): boolean {
  if (text.length < 3 && !TWO_SIGNS.test(text)) return false
  if (text.length <= 5 && /^[\d\s.,:/+-]+$/.test(text)) return false
  const form = norm(text)
  return !isMissingAnswer(form) && !saysNothing(form)
}
