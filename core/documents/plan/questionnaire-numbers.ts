import {
  asks,
  hasBoxes,
  hasLabel,
  isAnswerLine,
  textOfLine,
} from '../../reading/questionnaire-lines'
import { headingOf } from '../model/markdown-lines'

/** How questionnaires number their questions, and tell them from answers without asking. */

/** Before questions that have no number of their own: those of the questions around them go on. */
export const UNCOUNTED = 'Q0. '

/** In lines. */
const FARTHEST_QUESTION = 100

/** What stands before a line's number, the number, and the sign behind it: `4.` follows `3b.`, too, and `A4.` follows `A3.` */
const NUMBERED = /^([^\p{L}\p{N}]*\p{L}?)(\d+)[a-h]?([.)/]| -|(?<=\p{L}\d+):)(?=\s)/u

/** One question among others may be bold. */
const unmarked = (line: string): string => line.replace(/^[*_]+(?=\S)/, '')

export const beginsWith = (line: string, number: string): boolean =>
  [line, unmarked(line)].some(
    (each) => each.startsWith(number) && /\s/.test(each.charAt(number.length)),
  )

/**
 * How the question after this one begins. Null when its answers are numbered the
 * same way, from 1 up or from one above the question's own number down.
 */
export function nextNumber(
  lines: readonly string[],
  at: number,
  question = lines[at]!,
): string | null {
  const [, before, written, sign] = NUMBERED.exec(question) ?? []
  if (!written) return null
  const number = Number(written)
  const below: number[] = []
  for (let line = at + 1; line < lines.length && below.length < 2; line++) {
    const [, ownBefore, ownNumber, ownSign] = NUMBERED.exec(lines[line]!) ?? []
    if (asks(textOfLine(lines[line]!)) || headingOf(lines[line]!)) break
    if (ownBefore === before && ownSign === sign) below.push(Number(ownNumber))
  }
  const next = `${before}${number + 1}${sign}`
  const plain = unmarked(question)
  const isOnlyOne =
    plain !== question &&
    !lines.slice(at + 1, at + FARTHEST_QUESTION).some((line) => beginsWith(line, next))
  if (isOnlyOne) return nextNumber(lines, at, plain)
  const areAnswers = below[0] === 1 || below[1] === number
  return areAnswers ? null : next
}

/** Fewer may be one question's own. */
const ENOUGH_LABELS = 3

/** Whether a line stands right above the first question with a number, of many: "May I ask you something?" */
export function greets(lines: readonly string[], at: number): boolean {
  if (hasLabel(lines[at]!) || headingOf(lines[at]!)) return false
  const next = lines.slice(at + 1).find((line) => line.trim()) ?? ''
  const isNumbered = (line: string) => hasLabel(line) && asks(line)
  return (
    isNumbered(next) &&
    !lines.slice(0, at).some(isNumbered) &&
    lines.slice(at).filter(isNumbered).length >= ENOUGH_LABELS
  )
}

/** Whether a line with the number 1 that asks nothing is numbered like the questions after it. */
export function leadsToQuestion(lines: readonly string[], at: number): boolean {
  const [, before, first, sign] = NUMBERED.exec(lines[at]!) ?? []
  if (first !== '1') return false
  const start = (number: number) => `${before}${number}${sign}`
  let next = 2
  for (const line of lines.slice(at + 1, at + FARTHEST_QUESTION)) {
    if (headingOf(line) || beginsWith(line, start(1))) return false
    if (!beginsWith(line, start(next))) continue
    if (asks(textOfLine(line))) return true
    next++
  }
  return false
}

/** A list inside a question, or a row of boxes or a line to write on that belongs to its item. */
const isInnerAnswer = (line: string): boolean =>
  /^\s+- /.test(line) || (/^\s{2}/.test(line) && (hasBoxes(line) || isAnswerLine(line)))

/**
 * Word numbers lists by itself: converted, their questions and answers differ by their indent alone, or
 * the questions are the list's only items.
 */
export function hasInnerAnswers(lines: readonly string[]): boolean {
  const items = lines.flatMap((line, at) => (line.startsWith('- ') ? [at] : []))
  const asking = items.filter((at) => asks(textOfLine(lines[at]!)))
  return (
    (asking.length > 1 && asking.length > items.length / 2) ||
    asking.some((at) => isInnerAnswer(lines[at + 1] ?? ''))
  )
}

/** "(Choose one.)", "_Several answers_" */
const IS_REMARK = /^\s*(?:\\?[([（【]|[*_])/

/** With the answers inside their question from which a remark above them parts them. */
export function withAnswersInside(lines: readonly string[]): string[] {
  const filled = lines.flatMap((line, at) => (line.trim() ? [at] : []))
  const isItem = (line = '') => line.startsWith('- ')
  const inside = new Set(
    filled.flatMap((at, place) => {
      const next = lines[filled[place + 1] ?? -1] ?? ''
      if (!isItem(lines[at]) || !IS_REMARK.test(next)) return []
      const below = filled.slice(place + 2)
      const end = below.findIndex((each) => {
        const text = textOfLine(lines[each]!)
        return !isItem(lines[each]) || asks(text) || /[.。]$/.test(text)
      })
      const answers = end < 0 ? below : below.slice(0, end)
      return answers.length > 1 ? answers : []
    }),
  )
  return lines.map((line, at) => (inside.has(at) ? `  ${line}` : line))
}

/** Whether such a list begins with this item, which asks nothing. */
export function beginsQuestions(lines: readonly string[], at: number): boolean {
  const isItem = (line: string | undefined) => line?.startsWith('- ') ?? false
  const next = lines.slice(at + 1).find((line) => line.trim())
  const before = lines.slice(0, at).findLast((line) => line.trim())
  const leads = isItem(next) ? asks(textOfLine(next!)) : /^\s+- /.test(next ?? '')
  return isItem(lines[at]) && !isItem(before) && leads
}
