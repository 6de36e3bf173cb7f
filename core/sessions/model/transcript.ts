import { ReadableError } from '../../base/errors'
import { extensionOf } from '../../base/text'

export interface TranscriptSegment {
  /** Seconds from the start of the recording; in an untimed transcript the line's position. */
  start: number
  end: number
  /** Null while nobody is assigned; never an empty text. */
  speaker: string | null
  text: string
}

/** A `transcript.yaml` as read. */
export interface Transcript {
  /** A transcription engine's id, or `import:` and the format of an imported file. */
  provider?: string
  language?: string
  created?: string
  edited?: string
  /** Imported without times: `start` and `end` are line positions. */
  timing?: 'order'
  /** Why the transcription came back without speakers. */
  speakerError?: string
  segments: TranscriptSegment[]
}

export const TRANSCRIPT_FILE = 'transcript.yaml'

export type TranscriptFormat = 'vtt' | 'srt' | 'txt' | 'md' | 'docx' | 'csv' | 'xlsx'

/** What a transcript file made elsewhere holds. */
export interface ParsedTranscript {
  format: TranscriptFormat
  timed: boolean
  /** At least one. */
  segments: TranscriptSegment[]
  /** A table's https link to the recording. */
  link?: string
}

/** A transcript file that can't be read; the message says where and why. */
export class TranscriptFormatError extends ReadableError {}

const FORMAT_EXTENSIONS: Record<TranscriptFormat, readonly string[]> = {
  vtt: ['vtt'],
  srt: ['srt'],
  txt: ['txt', 'text'],
  md: ['md', 'markdown'],
  docx: ['docx'],
  csv: ['csv', 'tsv'],
  xlsx: ['xlsx'],
}

export const TRANSCRIPT_EXTENSIONS: readonly string[] = Object.values(FORMAT_EXTENSIONS).flat()

export function transcriptFormatOf(file: string): TranscriptFormat | null {
  const extension = extensionOf(file).slice(1)
  const found = Object.entries(FORMAT_EXTENSIONS).find(([, list]) => list.includes(extension))
  return (found?.[0] as TranscriptFormat) ?? null
}

/** A segment by its place in the list and the start it had when last shown. */
export interface SegmentPlace {
  index: number
  was: number
}

export type TranscriptEdit =
  | { kind: 'renameSpeaker'; from: string | null; to: string | null }
  | { kind: 'mergeSpeakers'; from: string | null; into: string | null }
  | (SegmentPlace & {
      kind: 'segment'
      start?: number
      end?: number
      speaker?: string | null
    } & ({ text?: undefined } | { text: string /** As the editor began with it. */; from: string }))
  /** `offset` in the text, in UTF-16 code units. */
  | (SegmentPlace & { kind: 'split'; offset: number; time: number })
  | (SegmentPlace & { kind: 'merge' })
  | (SegmentPlace & { kind: 'delete' })
  /** Without a speaker the rest of the run goes to a new one. */
  | (SegmentPlace & { kind: 'splitSpeaker'; speaker?: string | null })

/** To a tenth of a second: `0:07.5`, `1:02:05.0`. */
export function formatTime(seconds: number): string {
  const tenths = Math.round(Math.max(0, seconds) * 10)
  const hours = Math.floor(tenths / 36_000)
  const minutes = Math.floor((tenths % 36_000) / 600)
  const rest = ((tenths % 600) / 10).toFixed(1).padStart(4, '0')
  return hours > 0 ? `${hours}:${String(minutes).padStart(2, '0')}:${rest}` : `${minutes}:${rest}`
}

/** What somebody is called until they are named. */
export const speakerLabel = (number: number): string => `Speaker ${number}`

/** The label after the highest `Speaker N`. */
export function nextSpeaker(segments: readonly { speaker: string | null }[]): string {
  let highest = 0
  for (const { speaker } of segments) {
    const number = /^Speaker (\d+)$/.exec(speaker ?? '')?.[1]
    if (number) highest = Math.max(highest, Number(number))
  }
  return speakerLabel(highest + 1)
}

/** The place between two words nearest to `offset`; 0 in a text of one word. */
export function wordBreak(text: string, offset: number): number {
  const isBlank = (at: number) => /\s/.test(text[at] ?? '')
  const isEdge = (at: number) => at < 0 || at >= text.length || isBlank(at)
  if (isEdge(offset - 1) || isEdge(offset)) return offset
  for (let distance = 1; distance < text.length; distance++) {
    if (isBlank(offset - distance)) return offset - distance
    if (isBlank(offset + distance)) return offset + distance
  }
  return 0
}
