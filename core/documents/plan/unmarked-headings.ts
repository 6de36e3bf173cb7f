import {
  asks,
  boxText,
  hasLabel,
  isAnswerLine,
  isBoxed,
  listText,
  scalePoint,
  textOfLine,
  withoutEmphasis,
} from '../../reading/questionnaire-lines'
import { GUIDES, PLANS, QUESTIONNAIRES, RESEARCH_PLANS } from '../../reading/sorting/kind-names'
import { phrases, wordsIn } from '../../reading/sorting/name-rules'
import { deeper, headingOf, listItemOf, plainTitle, splitLines } from '../model/markdown-lines'
import { asksResearchQuestions } from '../model/research-question-titles'
import { answersInRow } from './answer-rows'

/** Many people make their headings bold and no more, and a PDF doesn't even say so much. */

const BOLD_LINE = /^\*\*([^*]{1,80})\*\*$/
const LONGEST_TITLE = 80
const FULL_LINE = 50
const SENTENCE_END = /[.。।…]$/

/** How far below its title a list's first question stands, in lines that aren't empty. */
const FARTHEST = 3

const FRONT_MATTER = /^---\n[\s\S]*?\n---\n/

/** Of a Word file that numbers its headings, some programs make lists: `1.  ## Method`. */
const LISTED_HEADING = /^[ \t]*\d+\.[ \t]+(?=#{1,6}[ \t]+\S)/gm

/** A document's text with the headings that nothing but their look or their words tell. */
export function withHeadings(markdown: string): string {
  const [front = ''] = FRONT_MATTER.exec(markdown) ?? []
  const text = markdown.slice(front.length).replace(LISTED_HEADING, '')
  const lines = withQuestionsTitle(splitLines(withBoldHeadings(text)))
  return front + lines.join('\n').replace(/\n{3,}/g, '\n\n')
}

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
    const text = isAlone(at) ? BOLD_LINE.exec(line.trimEnd())?.[1]?.trim() : undefined
    return text && !asks(text) && !SENTENCE_END.test(text) ? text : null
  })
  if (titles.filter((title) => title).length < 2) return markdown
  // The title was only larger than the text, or bold as all others.
  const named = titles.findIndex((text) => text)
  const isNamed = DOCUMENT_NAMES.test(wordsIn(titles[named]!))
  const top = isNamed ? named : lines.findIndex((line) => line.trim())
  const asTitle = (line: string) => `# ${headingOf(line)?.text ?? titles[top]}`
  const isTop = (at: number) =>
    at === title || (title < 0 && at === top && isDocumentTitle(lines, at, titles))
  return lines
    .map((line, at) => (isTop(at) ? asTitle(line) : titles[at] ? `## ${titles[at]}` : line))
    .join('\n')
}

const DOCUMENT_NAMES = phrases(...GUIDES, ...QUESTIONNAIRES, ...PLANS, ...RESEARCH_PLANS)

/** Whether the first line is called what such documents are, or stands above the next title. */
function isDocumentTitle(
  lines: readonly string[],
  at: number,
  titles: readonly unknown[],
): boolean {
  const next = lines.findIndex((line, index) => index > at && line.trim())
  return Boolean(titles[at]) && (Boolean(titles[next]) || DOCUMENT_NAMES.test(wordsIn(lines[at]!)))
}

const UNDERLINE = /^\s*(?:={3,}|-{3,})\s*$/

const isShort = (line: string): boolean =>
  /\p{L}/u.test(line) &&
  line.length <= LONGEST_TITLE &&
  !line.includes('\t') &&
  !headingOf(line) &&
  listText(line) === null &&
  boxText(line) === null &&
  !asks(line) &&
  !/[.。।…!！,;]$/.test(withoutEmphasis(line))

/** Some texts have a break at the end of each full line. */
const goesOn = (line: string, next: string): boolean =>
  /^\s*\p{Ll}/u.test(next) || (line.length > FULL_LINE && Boolean(next.trim()) && !isQuestion(next))

/** "Aim: know their habits", below the title of a part. */
const LABELLED = /^\s*\S[^:：]{0,25}[:：]\s*\S/

const isTicked = (line: string): boolean =>
  boxText(line) !== null || isBoxed(line) || isAnswerLine(line) || answersInRow(line) !== null

const isMarkedAnswer = (line: string): boolean =>
  isTicked(line) ||
  (listText(line) !== null && !asks(textOfLine(line))) ||
  scalePoint(line.trim())?.isLoose === false

/** Between questions, a short line may also be an answer, or say more about the one above. */
const isGroup = (line: string, before: string, next: string, answer: string): boolean =>
  !/^\s*\d/.test(line) &&
  (asks(next) || hasLabel(next) || (!isMarkedAnswer(next) && isMarkedAnswer(answer))) &&
  (isMarkedAnswer(before) || SENTENCE_END.test(before))

