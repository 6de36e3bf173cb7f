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
import { deeper, headingOf, listItemOf, plainTitle, splitLines } from '../model/markdown-lines'
import { answersInRow, isPipeRow } from './answer-rows'
import { isDocumentName, isDocumentTitle } from './document-title'

/** What makes a heading in texts that mark none: where a short line stands, its number, or its capitals. */

const LONGEST_TITLE = 80
const FULL_LINE = 50
const SENTENCE_END = /[.。।…]$/
/** "Welcome:", "Welcome (5 min)" */
const TITLE_END = /[:：]$|\(\d+ ?\p{L}+\.?\)$/u

const UNDERLINE = /^\s*(?:={2,}|-{2,})\s*$/

/** "If so, since when: ____" */
const TO_WRITE_ON = /(?:\\?_){3,}\s*$/

/** "(wait for the answer)" */
const IN_BRACKETS = /^\s*[(（].*[)）]\s*$/

/** They end in no sign at all: a blank parts them. */
const THAI_SENTENCES = /\p{Script=Thai}{12} \p{Script=Thai}{12}/u

const isShort = (line: string): boolean =>
  /\p{L}/u.test(line) &&
  line.length <= LONGEST_TITLE &&
  !THAI_SENTENCES.test(line) &&
  !line.includes('\t') &&
  !TO_WRITE_ON.test(line) &&
  !headingOf(line) &&
  !isPipeRow(line) &&
  !IN_BRACKETS.test(line) &&
  listText(line) === null &&
  boxText(line) === null &&
  !asks(line) &&
  !/[.。।…!！,;]$/.test(withoutEmphasis(line))

const isRest = (line: string): boolean => /^\s*\p{Ll}/u.test(line)

