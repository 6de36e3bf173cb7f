import { AGREEMENT, SEVERAL_ANSWERS } from '../../reading/answer-words'
import {
  asks,
  boxText,
  hasLabel,
  isAnswerLine,
  isBoxed,
  isLettered,
  listText,
  textOfLine,
} from '../../reading/questionnaire-lines'
import { headingOf } from '../model/markdown-lines'
import { answersInRow, asksSomewhere } from './answer-rows'

/** "Tell us about your last move." asks, too: what stands around it tells. */
const LONGEST_REMARK = 40
/** "Select one. (Only one answer)" */
const SENTENCE_END = /[.。।](?:\s*[(（][^()（）]*[)）])?(?:\*\*)?\s*$/
/** Before an answer: a line to write on, a box, or a letter. */
const CIRCLED = /^\s*[①-⑳]/

const hasBox = (line: string | undefined): boolean =>
  line !== undefined &&
  (boxText(line) !== null || isBoxed(line) || CIRCLED.test(line) || isLettered(line))
const isAnswer = (line: string): boolean =>
  isAnswerLine(line) || hasBox(line) || answersInRow(line) !== null
const isListed = (line: string): boolean =>
  !line.trim() ||
  (!isAnswerLine(line) && (isAnswer(line) || (listText(line) !== null && !asks(textOfLine(line)))))
/** A single box is for one's consent. */
const areAnswers = (line: string | undefined, next: string | undefined): boolean =>
  line !== undefined &&
  isAnswer(line) &&
  (!hasBox(line) || answersInRow(line) !== null || hasBox(next))

/** How a line stands out: questions that look alike are all questions. */
function lookOf(line: string): string | null {
  const heading = headingOf(line)
  if (heading) return `heading ${heading.level}`
  return /^\*\*[^*]+\*\*\s*$/.test(line) ? 'bold' : null
}

/** "Check all that apply.", but not "Which do you use? (Several answers)" */
const saysHow = (text: string): boolean =>
  text.length <= LONGEST_REMARK &&
  SEVERAL_ANSWERS.test(text) &&
  !hasLabel(text) &&
  !/[?？؟;\u037e]/.test(text) &&
  !asks(text)

/** "Choose your days. (Select all that apply)" */
const saysHowBehind = (text: string): boolean =>
  SEVERAL_ANSWERS.test(/[.。।]\s*[(（]([^()（）]*)[)）]$/.exec(text)?.[1] ?? '')

/** Whether a list has questions and their short answers: a whole sentence among them is a request. */
function hasRequests(lines: readonly string[]): boolean {
  const items = lines.flatMap((line) => (line.startsWith('- ') ? textOfLine(line) : []))
  const asking = items.filter(asks)
  const sentences = items.filter((item) => SENTENCE_END.test(item) && !asks(item))
  return asking.length > 1 && sentences.length < asking.length / 2
}

/**
 * Statements one below the other with the same answers. The first may stand right below an open question, and
 * says no more about it then.
 */
function statedTogether(lines: readonly string[]): Set<number> {
  const found = new Set<number>()
  let last = { at: -1, answers: '', end: -1 }
  for (let at = 0; at < lines.length; at++) {
    const line = lines[at]!
    const isStatement =
      SENTENCE_END.test(line) &&
      !hasLabel(line) &&
      !asks(line) &&
      !headingOf(line) &&
      !saysHow(line)
    if (!isStatement || listText(line) !== null || isAnswer(line)) continue
    let end = at + 1
    while (end < lines.length && isListed(lines[end]!)) end++
    const answers = lines
      .slice(at + 1, end)
      .filter((each) => each.trim())
      .join('\n')
    if (answers && answers === last.answers && last.end === at) found.add(last.at).add(at)
    // A single one below an open question is told by what it has for answers.
    const above = lines.slice(0, at).findLast((each) => each.trim()) ?? ''
    const isRated = answers.split('\n').filter((each) => AGREEMENT.test(each)).length > 1
    if (isRated && !AGREEMENT.test(above) && !/[.。।]$/m.test(answers)) found.add(at)
    last = { at, answers, end }
  }
  return found
}

/** The numbers of the lines that ask for something without a question mark; `areItemsAsked`: a list's items do. */
export function requestsIn(lines: readonly string[], areItemsAsked: boolean): Set<number> {
  const found = statedTogether(lines)
  const filled = lines.flatMap((line, at) => (line.trim() ? [at] : []))
  const areSentences = hasRequests(lines)
  const looks = new Map<string, number>()
  for (const line of lines) {
    const look = asks(textOfLine(line)) ? lookOf(line) : null
    if (look) looks.set(look, (looks.get(look) ?? 0) + 1)
  }
  for (const [index, at] of filled.entries()) {
    const line = lines[at]!
    const text = textOfLine(line)
    const below = (by: number) => lines[filled[index + by] ?? -1]
    // "Which do you use." / "Check all that apply."
    const isTold = saysHow(textOfLine(below(1) ?? '')) && !saysHow(text)
    const [next, second] = isTold ? [below(2), below(3)] : [below(1), below(2)]
    const isAnswered =
      areAnswers(next, second) ||
      ((hasLabel(text) || /(?:[:：…]|\.{3})$/.test(text)) && next?.startsWith('|'))
    // Before a line to write on, "Your answer:" names the answer.
    const isLabel = /[:：]\**\s*$/.test(text) && (!next || isAnswerLine(next))
    // "Your comment:" below the line for another question's answer
    const [asked = '', answer = ''] = filled
      .slice(Math.max(0, index - 2), index)
      .map((each) => lines[each]!)
    if (isLabel && next && isAnswerLine(answer) && asks(textOfLine(asked))) found.add(at)
    // "Your ideas:" below the last answers, above the thanks
    const isLast =
      /[:：]\**\s*$/.test(line) &&
      text.length <= LONGEST_REMARK &&
      index >= filled.length - 2 &&
      [at - 1, at + 1].every((each) => !lines[each]?.trim()) &&
      /^\||^☐/.test(below(-1) ?? '')
    if (isLast) found.add(at)
    // "- How do you like" / "  - the price?" / "1 2 3 4 5"
    const isBegun = /^\s+- /.test(next ?? '') && answersInRow(second ?? '') !== null
    if (isBegun && line.startsWith('- ') && !isAnswer(line)) found.add(at)
    const isRow = answersInRow(line) !== null || line.startsWith('|')
    if (asks(text) || isLabel || isRow) continue
    const isItem =
      line.startsWith('- ') && (areItemsAsked || (areSentences && SENTENCE_END.test(text)))
    if (isItem && !areItemsAsked) found.add(at)
    // "1. I would use it again." above its boxes; a line to write on may belong to an answer.
    const isStatement =
      (/^\d+[.)]\s/.test(line) && isAnswered && !isAnswerLine(next!)) ||
      (isLettered(line) && next !== undefined && answersInRow(next) !== null)
    if ((listText(line) !== null || isAnswer(line)) && !isItem && !isStatement) continue
    const look = lookOf(line)
    // "**10. Please write down what else you think.**" looks like none, but has its number.
    const looksAlike =
      look !== null && ((looks.get(look) ?? 0) > 1 || hasLabel(text)) && SENTENCE_END.test(text)
    const before = lines[filled[index - 1] ?? -1]
    // Below a question, it says more about that.
    const isRemark = ((before !== undefined && asks(textOfLine(before))) || saysHow(text)) && !look
    const isAsked =
      (isTold || asksSomewhere(text) || saysHowBehind(text)) && listText(next ?? '') !== null
    if (looksAlike || isAsked || (!isRemark && isAnswered)) found.add(at)
  }
  return found
}
