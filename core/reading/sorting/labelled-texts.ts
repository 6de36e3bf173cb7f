import type { TranscriptSegment } from '../../sessions/model/transcript'
import { comeAsTheyFall } from '../transcripts/columns/unnamed-columns'
import { takingTurns } from '../transcripts/lines/named-line'
import { turnOn } from '../transcripts/lines/turn'
import { areLabels } from './note-labels'
import { asksSomething, NEARLY_ALL, shareOf } from './said-shares'

/** Texts in which names or labels stand before the words, and nobody talks. */

const QUOTE = /^["“”„«»‘「『][^"“”„«»「」『』]*["“”«»’」』]\P{L}*$/u

const HARDLY_ANY = 0.1

/** What people said, collected: nobody asks them there, least of all first. */
export const areQuotes = (turns: readonly TranscriptSegment[]): boolean =>
  !asksSomething(turns[0]!.text) &&
  shareOf(turns, (text) => QUOTE.test(text)) >= NEARLY_ALL &&
  shareOf(turns, asksSomething) < HARDLY_ANY

const FEWEST_TO_TICK = 4
const LETTER = /^\s*([A-H])[.)、．]/

/** Answers to choose from: "A. Yes", "B. No", "C. Perhaps", or with boxes. */
export function areToTick(lines: readonly string[]): boolean {
  const letters = lines.flatMap((line) => LETTER.exec(line)?.[1] ?? [])
  const areLettered = ['A', 'B', 'C'].every((letter) => letters.includes(letter))
  const boxes = lines.filter((line) => /[☐□]|^\[ ?\]/.test(line)).length
  return Math.max(areLettered ? letters.length : 0, boxes) >= FEWEST_TO_TICK
}

/** "1. …", "2. …": a questionnaire, whose answers come again below each question as names do. */
export function areNumbered(lines: readonly string[]): boolean {
  const numbers = lines.flatMap((line) => {
    const [, number, words = ''] = /^(\d+)[.)]\s(.*)$/.exec(line) ?? []
    return number && !turnOn(words, 0) ? Number(number) : []
  })
  return numbers.length >= FEWEST_TO_TICK && numbers.every((number, at) => number === at + 1)
}

/** "Choose only one." in italics above the answers is nobody's name. */
const TOLD = /(?:\S+\s+){2}\S{3,}\.$|。$/
export const areRemarks = (turns: readonly TranscriptSegment[]): boolean =>
  turns.filter(({ speaker }) => TOLD.test(speaker ?? '')).length * 2 > turns.length

/** "Yes: 51 %" */
export const areFigures = (turns: readonly TranscriptSegment[]): boolean =>
  shareOf(turns, (text) => !/\p{L}/u.test(text)) > 0.5

/**
 * "Ana – She opens the list." Notes on people have nobody's questions, and come as they fall. Minutes say who was
 * there, or what was decided.
 */
export function areNotes(turns: readonly TranscriptSegment[], lines: readonly string[]): boolean {
  const names = turns.map(({ speaker }) => speaker!)
  const whole = [...new Set(names)].filter((name) => name.length > 1)
  const listsNames = (line: string) => whole.filter((name) => line.includes(name)).length > 1
  return (
    shareOf(turns, asksSomething) === 0 &&
    (comeAsTheyFall(names) ||
      lines.some((line, at) => areLabels([turnOn(line, at)?.name ?? null]) || listsNames(line)))
  )
}

/** "Problem: …", "Solution: …": below each label stands the same one. People speak as it comes. */
export function areOrdered(turns: readonly TranscriptSegment[]): boolean {
  const names = turns.map(({ speaker }) => speaker)
  const followers = [...takingTurns(names.slice(0, -1))].map((name) =>
    names.slice(1).filter((_, index) => names[index] === name),
  )
  const usual = followers.map((own) =>
    Math.max(...own.map((name) => own.filter((other) => other === name).length)),
  )
  const sum = (numbers: readonly number[]) => numbers.reduce((all, one) => all + one, 0)
  return sum(usual) >= NEARLY_ALL * sum(followers.map(({ length }) => length))
}

const FEWEST_AGAIN = 3

/** In e-mails, profiles, diaries and notes on several people the same three or more come again in the same order. */
export function isForm(turns: readonly TranscriptSegment[]): boolean {
  const names = turns.map(({ speaker }) => speaker)
  const { size } = new Set(names)
  const isInOrder = names.every((name, index) => name === names[index % size])
  // An interpreter, too, speaks in turns with two others.
  const isFilled =
    isInOrder ||
    (size > 3 && areEven(names) && areOrdered(turns) && shareOf(turns, asksSomething) === 0)
  return size > 2 && names.length >= size + FEWEST_AGAIN && isFilled
}

/** Here and there a form leaves out a field. In a talk, some say much more than others. */
function areEven(names: readonly (string | null)[]): boolean {
  const counts = [...new Set(names)].map((name) => names.filter((each) => each === name).length)
  return Math.min(...counts) * 2 >= Math.max(...counts)
}
