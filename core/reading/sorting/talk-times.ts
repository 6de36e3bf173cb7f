import type { TranscriptSegment } from '../../sessions/model/transcript'
import { asks } from '../questionnaire-lines'
import { BEGUN, HAS_HOURS } from '../transcripts/lines/timed-line'
import { endsAsSentence, isGuide, SHARE_ASKED, shareOf } from './said-shares'

/** In signs a second. Between the times of an agenda, a diary or a chat, little is said. */
const SLOWEST = 0.1
/** In seconds: people pause, too, and have lunch. */
const LONGEST_COUNTED = 600

export function isSlow(segments: readonly TranscriptSegment[]): boolean {
  let [signs, seconds] = [0, 0]
  for (const [index, { start, text }] of segments.entries()) {
    signs += text.length
    seconds += Math.min(LONGEST_COUNTED, start - (segments[index - 1]?.start ?? start))
  }
  return signs < SLOWEST * seconds
}

/** By messenger, an answer takes a while, but most come within minutes. */
export function isAnswered(segments: readonly TranscriptSegment[]): boolean {
  const soon = segments.filter(
    ({ start }, index) => start - (segments[index - 1]?.start ?? start) < LONGEST_COUNTED,
  )
  return soon.length * 2 > segments.length
}

/** "0:05 Warm-up", "0:15 The shop": how long each part of a guide may take. Other marks come every minute. */
function isForMinutes(segments: readonly TranscriptSegment[]): boolean {
  const starts = segments.map(({ start }) => start)
  const steps = starts.slice(1).map((start, index) => start - starts[index]!)
  return starts.every((start) => start % 5 === 0) && new Set(steps.filter(Boolean)).size > 1
}

/** From a recording's start on, by the second, or with questions between the answers: no plan for a day. */
export const isDictated = (segments: readonly TranscriptSegment[], text: string): boolean =>
  !isForMinutes(segments) &&
  (segments[0]!.start < BEGUN ||
    (shareOf(segments, endsAsSentence) > 0.5 && (HAS_HOURS.test(text) || areAnswered(segments))))

const areAnswered = (segments: readonly TranscriptSegment[]): boolean =>
  shareOf(segments, asks) >= SHARE_ASKED && !isGuide(segments)

/** "9:00 Workshop: the list", "9:30 Workshop: the map": nobody speaks every five minutes. */
export const isPlanned = (segments: readonly TranscriptSegment[], text: string): boolean =>
  segments[0]!.start >= BEGUN &&
  !HAS_HOURS.test(text) &&
  segments.every(({ start }) => start % 5 === 0)
