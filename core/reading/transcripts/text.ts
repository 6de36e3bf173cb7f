import type {
  ParsedTranscript,
  TranscriptFormat,
  TranscriptSegment,
} from '../../sessions/model/transcript'
import { RANGE_LINE, TIME, timeAt, timeRange } from './clock-time'
import { type DraftLine, finish, untimedDrafts, withoutBlankRuns } from './drafts'
import { NAME, withSpeaker } from './speaker-name'
import { cueLines, parseWebVtt, startsWebVtt } from './subtitles'

const OPEN = '[[(]'
const CLOSE = String.raw`[\])]`
const REST = String.raw`\s*:?\s*(.*)$`
const form = (shape: string) => new RegExp(`^${shape}`, 'su')

const BRACKETED = form(`\\[(${NAME})\\]\\s*${OPEN}?(${TIME})${CLOSE}?${REST}`)
const NAMED_AT = form(`(${NAME})\\s*${OPEN}(${TIME})${CLOSE}${REST}`)
const HEADER = form(`(${NAME})\\s+${OPEN}?(${TIME})${CLOSE}?()$`)
const COLON_HEADER = form(`(${NAME}):\\s+${OPEN}?(${TIME})${CLOSE}?()$`)
const LEADING = form(`${OPEN}?(${TIME})${CLOSE}?\\s*(?:[-–—|:]\\s*)?(.*)$`)

/** Lines of text in any of the ways people write who said what, and when. */
export function parseTranscriptText(text: string, format: TranscriptFormat): ParsedTranscript {
  const written = text.replace(/^\ufeff/, '')
  const lines = cueLines(written).map((line) => line.trim())
  if (startsWebVtt(lines[0]!)) return { format, timed: true, segments: parseWebVtt(written) }
  const timed = timedLines(lines)
  return timed
    ? { format, timed: true, segments: timed }
    : { format, timed: false, segments: untimedLines(lines) }
}

/** Null when no line has a time. */
function timedLines(lines: string[]): TranscriptSegment[] | null {
  const preamble: string[] = []
  const drafts: DraftLine[] = []
  const named = hasColonHeaders(lines)
    ? [BRACKETED, NAMED_AT, HEADER, COLON_HEADER]
    : [BRACKETED, NAMED_AT, HEADER]
  for (const [index, line] of lines.entries()) {
    const number = index + 1
    const opened = line && openDraft(line, number, named)
    if (opened) drafts.push(opened)
    else if (/^\d+$/.test(line) && RANGE_LINE.test(lines[number] ?? '')) continue
    else if (line) addPlain(line, drafts.at(-1), preamble)
  }
  if (drafts.length === 0) return null
  takeNamesAbove(drafts)
  const { start } = drafts[0]!
  if (preamble.length > 0) drafts.unshift({ start, end: start, speaker: null, text: preamble })
  return finish(drafts)
}

function openDraft(line: string, number: number, named: RegExp[]): DraftLine | null {
  if (RANGE_LINE.test(line)) return { ...timeRange(line, number), speaker: null, text: [] }
  for (const shape of named) {
    const [, speaker, time, rest] = shape.exec(line) ?? []
    if (speaker && time)
      return { start: timeAt(time, number), end: null, speaker, text: rest ? [rest] : [] }
  }
  const [, time, rest = ''] = LEADING.exec(line) ?? []
  if (!time) return null
  const { speaker, text } = withSpeaker(rest)
  return { start: timeAt(time, number), end: null, speaker, text: text ? [text] : [] }
}

/** The name on a line that holds only who speaks from when on: `Ana 0:03`, `Ana: 0:03`. */
export function speakerAbove(line: string): string | null {
  for (const shape of [BRACKETED, NAMED_AT, HEADER, COLON_HEADER]) {
    const [, speaker, , rest] = shape.exec(line) ?? []
    if (speaker && !rest) return speaker
  }
  return null
}

function addPlain(line: string, draft: DraftLine | undefined, preamble: string[]): void {
  if (!draft) preamble.push(line)
  else if (draft.speaker === null && draft.text.length === 0) {
    const { speaker, text } = withSpeaker(line)
    draft.speaker = speaker
    draft.text.push(text)
  } else draft.text.push(line)
}

/**
 * `Moderator: 00:00:43` above the words names a speaker where most speakers
 * stand so. Alone it is a fact about the recording, as in `Duration: 00:45:00`.
 */
function hasColonHeaders(lines: string[]): boolean {
  let headers = 0
  let others = 0
  for (const line of lines)
    if (COLON_HEADER.test(line)) headers++
    else if (withSpeaker(line).speaker) others++
  return headers > 1 && headers > others
}

/**
 * Older meeting exports put the speaker on a line between the times and the
 * words. It counts as one only if every passage begins that way.
 */
function takeNamesAbove(drafts: DraftLine[]): void {
  const isName = new RegExp(`^${NAME}$`, 'u')
  const allNamed = drafts.every(
    ({ end, speaker, text }) =>
      end !== null && speaker === null && text.length > 1 && isName.test(text[0]!),
  )
  if (allNamed) for (const draft of drafts) draft.speaker = draft.text.shift()!
}

function untimedLines(lines: string[]): TranscriptSegment[] {
  const filled = lines.filter(Boolean)
  const spoken = filled.filter((line) => withSpeaker(line).speaker !== null).length
  const bySpeaker = spoken > 1 || (spoken === 1 && filled.length === 1)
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
