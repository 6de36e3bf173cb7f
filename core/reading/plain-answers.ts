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
  withoutBox,
} from './questionnaire-lines'

const LONGEST_ANSWER = 100
/** "Please tick one" belongs to the question. */
const IS_REMARK = /^\s*(?:\\?[([*_（]|\*)/
const IS_SENTENCE = /[.。।!！:：…_]\**\s*$/
/** `hard 1 2 3 4 5 easy` */
const HAS_ROW = /(?:\d+[\s/·–-]+){2}\d/

/** "Other: ____" */
const TO_FILL = /[:：]?\s*(?:\\?_){3,}\s*$/

const mayAnswer = (written: string, isFirst: boolean): boolean => {
  const line = isFirst ? written : written.replace(TO_FILL, '')
  return (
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
  )
}

const isMarked = (line: string): boolean =>
  listText(line) !== null || boxText(line) !== null || isBoxed(line) || isAnswerLine(line)

/** "5. Please tell us your age." asks, too. */
const isAsked = (line: string): boolean =>
  asks(textOfLine(line)) || (hasLabel(line) && IS_SENTENCE.test(line))

/** The numbers of the short lines below a question. */
function answersBelow(lines: readonly string[], question: number): number[] {
  const answers: number[] = []
  let remarks = 0
  for (let at = question + 1; at < lines.length; at++) {
    const [line, last = 0] = [lines[at]!, answers.at(-1)]
    const isTight = answers.length > 1 && answers.at(-2) === last - 1
    if (!line.trim()) {
      if (isTight) break
    } else if (isAsked(line)) break
    else if (mayAnswer(line, answers.length === 0)) answers.push(at)
    else if (isMarked(line) && (isAnswerLine(line) || !IS_SENTENCE.test(line))) return []
    else if (answers.length > 0 || remarks++ > 0) break
  }
  return answers
}

/** The numbers of the list items that follow a line. */
function itemsBelow(lines: readonly string[], question: number): number[] {
  const items: number[] = []
  for (let at = question + 1; at < lines.length; at++) {
    if (listText(lines[at]!) !== null) items.push(at)
    else if (lines[at]!.trim()) break
  }
  return items
}

const answerIn = (line: string): string => withoutBox(listText(line) ?? line.trim())

/** Statements to agree with ask nothing, but each has the same answers. */
function answersToStatements(lines: readonly string[]): number[] {
  const below = lines.flatMap((line, at) => {
    const isItem = isMarked(line)
    if (!line.trim() || asks(textOfLine(line)) || headingOf(line)) return []
    if (isItem && !IS_SENTENCE.test(line)) return []
    const items = isItem ? [] : itemsBelow(lines, at)
    return [items.length > 0 || !IS_SENTENCE.test(line) ? items : answersBelow(lines, at)]
  })
  const textOf = (answers: number[]) => answers.map((at) => answerIn(lines[at]!)).join('\n')
  const texts = below.map(textOf)
  const seen = new Map<string, number>()
  for (const text of texts) seen.set(text, (seen.get(text) ?? 0) + 1)
  return below.filter((answers, at) => answers.length > 2 && seen.get(texts[at]!)! > 1).flat()
}

/**
 * Many write each answer on a line of its own, and nothing before it. Where several questions have such
 * lines, each gets a box.
 */
export function withPlainAnswers(lines: readonly string[]): string[] {
  const answered = lines
    .flatMap((line, at) => (isAsked(line) ? [answersBelow(lines, at)] : []))
    .filter((answers) => answers.length > 1)
  const marked = new Set([
    ...(answered.length > 1 ? answered.flat() : []),
    ...answersToStatements(lines),
  ])
  return lines.map((line, at) => (marked.has(at) ? `☐ ${answerIn(line)}` : line))
}
