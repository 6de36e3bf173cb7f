import { hundredths } from '../../../base/time'
import {
  type ParsedTranscript,
  type TranscriptFormat,
  TranscriptFormatError,
  type TranscriptSegment,
} from '../../../sessions/model/transcript'
import { DOCUMENT_LIMITS } from '../../limits'
import { tableOf } from '../../tables/table-file'
import { TableFormatError } from '../../tables/xlsx-reader'
import { clockSeconds } from '../lines/clock-time'
import { withoutUnseen } from '../lines/plain-signs'
import {
  type DraftLine,
  segmentsInOrder,
  segmentsWithoutTimes,
  withoutBlankRuns,
} from '../segments/drafts'

/** The header texts of each role, in lower case with single blanks. */
const header = (names: string) => new Set(names.split(', '))

const TEXT_COLUMN = header(
  'text, transcript, transcription, transcript text, utterance, content, message, sentence, words, said, spoken text, caption',
)
const SPEAKER_COLUMN = header(
  'speaker, speaker name, speaker label, author, name, person, who, voice',
)
const START_COLUMN = header(
  'time, start, start time, starttime, begin, begin time, from, offset, timestamp, time stamp, in, startms, timestamp ms',
)
const START_WITH_UNIT = /^(?:start|start time|time) (?:s|sec|seconds|ms)$/
const END_COLUMN = header('end, end time, endtime, stop, to, out, endms')
const END_WITH_UNIT = /^(?:end|end time) (?:s|sec|seconds|ms)$/
const LINK_COLUMN = header('url, link, recording url, recording link, video url')
const KIND_COLUMN = header('kind, type, row type')
/** Such a column alone is as often the time an answer was sent. */
const ANY_TIMESTAMP = header('timestamp, time stamp')

const TIMED_SHARE = 0.9
/** In seconds. */
const SLOWEST_LETTER = 10
/** Ten hours. Spreadsheets keep dates as numbers above it. */
const LATEST_START = 36_000

/** Column numbers; -1 where there is none. */
export interface TranscriptColumns {
  text: number
  speaker: number
  start: number
  end: number
  link: number
  kind: number
  milliseconds: boolean
}

/** What the columns of a transcript table hold, or null for a header of something else. */
export function transcriptColumns(columns: readonly string[]): TranscriptColumns | null {
  const names = columns.map((column) =>
    column
      .toLowerCase()
      .replace(/[^\p{L}\p{N}]+/gu, ' ')
      .trim(),
  )
  const find = (role: Set<string>, withUnit?: RegExp) =>
    names.findIndex((name) => role.has(name) || withUnit?.test(name))
  const text = find(TEXT_COLUMN)
  const speaker = find(SPEAKER_COLUMN)
  const start = find(START_COLUMN, START_WITH_UNIT)
  const end = find(END_COLUMN, END_WITH_UNIT)
  if (text < 0) return null
  if (speaker < 0 && (start < 0 || ANY_TIMESTAMP.has(names[start]!))) return null
  const milliseconds = [names[start], names[end]].some((name) =>
    /\bms\b|^(?:start|end)ms$/.test(name ?? ''),
  )
  return {
    text,
    speaker,
    start,
    end,
    link: find(LINK_COLUMN),
    kind: find(KIND_COLUMN),
    milliseconds,
  }
}

/** Whether anything in the start column is a time; in a survey's export it may be a date. */
export function hasStartTimes([first = [], ...rows]: string[][]): boolean {
  const start = transcriptColumns(first)?.start ?? -1
  return rows.some((row) => {
    const seconds = cellSeconds(row[start]?.trim() ?? '', false)
    return seconds !== null && seconds < LATEST_START
  })
}

export function parseTableFile(
  file: string,
  bytes: Uint8Array,
  format: TranscriptFormat,
): ParsedTranscript {
  try {
    return parseTranscriptTable(tableOf(file, bytes, DOCUMENT_LIMITS), format)
  } catch (problem) {
    if (problem instanceof TableFormatError) throw new TranscriptFormatError(problem.message)
    throw problem
  }
}

