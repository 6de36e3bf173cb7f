import { capitalise, plural } from '../../base/text'
import {
  cellTones,
  formatCell,
  formatOf,
  numericColumn,
  type Tone,
} from '../../quant/model/cell-text'
import { formatValue } from '../../quant/model/figure-text'
import { baseText } from '../../quant/model/number-text'
import type {
  FindingPart,
  OutputPart,
  QuestionPart,
  QuotePart,
  ReportModel,
  ReportTable,
} from './report-model'

/** What a report's parts say beside their own words, the same in every output. */

const dotted = (texts: readonly (string | false | null | undefined)[]): string =>
  texts.filter(Boolean).join(' · ')

/** Made for the first date: that takes as long as half a start of the tool. */
let english: Intl.DateTimeFormat | undefined

/** `4 March 2025`; what is no day stays as it is written. */
export function longDate(day: string): string {
  const date = new Date(`${day}T12:00:00Z`)
  // The 31st of February reads as a day in March.
  const isDay = !Number.isNaN(date.getTime()) && date.toISOString().startsWith(day)
  if (!isDay) return day
  english ??= new Intl.DateTimeFormat('en-GB', {
    day: 'numeric',
    month: 'long',
    year: 'numeric',
    timeZone: 'UTC',
  })
  return english.format(date)
}

export const coverKicker = ({ study, sessions }: ReportModel): string =>
  dotted([study, sessions > 0 && plural(sessions, 'session')])

export const coverDate = ({ date }: ReportModel): string => (date ? longDate(date) : '')

/** At the foot of every slide. */
export const footLine = ({ study, look }: ReportModel): string => dotted([study, look.footer])

export const answeredLine = ({ findings }: QuestionPart): string =>
  findings > 0 ? `Answered by ${plural(findings, 'Finding')}` : 'No Finding answers this yet'

/** At the foot of every page. */
export const pageFoot = ({ study, look }: ReportModel): string => look.footer || study

/** The smallest count that is shown as a big figure. */
const FIGURE_FROM = 5

const ofSessions = ({ of }: FindingPart): string => `of ${plural(of, 'session')}`

/** A Finding that many support shows the count as a figure; a rated one shows its badge. */
export const findingFigure = (finding: FindingPart): { n: number; of: string } | null =>
  finding.n !== null && !finding.severity && finding.n >= FIGURE_FROM
    ? { n: finding.n, of: ofSessions(finding) }
    : null

/** The same for few, in a line. */
export const findingSeen = (finding: FindingPart): string | null =>
  finding.n !== null && !finding.severity && finding.n < FIGURE_FROM
    ? dotted([`Seen in ${finding.n} ${ofSessions(finding)}`, finding.who.join(', ')])
    : null

export const findingBadge = ({ severity, count }: FindingPart): string | null =>
  severity && dotted([count, capitalise(severity)])

export const findingNotes = (finding: FindingPart): string[] =>
  [
    finding.n === null && !finding.severity ? capitalise(finding.count) : '',
    finding.exceptions.length > 0 ? `Except ${finding.exceptions.join(', ')}` : '',
    dotted(finding.support),
  ].filter(Boolean)

const onOneLine = (words: string): string => words.trim().replace(/\s+/g, ' ')

/** Without marks of its own, as every form of a report sets them. */
const said = (words: string): string =>
  onOneLine(words).replace(/^[“„"«»]([^“”„"«»]+)[”“"»«]$/, '$1')

/** The shown words: a translation, what was said, or the Note itself. */
export const quoteWords = ({ translation, quote, text }: QuotePart): string =>
  said(translation || quote) || onOneLine(text)

/** What was said, where a translation is shown. */
export const untranslated = ({ translation, quote }: QuotePart): string | null =>
  translation ? said(quote) : null

/** `S03, 12:21`. */
export const quoteWho = ({ who, at }: Pick<QuotePart, 'who' | 'at'>): string =>
  [who || 'Unattributed', at].filter(Boolean).join(', ')

/** Where a deck's link to a section leads. */
export const slidePointer = (section: number): string => `slide ${section + 1}`

/** What didn't fit beside the Finding of the section with this index. */
export function leftOutLine(index: number, quotes: readonly QuotePart[]): string {
  const [who, them] = [quotes.map(quoteWho).join('; '), quotes.length === 1 ? 'it' : 'them']
  const subject = quotes.length === 1 ? 'A quote' : `${quotes.length} quotes`
  return `${subject} on slide ${index + 2} didn't fit (${who}): PowerPoint keeps ${them} in the slide's notes and the PDF leaves ${them} out. Quote fewer or shorter moments there.`
}

/** `Clip 2 · S03, 12:21`; without a clip only who said it. */
export const clipLabel = (quote: QuotePart): string =>
  dotted([quote.clip && `Clip ${quote.clip.n}`, quoteWho(quote)])

/** In place of a clip, for who can't see it. */
export const clipAlt = (quote: QuotePart): string =>
  `${clipLabel(quote)}: ${quote.quote ? `“${quoteWords(quote)}”` : quoteWords(quote)}`

/** Under a printed clip. The play sign is asked for as text, not as a coloured picture. */
export const clipCaption = (quote: QuotePart): string => `\u25b6\ufe0e ${clipLabel(quote)}`

/** `slides` is false where the report has none to name. */
export function outputCaption({ caption, table }: OutputPart, { slides = true } = {}): string {
  if (!table || table.more === 0) return caption ?? ''
  const shown = table.rows.length
  const slide = slides ? ` (slide ${table.appendixSlide})` : ''
  const others = table.unread ? 'more' : 'the rest'
  const rest = table.appendixSlide ? `, ${others} in the appendix${slide}` : ''
  return dotted([caption, `first ${shown} of ${shown + table.more} rows${rest}`])
}

/** Of a table that goes on from an earlier slide. */
export const rowsCaption = (
  { first, all }: Pick<NonNullable<ReportTable['goesOn']>, 'first' | 'all'>,
  shown: number,
): string => `Rows ${first}–${first + shown - 1} of ${all}`

/** Above it. Slides are told apart by their names; `slides` is how many it takes. */
export const appendixHead = (title: string, slide = 1, slides = 1): string =>
  `Appendix: ${title}${slides > 1 ? ` (${slide}/${slides})` : ''}`

export const outputFootnote = ({ base, n, note }: OutputPart): string =>
  dotted([base ? `Base: ${base}` : n !== null && `Base: ${baseText(n)}`, note])

/** Under a headline figure: its interval, and what it is compared with. */
export function figureLines({ value }: OutputPart): string[] {
  const text = value && formatValue(value)
  return text ? [text.ci, text.compare].filter((line) => line !== null) : []
}

export interface OutputCells {
  rows: string[][]
  /** By column: set to the right. */
  numeric: boolean[]
  tones: (Tone | null)[][]
  /** By column: it marks what is significant. */
  sig: boolean[]
}

export function outputCells({ columns, rows, formats }: ReportTable): OutputCells {
  const known = columns.map((column) => formatOf(formats, column))
  return {
    rows: rows.map((row) =>
      columns.map((_, column) => formatCell(row[column] ?? '', known[column])),
    ),
    numeric: known.map((format, column) =>
      numericColumn(
        rows.map((row) => row[column] ?? ''),
        format,
      ),
    ),
    tones: cellTones(columns, rows, formats),
    sig: known.map((format) => format === 'sig'),
  }
}
