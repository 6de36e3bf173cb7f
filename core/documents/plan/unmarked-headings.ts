import { asks, withPlainHeadings } from '../../reading/questionnaire-lines'
import { headingOf, listItemOf, plainTitle, splitLines } from '../model/markdown-lines'
import { namesResearchQuestions, questionsNamedIn } from '../model/research-question-titles'
import { isDocumentName, isDocumentTitle } from './document-title'
import { isRow } from './guide-tables'

/** Many people make their headings bold and no more, and a PDF doesn't even say so much. */

/** "**Welcome** (5 min)", too. */
const BOLD_LINE = /^\*\*([^*]{1,80})\*\*( ?\([^()]{1,20}\))?$/
const LONGEST_TITLE = 80
const SENTENCE_END = /[.。।…]$/

/** How far below its title a list's first question stands, in lines that aren't empty. */
const FARTHEST = 3

const FRONT_MATTER = /^---\n[\s\S]*?\n---\n/

/** A document's text with the headings that nothing but their look or their words tell. */
export function withHeadings(markdown: string): string {
  const [front = ''] = FRONT_MATTER.exec(markdown) ?? []
  const text = withPlainHeadings(markdown.slice(front.length))
  const lines = withQuestionsTitle(splitLines(withBoldHeadings(withTitle(text))))
  return front + lines.join('\n').replace(/\n{3,}/g, '\n\n')
}

/** "## Interview guide" on top is no section of the guide, however large it is. */
const withTitle = (markdown: string): string =>
  markdown.replace(/^\s*##+ (.*)/, (line, title: string) =>
    isDocumentName(title) ? `# ${title}` : line,
  )

/** Where a document has no headings but its title, its bold lines are its headings: a guide needs sections. */
function withBoldHeadings(markdown: string): string {
  const lines = splitLines(markdown)
  const headings = lines.flatMap((line, at) => (headingOf(line) ? at : []))
  const title = headings[0] ?? -1
  const isOnTop = lines.slice(0, Math.max(0, title)).every((line) => !line.trim())
  if (headings.length > 1 || (!isOnTop && headingOf(lines[title]!)!.level > 1)) return markdown
  const isAlone = (at: number) =>
    !lines[at - 1]?.trim() && (!lines[at + 1]?.trim() || listItemOf(lines[at + 1]!) !== null)
  const titles = lines.map((line, at) => {
    const [, bold = '', time = ''] = (isAlone(at) && BOLD_LINE.exec(line.trimEnd())) || []
    const text = bold.trim() + time
    return text && !asks(text) && !SENTENCE_END.test(text) ? text : null
  })
  if (titles.filter((title) => title).length < 2) return markdown
  // The title was only larger than the text, or bold as all others.
  const named = titles.findIndex((text) => text)
  const isNamed = isDocumentName(titles[named]!)
  const top = isNamed ? named : lines.findIndex((line) => line.trim())
  const asTitle = (line: string) => `# ${headingOf(line)?.text ?? titles[top]}`
  const isTop = (at: number) =>
    at === title || (title < 0 && at === top && isDocumentTitle(lines, at, titles))
  return lines
    .map((line, at) => (isTop(at) ? asTitle(line) : titles[at] ? `## ${titles[at]}` : line))
    .join('\n')
}

/** Or a row of them. */
const isQuestion = (line: string): boolean => listItemOf(line) !== null || asks(line) || isRow(line)

/** "Research questions" is a heading whatever it looks like, and so is the short line behind its questions. */
function withQuestionsTitle(lines: readonly string[]): readonly string[] {
  const isTitle = (text: string) => {
    const title = plainTitle(text).replace(/^\d[\d.)]*\s+|(?<!\s)\s*[:：]$/g, '')
    return (
      namesResearchQuestions(title) ||
      (text.length <= LONGEST_TITLE && questionsNamedIn(title) !== null)
    )
  }
  const levels = lines.flatMap((line) => headingOf(line)?.level ?? [])
  if (lines.some((line) => isTitle(headingOf(line)?.text ?? ''))) return lines
  const start = lines.findIndex((line) => isTitle(line))
  const below = lines.flatMap((line, at) => (at > start && line.trim() ? [at] : []))
  const first = below.findIndex((at) => isQuestion(lines[at]!) || headingOf(lines[at]!))
  const next = lines[below[first]!] ?? ''
  // "#" may also be the name of a column, with others behind it.
  if (start < 0 || first < 0 || first >= FARTHEST || (headingOf(next) && !isRow(next))) return lines
  // Headings may be numbered as the questions are.
  const number = Number(/^\W*(\d+)/.exec(lines[start]!)?.[1] ?? NaN) + 1
  const isNextTitle = (line: string) =>
    !asks(line) && new RegExp(`^\\W*${number}[.)]?\\s`).test(line)
  const end = below.slice(first).find((at) => !isQuestion(lines[at]!) || isNextTitle(lines[at]!))
  // Any other heading ends the list.
  const marks = '#'.repeat(Math.max(2, ...levels.slice(0, 100)))
  const asHeading = (at: number) => `\n${marks} ${plainTitle(lines[at]!)}\n`
  const whole = [...lines]
  whole[start] = asHeading(start)
  if (end !== undefined && endsList(lines[end]!)) whole[end] = asHeading(end)
  return whole
}

const endsList = (line: string): boolean =>
  !headingOf(line) &&
  line.length <= LONGEST_TITLE &&
  !SENTENCE_END.test(line.trimEnd()) &&
  !/^\s*\p{Ll}/u.test(line)
