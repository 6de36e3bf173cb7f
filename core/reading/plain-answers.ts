import { headingOf } from '../documents/model/markdown-lines'
import {
  asks,
  boxText,
  hasBoxes,
  hasLabel,
  isAnswerLine,
  isBoxed,
  listText,
  scalePoint,
  textOfLine,
} from './questionnaire-lines'

const LONGEST_ANSWER = 100
/** "Please tick one", in brackets or slanted, belongs to the question. */
const IS_REMARK = /^\s*(?:\\?[([*_（]|\*)/
const IS_SENTENCE = /[.。।!！:：…_]\s*$/
/** `hard 1 2 3 4 5 easy` */
const HAS_ROW = /(?:\d+[\s/·–-]+){2}\d/

const mayAnswer = (line: string): boolean =>
  /[\p{L}\d]/u.test(line) &&
  line.length <= LONGEST_ANSWER &&
  !IS_REMARK.test(line) &&
  !IS_SENTENCE.test(line) &&
  !HAS_ROW.test(line) &&
  !hasBoxes(line) &&
  !line.startsWith('|') &&
  !headingOf(line) &&
  !isMarked(line) &&
  (scalePoint(line.trim())?.isLoose ?? true)

const isMarked = (line: string): boolean =>
  listText(line) !== null || boxText(line) !== null || isBoxed(line) || isAnswerLine(line)

/** "5. Please tell us your age." asks, too. */
const isAsked = (line: string): boolean =>
  asks(textOfLine(line)) || (hasLabel(line) && IS_SENTENCE.test(line))

/** The numbers of the short lines below a question. */
function answersBelow(lines: readonly string[], question: number): number[] {
  const answers: number[] = []
  for (let at = question + 1; at < lines.length; at++) {
    const [line, last = 0] = [lines[at]!, answers.at(-1)]
    const isTight = answers.length > 1 && answers.at(-2) === last - 1
    if (!line.trim()) {
      if (isTight) break
    } else if (isAsked(line)) break
    else if (mayAnswer(line)) answers.push(at)
    else if (isMarked(line)) return []
    else if (answers.length > 0 || !IS_REMARK.test(line)) break
  }
  return answers
}

/**
 * Many write each answer on a line of its own, and nothing before it. Where several questions have such
 * lines, each gets a box.
 */
export function withPlainAnswers(lines: readonly string[]): string[] {
  const answered = lines
    .flatMap((line, at) => (isAsked(line) ? [answersBelow(lines, at)] : []))
    .filter((answers) => answers.length > 1)
  const marked = new Set(answered.length > 1 ? answered.flat() : [])
  return lines.map((line, at) => (marked.has(at) ? `☐ ${line.trim()}` : line))
}
