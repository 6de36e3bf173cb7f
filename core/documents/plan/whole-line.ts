import {
  asks,
  endsAsking,
  hasBoxes,
  hasLabel,
  isAnswerLine,
  listText,
  scalePoint,
} from '../../reading/questionnaire-lines'
import { headingOf } from '../model/markdown-lines'
import { answersInRow, goesOnWithBoxes } from './answer-rows'

/** The lines a long question may take. */
const LONGEST_QUESTION = 4

/** In letters: what ends so early, and begins anew below, is no line that only the page's width has parted. */
const FULL_LINE = 60
const NARROW_LINE = 25

/** Whether a sentence goes on in the next line, as those of PDFs do. */
const isParted = (line: string, next: string): boolean =>
  /[\p{L}\p{M}\p{N},;)”’»–-]$/u.test(line) &&
  line.length > (/^[\p{Ll}\p{Lo}]/u.test(next) ? NARROW_LINE : FULL_LINE)

/** Chinese and Japanese have no blank there. */
const WITHIN_TEXT = String.raw`[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}ー、。]`
const BETWEEN = new RegExp(`(?<=${WITHIN_TEXT})\\n(?=${WITHIN_TEXT})`, 'gu')

const joined = (lines: readonly string[]): string =>
  lines
    .map((line, at) => (at > 0 ? line.trim() : line))
    .join('\n')
    .replace(BETWEEN, '')
    .replaceAll('\n', ' ')

/** "(If not, go on with question 8)" */
const IN_BRACKETS = /^\s*[(（][^()（）]*[)）]\s*$/

const isPlain = (line: string | undefined): boolean =>
  Boolean(line?.trim()) &&
  !isAnswerLine(line!) &&
  listText(line!) === null &&
  answersInRow(line!) === null &&
  !headingOf(line!) &&
  (scalePoint(line!.trim())?.isLoose ?? true)

/** A question or answer that begins in a line, with those in which it goes on, and the last of them. */
export function wholeLine(lines: readonly string[], at: number): { text: string; last: number } {
  let last = at
  const isFull = (line: string, next = '') =>
    goesOnWithBoxes(line) || (hasBoxes(line) && line.length > FULL_LINE && /^\p{Ll}/u.test(next))
  while (
    isFull(lines.slice(at, last + 1).join(' '), lines[last + 1]) &&
    isPlain(lines[last + 1]) &&
    !asks(lines[last + 1]!) &&
    !/[.。]\s*$/.test(lines[last + 1]!)
  )
    last++
  if (last > at) return { text: joined(lines.slice(at, last + 1)), last }
  if (listText(lines[at]!) !== null) {
    while (isPlain(lines[last + 1]) && /^\s{2}/.test(lines[last + 1]!)) last++
    const text = joined(lines.slice(at, last + 1))
    const rest = lines.slice(last + 1, last + LONGEST_QUESTION)
    const end = rest.findIndex((each) => !isPlain(each) || asks(each))
    return hasLabel(text) && !asks(text) && end >= 0 && isPlain(rest[end])
      ? { text: joined([text, ...rest.slice(0, end + 1)]), last: last + end + 1 }
      : { text, last }
  }
  while (
    !IN_BRACKETS.test(lines[at]!) &&
    last - at < LONGEST_QUESTION - 1 &&
    isPlain(lines[last]) &&
    !endsAsking(joined(lines.slice(at, last + 1))) &&
    !hasBoxes(lines[last]!) &&
    isPlain(lines[last + 1]) &&
    !hasLabel(lines[last + 1]!) &&
    isParted(lines[last]!, lines[last + 1]!)
  )
    last++
  // A remark in brackets may go on, too: "Which? (Select all that / apply)"
  const text = joined(lines.slice(at, last + 1))
  return last > at && endsAsking(text) ? { text, last } : { text: lines[at]!, last: at }
}
