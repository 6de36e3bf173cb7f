import { hundredths } from '../../../base/time'
import type { TranscriptSegment } from '../../../sessions/model/transcript'

/** A timed line while its file is being read. */
export interface DraftLine {
  /** Null when the file doesn't tell: the line stays in its place. */
  start: number | null
  /** Null when the file gives only starts. */
  end: number | null
  speaker: string | null
  /** Pieces of text, to be joined. */
  text: string[]
}

interface TimedDraft extends DraftLine {
  start: number
  /** It has a time of its own. */
  isGiven: boolean
}

/** Single blanks, which are nearly all, stay as they are. */
const BLANK_RUN = /\s{2,}|[^\S ]/g

export const withoutBlankRuns = (text: string): string => text.replace(BLANK_RUN, ' ').trim()

/** In seconds. Whoever talks over somebody else begins a little earlier. */
const FAR_BACK = 60
/** The same where it is back at the file's first time. */
const BACK_AT_START = 10

/** Where the lines of another recording begin, or the afternoon of clock times: a time falls back far. */
const beginsAnew = (starts: readonly number[], index: number): boolean => {
  if (index < 2) return false
  const [second = 0, first = 0, start = 0] = starts.slice(index - 2, index + 1)
  // Before a talk, somebody may try the microphone.
  const isStart = start === 0 && starts[0]! > 0 && first < FAR_BACK
  const far = isStart ? 0 : start <= starts[0]! ? BACK_AT_START : FAR_BACK
  return start < second && start < first - far
}

/**
 * The lines on one clock: a part that begins anew follows the one before it. One in which nobody speaks
 * who did before is no such part: some files list all that one person says, then all that the next does.
 */
function onOneClock(lines: readonly TimedDraft[]): TimedDraft[] {
  const starts = lines.map(({ start }) => start)
  const parts: TimedDraft[][] = []
  for (const [index, line] of lines.entries())
    if (index === 0 || beginsAnew(starts, index)) parts.push([line])
    else parts.at(-1)!.push(line)
  const heard = new Set<string | null>()
  let [begun, latest] = [0, 0]
  return parts.flatMap((part) => {
    const speakers = new Set(part.map(({ speaker }) => speaker))
    if (speakers.size > 1) speakers.delete(null)
    if ([...speakers].some((speaker) => heard.has(speaker))) begun = latest
    for (const speaker of speakers) heard.add(speaker)
    const moved = part.map((line) => ({
      ...line,
      start: hundredths(line.start + begun),
      end: line.end === null ? null : hundredths(line.end + begun),
    }))
    latest = moved.reduce((most, { start, end }) => Math.max(most, start, end ?? 0), latest)
    return moved
  })
}

/** Far from both of its neighbours, which go on from each other, a time is a slip: its line stays in its place. */
const withoutSlips = (drafts: readonly DraftLine[]): readonly DraftLine[] =>
  drafts.map((draft, index) => {
    const [before, after] = [drafts[index - 1]?.start ?? null, drafts[index + 1]?.start ?? null]
    const { start } = draft
    const isSlip =
      start !== null &&
      before !== null &&
      after !== null &&
      before <= after &&
      (start > after + FAR_BACK || start < before - FAR_BACK)
    return isSlip ? { ...draft, start: null, end: null } : draft
  })

/**
 * Segments in the order of their starts. A line without an end lasts until the
 * next one that doesn't start before it; the last has no length. A line without
 * a start begins with the one before, the first ones with the next.
 */
export function segmentsInOrder(drafts: readonly DraftLine[]): TranscriptSegment[] {
  let begun = drafts.find(({ start }) => start !== null)?.start ?? 0
  const lines = onOneClock(
    withoutSlips(drafts).map((draft) => {
      begun = draft.start ?? begun
      return { ...draft, start: begun, isGiven: draft.start !== null }
    }),
  )
  const segments: TranscriptSegment[] = []
  /** Starts of later lines, the nearest last; those hidden behind a nearer, later one are gone. */
  const laterStarts: number[] = []
  for (const { start, isGiven, ...draft } of [...lines].reverse()) {
    while (laterStarts.length > 0 && laterStarts.at(-1)! < start) laterStarts.pop()
    const text = withoutBlankRuns(draft.text.join(' '))
    const end = Math.max(start, draft.end ?? laterStarts.at(-1) ?? start)
    if (text) segments.push({ start, end, speaker: draft.speaker, text })
    if (isGiven) laterStarts.push(start)
  }
  return segments.reverse().sort((a, b) => a.start - b.start)
}

/** Untimed lines: each takes the place of one second. */
export const segmentsWithoutTimes = (lines: readonly { speaker: string | null; text: string }[]) =>
  lines.map(({ speaker, text }, index) => ({ start: index, end: index + 1, speaker, text }))
