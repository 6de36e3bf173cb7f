import type {
  ParsedTranscript,
  TranscriptFormat,
  TranscriptSegment,
} from '../../sessions/model/transcript'
import { withAsidesApart } from './around/asides'
import { withoutBullets } from './around/bullets'
import { withClosingAside } from './around/closing-lines'
import { withHeadingsAside } from './around/headings-between'
import { insetLines, withInsetSaid } from './around/inset-lines'
import { withoutLineNumbers } from './around/line-numbers'
import { withLettersInNames, withoutLetters } from './forms/names-without-letters'
import { withTurnsApart } from './forms/turns-in-line'
import { inUsualForm } from './forms/usual-form'
import { RANGE_LINE, rangeAt, timeAt } from './lines/clock-time'
import { loneName, takingTurns, withNamesBeside, withSpeaker } from './lines/named-line'
import { withPlainSigns } from './lines/plain-signs'
import { headersIn, timedLine } from './lines/timed-line'
import { mayBeName } from './lines/turn'
import { type DraftLine, finish, untimedDrafts, withoutBlankRuns } from './segments/drafts'
import { withNamesOnce } from './segments/names-once'
import { type WrittenLine, withSaidTimes } from './segments/said-times'
import { withOwnNames, withPlainNames } from './speakers/plain-names'
import { cueLines, parseWebVtt, startsWebVtt } from './subtitles/subtitles'

/**
 * Lines of text in any of the ways people write who said what, and when. In a part of a
 * transcript, in whose others `known` speak, one line with a name is enough to tell that people speak.
 */
export function parseTranscriptText(
  text: string,
  format: TranscriptFormat,
  known?: ReadonlySet<string>,
): ParsedTranscript {
  const written = text.replace(/^\ufeff/, '')
  if (startsWebVtt(cueLines(written)[0]!.trim()))
    return { format, timed: true, segments: parseWebVtt(written) }
  const own = withClosingAside(withLettersInNames(withTurnsApart(cueLines(written))))
  const inset = insetLines(own)
  const signs = withPlainSigns(withoutBullets(withoutLineNumbers(withInsetSaid(own, inset))))
  const usual = inUsualForm(signs.lines)
  const speakers = new Set([...usual.speakers, ...(known ?? [])])
  const plain = withPlainNames(withHeadingsAside(usual.lines, speakers, inset), speakers)
  const lines = withNamesBeside(plain.lines, plain.speakers)
  const timed = timedLines(lines, plain.speakers)
  const segments = withOwnNames(timed ?? untimedLines(lines, known !== undefined), {
    asWritten: (text) => withoutLetters(signs.asWritten(plain.asWritten(text))),
  })
  return { format, timed: timed !== null, segments: withAsidesApart(segments, timed !== null) }
}

/** Null when no line has a time. */
function timedLines(lines: string[], known: ReadonlySet<string>): TranscriptSegment[] | null {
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
  return finish(withNamesOnce(drafts))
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

/** A short meeting has only the first of the times that stand every few minutes: nobody says it. */
const BEGINS = /^\P{L}?00:00:00\P{L}?$/u
/** Nobody says these, wherever they stand alone. */
const IN_BRACKETS = /^[[(]\d{1,2}(?::[0-5]\d){2}[\])]$/
/** The same where somebody takes a moment to begin, above the first turn. */
const BEGINS_SOON = /^[[(]?(?:00:)?00?:[0-5]\d[\])]?$/

function untimedLines(written: string[], isPart: boolean): TranscriptSegment[] {
  const first = written.findIndex((line) => withSpeaker(line).speaker)
  const lines = written.map((line, index) =>
    (index < first ? BEGINS_SOON : BEGINS).test(line) || IN_BRACKETS.test(line) ? '' : line,
  )
  const filled = lines.filter(Boolean)
  const spoken = filled.filter((line) => withSpeaker(line).speaker !== null).length
  const bySpeaker = spoken > 1 || (spoken === 1 && (isPart || filled.length === 1))
  const parts: { speaker: string | null; lines: string[] }[] = []
  let isNew = true
  for (const line of lines) {
    const { speaker, text } = bySpeaker ? withSpeaker(line) : { speaker: null, text: line }
    if (!line) isNew ||= !bySpeaker
    else if (isNew || speaker !== null) {
      parts.push({ speaker, lines: [text] })
      isNew = false
    } else parts.at(-1)!.lines.push(text)
  }
  return untimedDrafts(
    parts.map(({ speaker, lines: said }) => ({ speaker, text: withoutBlankRuns(said.join(' ')) })),
  )
}
