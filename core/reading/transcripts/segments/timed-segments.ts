import type { TranscriptSegment } from '../../../sessions/model/transcript'
import { RANGE_LINE, rangeAt, timeAt } from '../lines/clock-time'
import { loneName, takingTurns, withSpeaker } from '../lines/named-line'
import { headersIn, timedLine } from '../lines/timed-line'
import { mayBeName } from '../lines/turn'
import { type DraftLine, segmentsInOrder } from './drafts'
import { withNamesOnce } from './names-once'
import { type WrittenLine, withSaidTimes } from './said-times'

/** What lines in the usual form say, where some have a time; null where none does. */
export function timedSegments(
  lines: string[],
  known: ReadonlySet<string>,
): TranscriptSegment[] | null {
  const headers = headersIn(lines)
  const written = lines.flatMap((text, index): WrittenLine[] =>
    text && !isCueNumber(lines, index)
      ? [{ text, number: index + 1, timed: timedLine(text, headers) }]
      : [],
  )
  const isTimed = (each: readonly WrittenLine[]) => each.some(({ timed }) => timed)
  const told = isTimed(written) ? withSaidTimes(written) : []
  if (!isTimed(told)) return null
  const speakers = speakingIn(told, known)
  const drafts: DraftLine[] = []
  for (const { text, number, timed } of told) {
    if (timed) {
      const { start, end, speaker, words } = timed
      const times = end ? rangeAt(start, end, number) : { start: timeAt(start, number), end: null }
      // `[0:05] Ana:`, where her first words didn't fit on the line
      const above = speaker ? undefined : loneName(words)
      if (above && speakers.has(above)) drafts.push({ ...times, speaker: above, text: [] })
      else drafts.push({ ...times, speaker, text: words ? [words] : [] })
      continue
    }
    const last = drafts.at(-1)
    const { speaker, text: words } = withSpeaker(text)
    if (last?.text.length === 0 && (!last.speaker || last.speaker === speaker)) {
      Object.assign(last, { speaker, text: [words] })
    } else if (last?.text.length === 0) {
      // "Ana 0:05", and below it she says "Bo: your microphone!"
      last.text.push(text)
    } else if (speaker && speakers.has(speaker))
      drafts.push({ start: null, end: null, speaker, text: [words] })
    else if (last) last.text.push(text)
    else drafts.push({ start: null, end: null, speaker: null, text: [text] })
  }
  takeNamesAbove(drafts)
  return segmentsInOrder(withNamesOnce(drafts))
}

/**
 * Who may begin to speak on a line without a time: whoever does so beside one, too. "So: what now?"
 * is said often, but beside none. Where few lines have times, all who take turns are speakers. Those `known`
 * may speak once.
 */
function speakingIn(lines: readonly WrittenLine[], known: ReadonlySet<string>): Set<string> {
  const names = lines.map(({ text, timed }) => (timed ?? withSpeaker(text)).speaker)
  const isBesideTime = (index: number) => {
    const { timed } = lines[index]!
    const above = lines[index - 1]?.timed
    return timed !== null || (above && !above.speaker && !above.words)
  }
  const isAlone = ({ timed }: WrittenLine) => timed && !timed.speaker && !timed.words
  const beside = names.filter((_, index) => isBesideTime(index) && !isAlone(lines[index]!))
  const turns = takingTurns(names)
  const others = names.filter((name, index) => turns.has(name ?? '') && !isBesideTime(index))
  // A time every few minutes stands above anybody.
  const areMarks = lines.every((line) => !line.timed || isAlone(line))
  const isSpeaking = (name: string) => beside.includes(name) || (areMarks && known.has(name))
  const again = [...turns].filter((name) => others.length > beside.length || isSpeaking(name))
  // On the first line, "Interview 4: Bikes" is a title.
  const once = [...known].filter((name) => !turns.has(name) && names[0] !== name)
  return new Set([...again, ...once])
}

/** Subtitles are numbered from the first one on; else a number above a time was said. */
const isCueNumber = (lines: string[], index: number): boolean =>
  /^\d+$/.test(lines[index]!) &&
  RANGE_LINE.test(lines[index + 1] ?? '') &&
  /^\d+$/.test(lines[lines.findIndex((line) => RANGE_LINE.test(line)) - 1] ?? '')

/**
 * Older meeting exports put the speaker on a line between the times and the
 * words. It counts as one only if every passage begins that way, and few names do.
 */
function takeNamesAbove(all: DraftLine[]): void {
  // Above the first may stand what the file is about.
  const drafts = all[0]?.start === null ? all.slice(1) : all
  const allNamed = drafts.every(
    ({ end, speaker, text }) =>
      end !== null && speaker === null && text.length > 1 && mayBeName(text[0]!),
  )
  const names = new Set(drafts.map(({ text }) => text[0]))
  if (allNamed && drafts.length > 1 && names.size <= Math.max(2, drafts.length / 2))
    for (const draft of drafts) draft.speaker = draft.text.shift()!
}
