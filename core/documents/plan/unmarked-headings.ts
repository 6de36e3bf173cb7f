import { asks, listText } from '../../reading/questionnaire-lines'
import { headingOf, listItemOf, plainTitle, splitLines } from '../model/markdown-lines'
import { asksResearchQuestions } from '../model/research-question-titles'

/** Many people make their headings bold and no more, and a PDF doesn't even say so much. */

const BOLD_LINE = /^\*\*([^*]{1,80})\*\*$/
const LONGEST_TITLE = 80
const SENTENCE_END = /[.。।…]$/

/** How far below its title a list's first question stands, in lines that aren't empty. */
const FARTHEST = 3

/** A document's text with the headings that nothing but their look or their words tell. */
export const withHeadings = (markdown: string): string =>
  withQuestionsTitle(splitLines(withBoldHeadings(markdown)))
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')

/** Where a document has no headings but its title, its bold lines are its headings: a guide needs sections. */
function withBoldHeadings(markdown: string): string {
  const lines = splitLines(markdown)
  const headings = lines.flatMap((line, at) => (headingOf(line) ? at : []))
  const title = headings[0] ?? -1
  const isOnTop = lines.slice(0, Math.max(0, title)).every((line) => !line.trim())
  if (headings.length > 1 || !isOnTop) return markdown
  const isAlone = (at: number) => !lines[at - 1]?.trim() && !lines[at + 1]?.trim()
  const titles = lines.map((line, at) => {
    const text = isAlone(at) ? BOLD_LINE.exec(line.trimEnd())?.[1]?.trim() : undefined
    return text && !asks(text) && !SENTENCE_END.test(text) ? text : null
  })
  if (titles.filter((title) => title).length < 2) return markdown
  // The title was only larger than the text, as many are.
  const asTitle = (line: string) => `# ${headingOf(line)!.text}`
  return lines
    .map((line, at) => (titles[at] ? `## ${titles[at]}` : at === title ? asTitle(line) : line))
    .join('\n')
}

const UNDERLINE = /^\s*(?:={3,}|-{3,})\s*$/

/** A plain text has no marks at all: a guide's sections begin with short lines above what is said or asked. */
export function withTypedHeadings(text: string): string {
  const lines = splitLines(text).filter((line) => !UNDERLINE.test(line))
  if (lines.some((line) => headingOf(line))) return text
  const isShort = (line: string) =>
    /\p{L}/u.test(line) &&
    line.length <= LONGEST_TITLE &&
    !line.includes('\t') &&
    listText(line) === null &&
    !asks(line) &&
    !/[.。।…!！,;]$/.test(line.trimEnd())
  const filled = lines.flatMap((line, at) => (line.trim() ? at : []))
  const titles = filled.filter((at, index) => {
    const next = lines[filled[index + 1] ?? -1]
    const isAlone = !lines[at - 1]?.trim()
    return isAlone && isShort(lines[at]!) && next !== undefined && (index === 0 || !isShort(next))
  })
  if (titles.length < 2) return text
  for (const at of titles) lines[at] = `${at === filled[0] ? '#' : '##'} ${lines[at]!.trim()}\n`
  return lines.join('\n').replace(/\n{3,}/g, '\n\n')
}

const isQuestion = (line: string): boolean => listItemOf(line) !== null || asks(line)

/** "Research questions" is a heading whatever it looks like, and so is the short line behind its questions. */
function withQuestionsTitle(lines: readonly string[]): readonly string[] {
  const isTitle = (text: string) =>
    asksResearchQuestions(plainTitle(text).replace(/^\d+[.)]?\s+|\s*[:：]$/g, ''))
  const levels = lines.flatMap((line) => headingOf(line)?.level ?? [])
  if (lines.some((line) => isTitle(headingOf(line)?.text ?? ''))) return lines
  const start = lines.findIndex((line) => isTitle(line))
  const below = lines.flatMap((line, at) => (at > start && line.trim() ? [at] : []))
  const first = below.findIndex((at) => isQuestion(lines[at]!) || headingOf(lines[at]!))
  if (start < 0 || first < 0 || first >= FARTHEST || headingOf(lines[below[first]!]!)) return lines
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
