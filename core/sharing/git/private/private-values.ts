import { asMapping } from '../../../base/mapping'
import { isMissing, listed, norm } from '../../../quant/model/answers'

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
    const trimmed = text.trim()
    if (tellsSomething(trimmed)) into.add(trimmed)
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

/** What people write who don't want to tell. */
const NOTHING: ReadonlySet<string> = new Set(
  listed('yes, nein, oui, non, test, anonymous, anonym, anonyme, private, privat, xxx'),
)

/** Short numbers, dates and times are in every file, and so is "Prefer not to say". */
export function tellsSomething(text: string): boolean {
  if (text.length < 3 || (text.length <= 5 && /^[\d\s.,:/+-]+$/.test(text))) return false
  const form = norm(text)
  return !isMissing(form) && !NOTHING.has(form)
}
