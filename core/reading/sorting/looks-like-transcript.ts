import type { ParsedTranscript, TranscriptSegment } from '../../sessions/model/transcript'
import { asks } from '../questionnaire-lines'
import { markdownText } from '../transcripts/markdown'
import { takingTurns } from '../transcripts/speaker-name'
import { parseTranscriptText } from '../transcripts/text'
import { BEGUN, HAS_HOURS } from '../transcripts/timed-line'
import { answersReaders } from './answers-readers'

/** Enough to tell, and read at once. */
const MOST_SIGNS = 10_000

/** Of the lines with words. */
const FEWEST_TURNS = 0.4
/** The same where times or whole sentences tell more: an answer may have many paragraphs. */
const FEWEST_WITH_SENTENCES = 0.15

/** Whether people talk in a text. Forms, guides and lists have a name and a colon before their words, too. */
export function looksLikeTranscript(text: string): boolean {
  const start = text.slice(0, MOST_SIGNS)
  const { segments, timed } = read(start)
  if (timed && isSlow(segments)) return false
  const turns = segments.filter(({ speaker }) => speaker)
  const speakers = new Set(turns.map(({ speaker }) => speaker))
  if (speakers.size === 0) return timed && isDictated(segments, start)
  const lines = start.split('\n').filter((line) => /\p{L}/u.test(line))
  const isSentences = timed || shareOf(turns, isSentence) > 0.5
  if (turns.length < (isSentences ? FEWEST_WITH_SENTENCES : FEWEST_TURNS) * lines.length)
    return false
  if (speakers.size === 1) return isMonologue(turns)
  const areAll = turns.length === segments.length
  return (timed || somebodyAsks(turns)) && areTurns(turns, areAll) && !answersReaders(turns)
}

/** What the reader of transcripts makes of it. */
function read(markdown: string): Pick<ParsedTranscript, 'segments' | 'timed'> {
  // Converted documents have backslashes before brackets.
  const text = markdownText(markdown).replace(/\\(?=[\p{P}\p{S}])/gu, '')
  try {
    return parseTranscriptText(text, 'md')
  } catch {
    return { segments: [], timed: false }
  }
}

/** In signs a second. Between the times of an agenda, a diary or a chat, little is said. */
const SLOWEST = 0.1
/** In seconds: people pause, too, and have lunch. */
const LONGEST_COUNTED = 600

function isSlow(segments: readonly TranscriptSegment[]): boolean {
  let [signs, seconds] = [0, 0]
  for (const [index, { start, text }] of segments.entries()) {
    signs += text.length
    seconds += Math.min(LONGEST_COUNTED, start - (segments[index - 1]?.start ?? start))
  }
  return signs < SLOWEST * seconds
}

const shareOf = (segments: readonly TranscriptSegment[], is: (text: string) => boolean): number =>
  segments.filter(({ text }) => is(text)).length / segments.length

const SENTENCE = /[.?!…。？！؟।]\P{L}*$|(?<=\p{Script=Greek});\P{L}*$/u
const isSentence = (text: string): boolean => SENTENCE.test(text)

const FEWEST_TIMED = 3

/** From a recording's start on, or by the second: no plan for a day. */
const isDictated = (segments: readonly TranscriptSegment[], text: string): boolean =>
  segments.length >= FEWEST_TIMED &&
  (segments[0]!.start < BEGUN || (HAS_HOURS.test(text) && shareOf(segments, isSentence) > 0.5))

const FEWEST_ALONE = 5

/** Where questions without a name stand between the answers, the reader would take them for that person's. */
const isMonologue = (turns: readonly TranscriptSegment[]): boolean =>
  turns.length >= FEWEST_ALONE && shareOf(turns, asks) < 0.2

const ASKS = /[?？؟՞]|(?<=\p{Script=Greek});/u
const BEGINS_AS_WRITTEN = /^\P{L}*\p{Lu}/u

/** Whoever talks asks, and who writes capital letters or full stops writes question marks, too. */
const somebodyAsks = (turns: readonly TranscriptSegment[]): boolean =>
  turns.some(({ text }) => ASKS.test(text)) ||
  shareOf(turns, (text) => isSentence(text) || BEGINS_AS_WRITTEN.test(text)) < 0.5

/** A guide does hardly anything else. */
const MOST_ASKING = 0.7

/** `areAll`: nothing else stands in the text. */
function areTurns(turns: readonly TranscriptSegment[], areAll: boolean): boolean {
  if (shareOf(turns, asks) > MOST_ASKING) return false
  const names = turns.map(({ speaker }) => speaker)
  const again = takingTurns(names)
  const areAgain = names.filter((name) => again.has(name ?? '')).length * 2 > names.length
  return areAgain ? !isForm(names) : areAll && turns.every(({ text }) => isSentence(text))
}

/** In e-mails, profiles and notes on several people the same three or more come again in the same order. */
function isForm(names: readonly (string | null)[]): boolean {
  const { size } = new Set(names)
  const isInOrder = names.every((name, index) => name === names[index % size])
  return size > 2 && names.length >= 2 * size && isInOrder
}
