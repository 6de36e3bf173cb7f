import { headingOf } from '../../documents/model/markdown-lines'
import { SEVERAL_ANSWERS } from '../answer-words'
import { withPlainAnswers } from '../plain-answers'
import {
  ANY_BOX,
  asks,
  boxText,
  hasBoxes,
  isAnswerLine,
  isBoxed,
  isCounted,
  isLettered,
  isTabbedRow,
  listText,
  scalePoint,
  textOfLine,
  withUsualMarks,
} from '../questionnaire-lines'

const FEWEST_ASKED = 3
/** Of a guide that nothing but its questions tells. */
const FEWEST_GUIDING = 5
/** Of all lines below headings: guides also say how to welcome people and what to show. */
const SHARE_GUIDING = 0.4
const SHARE_FORM = 0.6
/** The document's own, and two parts. */
const FEWEST_TITLES = 3
const LONGEST_TITLE = 60
const SENTENCE_END = /[.。।…!！]\s*$/
const BOLD_LINE = /^\*\*[^*]+\*\*$/
const FRONT_MATTER = /^---\n[\s\S]*?\n---\n/
/** Some are to be answered in a table, or in words. */
const SHARE_ANSWERED = 0.7

const isQuestion = (line: string): boolean => asks(textOfLine(line))
const isTicked = (line: string): boolean =>
  boxText(line) !== null || isBoxed(line) || isLettered(line) || hasBoxes(line)
const isAnswer = (line: string): boolean =>
  (listText(line) !== null && !isCounted(line)) ||
  isTicked(line) ||
  isAnswerLine(line) ||
  scalePoint(line.trim())?.isLoose === false

/** "_Choose one._", "(If not, go on with question 8)" */
const isRemark = (line: string): boolean => /^(?:([*_]).*\1|\(.*\))$/.test(line.trim())

/** What stands in a table's row: a guide may have all questions on a topic in one cell. */
function inRow(line: string): string[] {
  const cells = line.split(/(?<!\\)\|/).filter((text) => /[^\s\d.)]/.test(text))
  const ticked = cells.findIndex((cell) => new RegExp(ANY_BOX).test(cell))
  const [before, boxes] = ticked < 0 ? [cells, []] : [cells.slice(0, ticked), cells.slice(ticked)]
  // `| How was it? | ☐ Good ☐ Bad |`, but not `| The price | ☐ | ☐ |`
  if (boxes.length > 0 && !before.some(isQuestion)) return [cells.join(' ').trim()]
  const asked = before.flatMap((cell) => cell.split(/<br>|(?<=[?？؟]|\p{Script=Greek};)\s+/u))
  return [...asked, boxes.join(' ')].map((text) => text.trim()).filter((text) => text)
}

const linesOf = (text: string): string[] =>
  withPlainAnswers(withUsualMarks(text).replace(FRONT_MATTER, '').split('\n'))
    .map((line) => (isTabbedRow(line) ? `|${line.replaceAll('\t', '|')}` : line))
    .flatMap((line) => (line.startsWith('|') ? inRow(line) : line))
    .filter((line) => /[^\s|:-]/.test(line))

export const asksSeveral = (text: string): boolean =>
  linesOf(text).filter(isQuestion).length >= FEWEST_ASKED

const isHeading = (line: string): boolean =>
  (headingOf(line) !== null || BOLD_LINE.test(line)) && !isQuestion(line)

/** Of any form: a plain text has no marks at all. */
const isTitle = (line: string): boolean =>
  isHeading(line) ||
  (line.length <= LONGEST_TITLE && !isAnswer(line) && !isQuestion(line) && !SENTENCE_END.test(line))

/** `1. Welcome` above a list inside it. */
const isAbove = (line: string, next = ''): boolean =>
  /^\S/.test(line) && listText(line) !== null && !isQuestion(line) && /^\s+\S/.test(next)

/** A report may have its questionnaire at the end: more is told before the first question than there is below. */
function isReport(lines: readonly string[]): boolean {
  const first = lines.findIndex(
    (line, at) => isQuestion(line) && lines.slice(at + 1, at + 3).some(isAnswer),
  )
  const length = (some: readonly string[]) => some.join('').length
  return first > 0 && length(lines.slice(0, first)) > length(lines.slice(first))
}

/** What a text is that does little else than ask, whatever it is called; null for any other. */
export function askingKind(text: string): 'guide' | 'questions' | null {
  const all = linesOf(text)
  const lines = all.filter((line) => !isHeading(line))
  const asked = lines.filter(isQuestion).length
  const others = lines.filter((line) => !isQuestion(line))
  // Guides have lists below their questions, too: of what to show, and what to ask for.
  const isForm = others.some(isTicked) || SEVERAL_ANSWERS.test(text)
  const answers = others.filter(isAnswer).length
  if (isForm && asked >= FEWEST_ASKED && answers >= SHARE_ANSWERED * asked && !isReport(all))
    return asked + answers >= SHARE_FORM * (lines.length - others.filter(isRemark).length)
      ? 'questions'
      : null
  // What readers ask stands above its answer.
  const inARow = lines.filter((line, at) => isQuestion(line) && isQuestion(lines[at + 1] ?? ''))
  const isGuide = asked >= SHARE_GUIDING * lines.length && inARow.length * 2 >= asked
  // Without any parts it may be a list of what is still open.
  const titles = all.filter((line, at) => isTitle(line) || isAbove(line, all[at + 1]))
  const hasParts = titles.length >= FEWEST_TITLES
  return asked >= FEWEST_GUIDING && isGuide && hasParts ? 'guide' : null
}
