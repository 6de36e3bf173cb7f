import { clip, inOneForm } from '../../../base/text'
import { shortHash } from '../../../system/hash'
import type { PrivatePlace } from '../../model/git-sync'
import type { Nobody } from './nobody'
import { comparable, type Match, privateSearch } from './private-search'
import type { PrivateValues } from './private-values'
import { isWholeSentence, sentenceAround } from './sentence'

export interface PrivateTexts extends Partial<PrivateValues> {
  /** What the researcher has said of them before. */
  nobody?: Nobody
  /** What the app itself writes into every Workspace, by path. */
  ownTexts?: Readonly<Record<string, string>>
  /** What it begins other files with, in which it explains them. */
  fileStarts?: readonly string[]
}

/** A private value that nobody has said anything of yet. */
export interface PrivateFind extends PrivatePlace {
  value: string
  isName: boolean
  /** What the researcher's answer goes by; null where it holds for the word. */
  sentence: string | null
  /** Whom the line names as the author of a record. */
  author: string | null
}

/** A line, by its number; null for a file's own name. */
export type FindPrivate = (
  text: string,
  path: string,
  line: number | null,
) => readonly PrivateFind[]

const NONE: readonly PrivateFind[] = []

/** As much as a dialog shows on either side. */
const SHOWN = 120

/** `author: Ann Lee`, as the app signs a record with the researcher's own name. */
const AUTHOR = /^\s*(?:- )?(?:author|statusBy): (["']?)(.+)\1\s*$/

/** From the first `#` that begins one, or `<!--`. */
const COMMENT = /(?<!\S)(?:#+|<!--) .*\S/

/** Names that are months, too, which most documents have a date in. */
const MONTHS = new Set(['jan', 'april', 'may', 'mai', 'june', 'august'])
const YEAR = /^(?: \d{1,2}(?:st|nd|rd|th)?)?,? (?:19|20)\d\d(?!\d)/

/** Finds what a respondent has said of themselves, but for what is known to name nobody. */
export function privateFinder({
  privateValues = [],
  otherAnswers = new Set(),
  nobody,
  ownTexts = {},
  fileStarts = [],
}: PrivateTexts): FindPrivate {
  const search = privateSearch(privateValues)
  const isName = nameAmong(privateValues, otherAnswers)
  const isOwn = ownAmong(ownTexts)
  const ownLines = new Set(fileStarts.flatMap((text) => text.split('\n')))
  const ownComments = new Set([...ownLines].flatMap((line) => COMMENT.exec(line) ?? []))
  /** The app's own `session.yaml` says of a field that it "marks" something; a respondent is Mark. */
  const endOfWritten = (text: string): number => {
    if (ownLines.has(text.replace(/\r$/, ''))) return 0
    const comment = COMMENT.exec(text)
    return comment && ownComments.has(comment[0]) ? comment.index : text.length
  }

  const findOf = (
    { value, start, end }: Match,
    written: string,
    path: string,
    line: number | null,
  ): PrivateFind | null => {
    if (MONTHS.has(value) && YEAR.test(written.slice(end, end + 15))) return null
    const word = written.slice(start, end)
    const named = isName(value)
    const isSmall = line !== null && isInSmallLetters(word)
    if (named ? isSmall && nobody?.inSmallLetters.has(value) : nobody?.words.has(value)) return null
    const { before, after } = sentenceAround(written, start, end)
    const text = before + word + after
    const sentence =
      named && !isSmall ? sentenceKey(value, line === null ? nameInWords(text) : text, path) : null
    if (sentence && nobody?.sentences.has(sentence)) return null
    const shown = { before: endOf(before.trimStart()), word, after: clip(after.trimEnd(), SHOWN) }
    const author = AUTHOR.exec(written)?.[2] ?? null
    return { path, line, ...shown, value, isName: named, sentence, author }
  }

  return (text, path, line) => {
    const matches = search(text)
    if (matches.length === 0 || isOwn(text, path, line)) return NONE
    const written = inOneForm(text)
    const end = endOfWritten(written)
    return matches.flatMap((match) =>
      match.start < end ? (findOf(match, written, path, line) ?? []) : [],
    )
  }
}

/** Whether somebody is called so. It takes a while, and most Syncs find nothing. */
function nameAmong(values: readonly string[], others: ReadonlySet<string>) {
  let answers: ReadonlySet<string> | undefined
  return (value: string): boolean => {
    if (!answers) {
      const names = new Set(values.filter((each) => !others.has(each)).map(comparable))
      answers = new Set([...others].map(comparable).filter((each) => !names.has(each)))
    }
    return !answers.has(value)
  }
}

/** One word, in a script that has capitals. */
const isInSmallLetters = (word: string): boolean =>
  /^\p{Ll}[\p{L}\p{M}]*$/u.test(word) && word === word.toLowerCase()

const sentenceKey = (value: string, sentence: string, path: string): string => {
  const text = sentence.replace(/^[^\p{L}\p{N}]+|\s+$/gu, '').replace(/\s+/g, ' ')
  return shortHash([value, text, isWholeSentence(text) ? '' : path].join('\0'))
}

/** A folder is named after its record, with dashes for blanks. */
export const nameInWords = (name: string): string => name.replace(/[-_.]+/g, ' ')

const endOf = (text: string): string => (text.length > SHOWN ? `…${text.slice(1 - SHOWN)}` : text)

/** Whether the app wrote it: a line of one of its own files, or the name of one. */
function ownAmong(texts: Readonly<Record<string, string>>) {
  const paths = Object.keys(texts)
  const known = new Map<string, ReadonlySet<string>>()
  return (text: string, path: string, line: number | null): boolean => {
    if (line === null) return paths.some((own) => `${own}/`.startsWith(`${path}/`))
    const own = texts[path]
    if (own === undefined) return false
    const lines = known.get(path) ?? new Set(own.split('\n'))
    known.set(path, lines)
    return lines.has(text.replace(/\r$/, ''))
  }
}