const NUMBERED = /^(\d+)[.)]\s+(\S.*)$/

/**
 * The numbers of the lines that count a text's parts: "1. About you", "2. Your trips". Questions may have numbers,
 * too, and a line above answers is one.
 */
function numberedTitles(lines: readonly string[], isForm: boolean): Set<number> {
  const numbered = lines.flatMap((line, at) => {
    const [, number, title = ''] = NUMBERED.exec(line) ?? []
    const next = lines.slice(at + 1).find((each) => each.trim())
    const isApart = !isForm || !lines[at + 1]?.trim() || asks(textOfLine(lines[at + 1]!))
    const isTitle = isShort(title) && isApart && next !== undefined
    return isTitle
      ? [{ at, number: Number(number), isAnswered: isForm ? isMarkedAnswer(next) : isTicked(next) }]
      : []
  })
  const areTitles = numbered.every(({ number, isAnswered }, at) => number === at + 1 && !isAnswered)
  return new Set(numbered.length > 1 && areTitles ? numbered.map(({ at }) => at) : [])
}

const withoutNumber = (line: string): string => NUMBERED.exec(line)?.[2] ?? line

/** "WELCOME (5 min)" */
function isInCapitals(line: string): boolean {
  const title = line.replace(/\(.*\)/, '')
  return title === title.toUpperCase() && /\p{Lu}/u.test(title)
}

/** Whether the first heading has others of its level beside it, and words of its own below it. */
function beginsWithSection(lines: readonly string[]): boolean {
  const filled = lines.filter((line) => line.trim())
  const first = filled.findIndex((line) => headingOf(line))
  const isSame = (line: string | undefined) => headingOf(line ?? '')?.level === 1
  return (
    isSame(filled[first]) &&
    !headingOf(filled[first + 1] ?? '') &&
    filled.filter(isSame).length > 2 &&
    !DOCUMENT_NAMES.test(wordsIn(filled[first]!))
  )
}

/** A plain text has no marks at all: a guide's sections begin with short lines above what is said or asked. */
export function withTypedHeadings(text: string, isForm = false): string {
  const lines = splitLines(text).filter((line) => !UNDERLINE.test(line))
  const filled = lines.flatMap((line, at) => (line.trim() ? at : []))
  const [top = 0, second = 0] = filled
  const places = new Map(filled.map((at, index) => [at, index]))
  const isMarked = lines.some((line) => headingOf(line))
  const numbered = numberedTitles(lines, isForm)
  const titles = lines.map((line, at) => {
    if (numbered.has(at)) return true
    if (numbered.size > 0 && at !== top && at !== second) return false
    const place = places.get(at) ?? filled.length
    const [before = '', next = '', answer = ''] = [-1, 1, 2].map(
      (by) => lines[filled[place + by] ?? -1],
    )
    const isBelow = at - 1 === top || !isShort(lines[at - 1] ?? '')
    const isApart = isBelow && !goesOn(line, lines[at + 1] ?? '')
    if (isForm && at !== top && at !== second && !isGroup(line, before, next, answer)) return false
    const isTitleBelow =
      isShort(next) && !goesOn(next, lines[filled[place + 1]! + 1] ?? '') && !LABELLED.test(next)
    if (LABELLED.test(line) && place > 1 && isShort(withoutNumber(before))) return false
    return isShort(line) && isApart && next !== '' && (at === top || !isTitleBelow)
  })
  // A remark is as short as a title, but has small letters, too.
  const capitals = lines.filter((line, at) => titles[at] && isInCapitals(line)).length
  const isTitle = (at: number) => titles[at] && (capitals < 3 || isInCapitals(lines[at]!))
  // Else the first section would be taken for the title.
  if (isMarked && !(titles[top] && headingOf(lines[second]!)?.level === 1))
    return isForm || !beginsWithSection(lines) ? text : deeper(text)
  if (!isMarked && titles.filter((title) => title).length < 2) return text
  const isTop = isMarked || isDocumentTitle(lines, top, titles)
  return lines
    .map((line, at) => {
      if (at === top && isTop) return `# ${plainTitle(line)}\n`
      return isTitle(at) && !isMarked ? `## ${line.trim()}\n` : line
    })
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
}

const isQuestion = (line: string): boolean => listItemOf(line) !== null || asks(line)

/** "Research questions" is a heading whatever it looks like, and so is the short line behind its questions. */
function withQuestionsTitle(lines: readonly string[]): readonly string[] {
  const isTitle = (text: string) =>
    asksResearchQuestions(plainTitle(text).replace(/^(?:\d+[.)]?)+\s+|\s*[:：]$/g, ''))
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
