import { hundredths } from '../../../base/time'
import { TranscriptFormatError } from '../../../sessions/model/transcript'

/** A clock time's shape, for building larger ones: `1:02`, `75:30`, `00:01:02,500`. Some go on for days. */
export const TIME = String.raw`(?:\d{1,3}:(?=\d\d:)|\d{1,2}:)?\d{1,2}:\d{2}(?:[.,]\d{1,3})?(?!\d|[.,:]\d)`

/** What may stand around one. */
export const BRACKET = { open: '[[(（【]', close: '[\\])）】]' }

/** The same beside an arrow, where single digits do. */
export const ARROW_TIME = String.raw`(?:\d{1,2}:\d{1,2}:\d{1,2}(?:[.,]\d{1,3})?|${TIME})`
/** Begins with two times and an arrow between them. */
export const RANGE_LINE = new RegExp(`^${ARROW_TIME}\\s*-->\\s*${ARROW_TIME}`)

/** 13 for `1:02 PM`; `half` begins with its sign, if there is one. */
export const hourOfDay = (hours: string, half = ''): number =>
  half ? (Number(hours) % 12) + (/^p/i.test(half) ? 12 : 0) : Number(hours)

const PARTS = /^(?:(\d{1,3}):(?=\d+:))?(\d{1,2}):(\d{2})(?:[.,](\d{1,3}))?$/
/** Older meeting exports write `0:0:3.270`; only an arrow beside it makes that a time. */
const SINGLE_DIGITS = /^\d{1,2}:\d{1,2}:\d(?=[.,]|$)/

/** Seconds, or null when the text is no time. */
export function clockSeconds(text: string): number | null {
  const [, hours, minutes, seconds, fraction = ''] = PARTS.exec(text.trim()) ?? []
  if (!minutes || Number(seconds) >= 60 || (hours && Number(minutes) >= 60)) return null
  const whole = (Number(hours ?? 0) * 60 + Number(minutes)) * 60 + Number(seconds)
  return hundredths(whole + Number(`0.${fraction || 0}`))
}

/** The same where a time has to stand; `line` counts from 1. */
export function timeAt(text: string, line: number): number {
  const seconds = clockSeconds(text)
  if (seconds !== null) return seconds
  throw new TranscriptFormatError(`Line ${line}: “${text}” is not a time like 00:01:02.500.`)
}

/** Start and end of a line with an arrow between two times. */
export function timeRange(
  text: string,
  line: number,
  separator = '.',
): { start: number; end: number } {
  const [, from, to] = /^(\S+?)\s*-->\s*(\S+)/.exec(text) ?? []
  if (!from || !to) throw expectedTimeLine(line, separator)
  return rangeAt(withTwoDigits(from), withTwoDigits(to), line)
}

/** Start and end where both have to be times. */
export function rangeAt(from: string, to: string, line: number): { start: number; end: number } {
  const start = timeAt(from, line)
  const end = timeAt(to, line)
  if (end < start)
    throw new TranscriptFormatError(
      `Line ${line}: the cue ends (${to}) before it starts (${from}).`,
    )
  return { start, end }
}

export const withTwoDigits = (time: string) =>
  SINGLE_DIGITS.test(time) ? time.replace(/:(\d(?:[.,]|$))/, ':0$1') : time

export const expectedTimeLine = (line: number, separator: string): TranscriptFormatError =>
  new TranscriptFormatError(
    `Line ${line}: expected a time line like 00:00:01${separator}000 --> 00:00:04${separator}000.`,
  )
