import { headingOf } from '../documents/model/markdown-lines'
import {
  asks,
  boxText,
  hasBoxes,
  hasLabel,
  isAnswerLine,
  isBoxed,
  isTabbedRow,
  listText,
  scalePoint,
  textOfLine,
  withoutBox,
  withoutEmphasis,
} from './questionnaire-lines'

const LONGEST_ANSWER = 100
/** Of a scale. Yes and no come with "Don't know" and without. */
const FEWEST_POINTS = 4
/** "Please tick one" belongs to the question. */
const IS_REMARK = /^\s*(?:\\?[([*_（]|\*)/
const IS_SENTENCE = /[.。।!！:：…_]\**\s*$/
/** `hard 1 2 3 4 5 easy` */
const HAS_ROW = /(?:\d+[\s/·–-]+){2}\d/

/** "Other: ____", "Other:" */
const TO_FILL = /[:：]?\s*(?:\\?_){3,}\s*$|[:：]\s*$/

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
    !isTabbedRow(line) &&
    !headingOf(line) &&
    !isMarked(line) &&
    (scalePoint(line.trim())?.isLoose ?? true)
  )
}

const isMarked = (line: string): boolean =>
  listText(line) !== null || boxText(line) !== null || isBoxed(line) || isAnswerLine(line)

/** "5. Please tell us your age." asks, too. */
const isAsked = (line: string): boolean =>
  asks(textOfLine(line)) || (hasLabel(line) && IS_SENTENCE.test(withoutEmphasis(line)))

/** The next question may go on in another line. */
const mayAsk = (line: string): boolean => IS_SENTENCE.test(line) || hasLabel(line)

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
    else if (isAnswerLine(line) || (isMarked(line) && !mayAsk(line))) return []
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

/** What stands below each line that may be a statement to agree with. */
function belowStatements(lines: readonly string[]): number[][] {
  let above = ''
  return lines.flatMap((line, at) => {
    if (!line.trim()) return []
    const isItem = isMarked(line)
    // "Skip if you never drive." says more about what stands above it.
    const isRemark = asks(textOfLine(above)) || (headingOf(above) && IS_SENTENCE.test(above))
    above = line
    if (isRemark || asks(textOfLine(line)) || headingOf(line)) return []
    if (isItem && !IS_SENTENCE.test(line)) return []
    const items = isItem ? [] : itemsBelow(lines, at)
    return [items.length > 0 || !IS_SENTENCE.test(line) ? items : answersBelow(lines, at)]
  })
}

/**
 * Many write each answer on a line of its own, and nothing before it. Where several questions have such
 * lines, each gets a box. Statements ask nothing, but share their answers.
 */
export function withPlainAnswers(lines: readonly string[]): string[] {
  const textOf = (answers: readonly number[]) =>
    answers.map((at) => answerIn(lines[at]!)).join('\n')
  const asked = lines
    .flatMap((line, at) => (isAsked(line) ? [answersBelow(lines, at)] : []))
    .filter((answers) => answers.length > 1)
  const stated = belowStatements(lines).filter((answers) => answers.length > 2)

  // What stands behind a scale that others have without it is the title of the next part.
  const texts = new Set([...asked, ...stated].map(textOf))
  const titles = new Set(
    [...asked, ...stated].flatMap((answers) =>
      answers.length > FEWEST_POINTS && texts.has(textOf(answers.slice(0, -1)))
        ? answers.at(-1)!
        : [],
    ),
  )
  const untitled = stated.map((answers) => answers.filter((at) => !titles.has(at)))
  const seen = new Map<string, number>()
  for (const text of untitled.map(textOf)) seen.set(text, (seen.get(text) ?? 0) + 1)
  const shared = untitled.filter((answers) => seen.get(textOf(answers))! > 1)

  // "yes / no" above "If no, why: ____" has all answers in its line.
  const isInLine = ([first = 0, second = 0, third]: readonly number[]) =>
    third === undefined && lines[first]!.includes(' / ') && TO_FILL.test(lines[second]!)
  const areUsual = asked.length > 1 || shared.length > 0
  const apart = areUsual ? asked.filter((answers) => !isInLine(answers)) : []
  const marked = new Set([...apart, ...shared].flat())
  return lines.map((line, at) => {
    if (titles.has(at)) return `## ${line.trim()}`
    return marked.has(at) ? `☐ ${answerIn(line)}` : line
  })
}