/** "Anna Lind, 3 May" and "March 2025", but not "Welcome, 5 min". */
const DATED = /, ?\d+(?!\d| ?(?:['′]|m[ií]n|мин))|(?<!\d)20\d\d(?!\d)|\d[./]\d/i

/** Who wrote a text and when, right below its title. Parts may say how long they take, but then others do, too. */
function bylineIn(lines: readonly string[], titles: readonly boolean[], top: number): number {
  const sections = titles.flatMap((isTitle, at) => (isTitle && at > top ? [at] : []))
  const dated = sections.filter((at) => DATED.test(lines[at]!))
  const above = lines.slice(top + 1, sections[0]).filter((line) => line.trim())
  return dated.length === 1 && dated[0] === sections[0] && above.length < 2 ? dated[0]! : -1
}

/** Some texts have a break at the end of each full line. */
const goesOn = (line: string, next: string): boolean =>
  isRest(next) ||
  (line.length > FULL_LINE && Boolean(next.trim()) && !asks(next) && listItemOf(next) === null)

/** "Aim: know their habits", below the title of a part; "Part 2: Shopping" is one. */
const LABELLED = /^\s*(?!\p{L}+ (?:\d+|[A-H]|[IVX]+)[:：])\S[^:：]{0,25}[:：]\s*\S/u

const isTicked = (line: string): boolean =>
  boxText(line) !== null || isBoxed(line) || isAnswerLine(line) || answersInRow(line) !== null

const isMarkedAnswer = (line: string): boolean =>
  isTicked(line) ||
  (listText(line) !== null && !asks(textOfLine(line))) ||
  scalePoint(line.trim())?.isLoose === false

const isSentence = (line: string): boolean =>
  SENTENCE_END.test(line) || (line.length > FULL_LINE && !asks(line))

const isAsking = (line: string): boolean => asks(line) || hasLabel(line)

/** Between questions, a short line may also be an answer, or say more about the one above. */
const isGroup = (line: string, before: string, next: string, answer: string): boolean =>
  !/^\s*\d/.test(line) &&
  answersInRow(line) === null &&
  (isAsking(next) ||
    (!isMarkedAnswer(next) && isMarkedAnswer(answer)) ||
    // "About you" / "We keep it to ourselves." / "4. How old are you?"
    (/[.。।:：]$/.test(next) && isAsking(answer))) &&
  (isMarkedAnswer(before) || isPipeRow(before) || isSentence(before))

const NUMBERED = /^(\d+|[A-H]|[IVX]+)[.)]\s+(\S.*)$/
const ROMAN = ['I', 'II', 'III', 'IV', 'V', 'VI', 'VII', 'VIII', 'IX', 'X']

/** 2 for "2. Use", "B. Use" and "II. Use"; of a form's lines, letters count the answers. */
function numberOf(line: string, isForm: boolean): number {
  const [, number = ''] = NUMBERED.exec(line) ?? []
  if (/^\d/.test(number)) return Number(number)
  return isForm ? Number.NaN : ROMAN.indexOf(number) + 1 || 'ABCDEFGH'.indexOf(number) + 1 || NaN
}

/**
 * The numbers of the lines that count a text's parts: "1. About you", "2. Your trips". Questions may have numbers,
 * too, and a line above answers is one.
 */
function numberedTitles(lines: readonly string[], isForm: boolean): Set<number> {
  const numbered = lines.flatMap((line, at) => {
    const [, , title = ''] = NUMBERED.exec(line) ?? []
    const number = numberOf(line, isForm)
    let below = at + 1
    while (lines[below]?.trim() === '') below++
    const next = lines[below]
    const isApart = !isForm || !lines[at + 1]?.trim() || asks(textOfLine(lines[at + 1]!))
    if (!number || !isShort(title) || !isApart || next === undefined) return []
    const isEmpty = numberOf(next, isForm) === number + 1
    const isAnswered = !isEmpty && (isForm ? isMarkedAnswer(next) : isTicked(next))
    return [{ at, number, isAnswered, isEmpty }]
  })
  // "1. Your last trip" right above "2. How you booked it" is a question, as short as a title.
  if (numbered.filter(({ isEmpty }) => isEmpty).length * 2 > numbered.length) return new Set()
  const areTitles = numbered.every(({ number, isAnswered }, at) => number === at + 1 && !isAnswered)
  if (numbered.length < 2 || !areTitles) return new Set()
  // "4. Thanks" may be all there is of the last part.
  const end = lines.findLastIndex((line) => line.trim())
  const isNext = numberOf(lines[end]!, isForm) === numbered.length + 1
  const endsWithTitle = !isForm && isNext && isShort(withoutNumber(lines[end]!))
  return new Set([...numbered.map(({ at }) => at), ...(endsWithTitle ? [end] : [])])
}

const withoutNumber = (line: string): string => NUMBERED.exec(line)?.[2] ?? line

/** "WELCOME (5 min)" */
function isInCapitals(line: string): boolean {
  if (line.length > LONGEST_TITLE) return false
  const title = line.replace(/\(.*\)/, '')
  return title === title.toUpperCase() && /\p{Lu}/u.test(title)
}

/** The numbers of the short lines with signs of a line's length below them, among those that are no such signs. */
function underlinedTitles(lines: readonly string[]): Set<number> {
  let signs = 0
  return new Set(
    lines.flatMap((line, at) => {
      if (UNDERLINE.test(line)) signs++
      else if (UNDERLINE.test(lines[at + 1] ?? '') && isShort(line)) return at - signs
      return []
    }),
  )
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
    !isDocumentName(filled[first]!)
  )
}

/** A plain text has no marks at all: a guide's sections begin with short lines above what is said or asked. */
export function withTypedHeadings(text: string, isForm = false): string {
  const written = splitLines(text)
  const lines = written.filter((line) => !UNDERLINE.test(line))
  const underlined = underlinedTitles(written)
  const filled = lines.flatMap((line, at) => (line.trim() ? at : []))
  const [top = 0, second = 0] = filled
  const places = new Map(filled.map((at, index) => [at, index]))
  // Of bold headings, a PDF keeps no more than the title, as it is larger.
  const title = headingOf(lines[top] ?? '')
  const isTitled =
    title !== null &&
    (isForm || title.level === 1) &&
    lines.filter((line) => headingOf(line)).length === 1
  if (isTitled) lines[top] = title.text
  const isMarked = lines.some((line) => headingOf(line))
  const numbered = numberedTitles(lines, isForm)
  const titles = lines.map((line, at) => {
    if (underlined.size > 1) return underlined.has(at)
    if (numbered.has(at)) return true
    if (numbered.size > 0 && at !== top && at !== second) return false
    const place = places.get(at) ?? filled.length
    const [before = '', next = '', answer = ''] = [-1, 1, 2].map(
      (by) => lines[filled[place + by] ?? -1],
    )
    const closest = lines[at - 1]?.trim() ?? ''
    const isBelow = at - 1 === top || !(isShort(closest) || (closest && isRest(line)))
    const isApart = isBelow && !goesOn(line, lines[at + 1] ?? '')
    // "WEBSITE" below "Never" is no answer where the form's own title has capitals, too.
    const isLoud = [lines[top]!, line].every(isInCapitals) && !isInCapitals(before)
    // Nor is what stands alone below answers that stand together.
    const isAlone = [at - 1, at + 1].every((each) => !lines[each]?.trim())
    const areTogether = Boolean(lines[(filled[place - 1] ?? 0) - 1]?.trim())
    const above = isLoud || (isAlone && areTogether) ? '.' : before
    if (isForm && at !== top && at !== second && !isGroup(line, above, next, answer)) return false
    const isTitleBelow =
      isShort(next) &&
      !goesOn(next, lines[filled[place + 1]! + 1] ?? '') &&
      !LABELLED.test(next) &&
      !(isForm && isTicked(answer)) &&
      // "Welcome:" above a sentence that ends in no sign.
      (TITLE_END.test(next) || !TITLE_END.test(line))
    if (LABELLED.test(line) && place > 1 && isShort(withoutNumber(before))) return false
    return isShort(line) && isApart && next !== '' && (at === top || !isTitleBelow)
  })
  // A remark is as short as a title, but doesn't stand out as those do.
  const looks = [
    (at: number) => isInCapitals(lines[at]!),
    (at: number) => !/^_.*_$/.test(lines[at]!),
    (at: number) => !lines[at - 1]?.trim() || at - 1 === top,
  ].filter((standsOut) => titles.filter((isTitle, at) => isTitle && standsOut(at)).length > 2)
  // Each part has a name of its own, but "Follow-up:" may stand in all of them.
  const seen = new Map<string, number>()
  for (const [at, line] of lines.entries())
    if (titles[at]) seen.set(line, (seen.get(line) ?? 0) + 1)
  const isTitle = (at: number) =>
    titles[at] && looks.every((standsOut) => standsOut(at)) && seen.get(lines[at]!) === 1
  // Else the first section would be taken for the title.
  if (isMarked && !(titles[top] && headingOf(lines[second]!)?.level === 1))
    return isForm || !beginsWithSection(lines) ? text : deeper(text)
  const sections = titles.filter((isTitle, at) => isTitle && !(isTitled && at === top)).length
  // Lines below questions would part them from what stands there.
  if (!isMarked && sections < 2) return isForm && !isTitled ? lines.join('\n') : text
  const isTop = isTitled || isMarked || isDocumentTitle(lines, top, titles)
  const byline = isTop ? bylineIn(lines, titles, top) : -1
  // Inside "1. Welcome", a list stands further in than below a title, where it would be code.
  let indent = ''
  return lines
    .map((line, at) => {
      if (at === top && isTop) return `# ${plainTitle(line)}\n`
      if (isTitle(at) && !isMarked && at !== byline) {
        const next = lines[filled[places.get(at)! + 1] ?? -1] ?? ''
        indent = NUMBERED.test(line) ? /^\s*/.exec(next)![0] : ''
        return `## ${line.trim()}\n`
      }
      if (line.trim() && !line.startsWith(indent)) indent = ''
      return line.slice(indent.length)
    })
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
}
