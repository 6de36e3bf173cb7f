import type { JobContext } from '../../kernel/model/jobs'
import type { TranscriptSegment } from '../model/transcript'

/** The service under which the app hands its transcription to every Workspace it opens. */
export const TRANSCRIPTION_SERVICE = 'research.transcription'

export interface TranscriptionMedia {
  /** Absolute path of the recording. */
  path: string
  /** Seconds. */
  duration: number | null
  /** How many people speak. */
  speakers: number | null
  /** The recording's sound as a 16 kHz mono WAV file; decoded at the first call. */
  wav(): Promise<string>
}

export interface TranscriptionContext {
  signal: AbortSignal
  /** The share of the provider's own work; null when there is no measure. */
  progress: JobContext['progress']
  log(line: string): void
}

/** A line as an engine gives it; it is checked before it is written. */
export interface RawSegment {
  start: number
  end: number
  speaker?: string | null
  text: string
}

/** The speaker of each line, in the order of the lines. */
export type Labeller = (segments: TranscriptSegment[]) => { speaker: string | null }[]

export interface TranscriptionProvider {
  /** Written into the transcripts it makes. */
  id: string
  label: string
  /** `local`: the recording never leaves the machine. */
  locality: 'local' | 'remote'
  setup?(): Promise<{ downloadBytes: number | null }>
  transcribe(
    media: TranscriptionMedia,
    context: TranscriptionContext,
  ): Promise<{ segments: RawSegment[]; language?: string; speakerError?: string }>
  addSpeakers?(media: TranscriptionMedia, context: TranscriptionContext): Promise<Labeller>
}
