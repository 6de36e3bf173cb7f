import type { TranscriptSegment } from '../../sessions/model/transcript'
import { asks } from '../questionnaire-lines'
import { ASKS_UNMARKED } from '../unmarked-questions'

/** How much of what is said asks, or ends as sentences do. */

export const NEARLY_ALL = 0.8

export const shareOf = (
  segments: readonly TranscriptSegment[],
  is: (text: string) => boolean,
): number => segments.filter(({ text }) => is(text)).length / segments.length

/** In Thai, nothing ends one. */
const SENTENCE = /[.?!…。？！؟।]\P{L}*$|(?<=\p{Script=Greek});\P{L}*$|\p{Script=Thai}\P{L}*$/u
export const endsAsSentence = (text: string): boolean => SENTENCE.test(text)

const ASKS = /[?？؟՞]|(?<=\p{Script=Greek});/u
export const asksSomething = (text: string): boolean => ASKS.test(text) || ASKS_UNMARKED.test(text)

/** Of a talk's turns. Notes on what each of several people said have hardly any questions. */
export const SHARE_ASKED = 1 / 5

/** A guide does hardly anything else. */
const MOST_ASKING = 0.7

export const isGuide = (turns: readonly TranscriptSegment[]): boolean =>
  shareOf(turns, asks) > MOST_ASKING

const BEGINS_AS_WRITTEN = /^\P{L}*\p{Lu}/u

/**
 * Whoever talks asks, and who writes capital letters or full stops writes question marks, too. One question
 * stands in many a report.
 */
export const somebodyAsks = (turns: readonly TranscriptSegment[]): boolean =>
  turns.filter(({ text }) => asksSomething(text)).length > 1 ||
  shareOf(turns, (text) => endsAsSentence(text) || BEGINS_AS_WRITTEN.test(text)) < 0.5
