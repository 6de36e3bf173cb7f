import type { DocumentKind } from '../../documents/model/document-kinds'
import type { ParsedTranscript } from '../../sessions/model/transcript'
import { bareExtension } from '../model/formats'
import { withPlainHeadings } from '../questionnaire-lines'
import { DOCUMENT_RULES, wordsIn, wordsOf } from './name-rules'

/** What the guesses look at. */
export interface FileFacts {
  name: string
  /** The Markdown of a document that could be read. */
  text?: string
  /** What a Session would make of a Word file with tables: Markdown has them in a plainer form. */
  transcript?: ParsedTranscript
  /** The first row of a table. */
  columns?: string[]
  /** Rows below it. */
  rows?: number
  /** Whether its start column, if it has one, holds any time. */
  hasTimes?: boolean
}

/** `Diary day 3`, `Tag 2`. */
const NUMBERED_DAY = / (?:day|tag) \p{N}+ /u

/** What kind of Document some words say that it is. */
export const ruleFor = (words: string) =>
  DOCUMENT_RULES.find(
    ({ kind, names }) => names.test(words) || (kind === 'diary-entry' && NUMBERED_DAY.test(words)),
  )

/** The headings of a Markdown text, plain and in lower case. */
export const headingsOf = (text: string): string[] =>
  [...withPlainHeadings(text).matchAll(/^#{1,6}[ \t]+(.*)$/gm)].map(([, title]) =>
    title!
      .replace(/(?<!#)#+\s*$/, '')
      .replace(/[*_:]/g, '')
      .trim()
      .toLowerCase(),
  )

const LONGEST_TITLE = 80

/** "Your name won't be in any report." is no title, "Field notes – Igor P." is one. */
export const endsInSentence = (line: string): boolean => /\p{L}{2}\.\s*$|[。।]\s*$/u.test(line)

/** What a text says that it is: its headings, or a short first line. */
function titlesIn(text: string): string {
  const headings = headingsOf(text)
  const first = text.trimStart().split('\n', 1)[0]!.trimEnd()
  const isTitle = first.length <= LONGEST_TITLE && !endsInSentence(first)
  return wordsIn(headings.join(' ') || (isTitle ? first : ''))
}

/** The kind of Document a file would be, and why. */
export function documentKind({ name, text = '' }: FileFacts): {
  kind: DocumentKind
  reason: string
} {
  const named = ruleFor(wordsOf(name))
  if (named) return { kind: named.kind, reason: `Name says “${named.reason}”` }
  const titled = ruleFor(titlesIn(text))
  if (titled) return { kind: titled.kind, reason: `Headings say “${titled.reason}”` }
  const participant = participantCode(name)
  if (participant) return { kind: 'field-notes', reason: `About ${participant}` }
  const extension = bareExtension(name)
  if (extension === 'pdf') return { kind: 'desk-research', reason: 'A PDF' }
  if (extension === 'html' || extension === 'htm')
    return { kind: 'desk-research', reason: 'A web page' }
  return { kind: 'other', reason: 'A document' }
}

/** `P07` for `p7.docx` and `Participant 7 notes.md`. */
function participantCode(name: string): string | null {
  const words = wordsOf(name).replace(/p(?=\d)/g, 'p ')
  const digits = / (?:p|participant|teilnehmer|tn) ?(\d{1,3}) /.exec(words)?.[1]
  return digits ? `P${digits.padStart(2, '0')}` : null
}