/** Rows with their header first. */
export function parseTranscriptTable(
  [header = [], ...rows]: string[][],
  format: TranscriptFormat,
): ParsedTranscript {
  const columns = transcriptColumns(header)
  if (!columns)
    throw new TranscriptFormatError(
      'Row 1: a transcript table needs a text column (“text”, “transcript”) and a speaker or time column (“speaker”, “author”, “start”, “time”).',
    )
  return transcriptOfLines(tableLines(columns, rows), format)
}

/** What stands in a row's columns. */
export interface TableLine extends DraftLine {
  kind?: string
  link?: string
  /** Its times are whole numbers, or there are none. */
  isWhole?: boolean
  /** It stands between the table's own lines, and needs no time or kind. */
  isBetween?: boolean
}

/** `Ana:` */
export const nameIn = (cell: string): string => withoutUnseen(cell).replace(/\s*[:：]$/, '')

/** The rows that have a text. */
export function tableLines(columns: TranscriptColumns, rows: readonly string[][]): TableLine[] {
  const { milliseconds } = columns
  return rows.flatMap((row) => {
    const cell = (column: number) => row[column]?.trim() ?? ''
    const [text, start, end] = [cell(columns.text), cell(columns.start), cell(columns.end)]
    if (!text) return []
    return {
      start: cellSeconds(start, milliseconds),
      end: cellSeconds(end, milliseconds),
      speaker: nameIn(cell(columns.speaker)) || null,
      text: [text],
      ...(columns.kind < 0 ? {} : { kind: cell(columns.kind) }),
      link: linkOf(cell(columns.link)),
      isWhole: !milliseconds && /^\d*$/.test(start) && /^\d*$/.test(end),
    }
  })
}

export function transcriptOfLines(
  filled: readonly TableLine[],
  format: TranscriptFormat,
): ParsedTranscript {
  const isSpoken = ({ kind = '' }: TableLine) => /^transcri/i.test(kind)
  const lines = filled.some(isSpoken)
    ? filled.filter((line) => line.isBetween || line.kind === undefined || isSpoken(line))
    : filled
  const own = lines.filter(({ isBetween }) => !isBetween)
  const timed = own.filter(({ start }) => start !== null).length >= TIMED_SHARE * own.length
  const segments = timed
    ? inSeconds(
        segmentsInOrder(lines),
        own.every(({ isWhole }) => isWhole),
      )
    : segmentsWithoutTimes(
        lines.map(({ speaker, text }) => ({ speaker, text: withoutBlankRuns(text.join(' ')) })),
      )
  const link = lines.map((line) => line.link).find(Boolean)
  return { format, timed, segments, ...(link ? { link } : {}) }
}

/** Some programs write milliseconds without saying so: nobody speaks as slowly as that would mean. */
function inSeconds(segments: TranscriptSegment[], mayBeMilliseconds: boolean): TranscriptSegment[] {
  const spoken = segments.reduce((sum, { start, end }) => sum + end - start, 0)
  const letters = segments.reduce((sum, { text }) => sum + text.length, 0)
  if (!mayBeMilliseconds || spoken <= letters * SLOWEST_LETTER) return segments
  return segments.map((segment) => ({
    ...segment,
    start: hundredths(segment.start / 1000),
    end: hundredths(segment.end / 1000),
  }))
}

/** Null when the cell holds no time. */
function cellSeconds(text: string, milliseconds: boolean): number | null {
  if (!/^\d+(?:[.,]\d+)?$/.test(text)) return clockSeconds(text)
  return hundredths(Number(text.replace(',', '.')) / (milliseconds ? 1000 : 1))
}

const linkOf = (text: string): string | undefined =>
  /^https:\/\/\S+$/i.test(text) ? text.replace(/#.*$/, '') : undefined
