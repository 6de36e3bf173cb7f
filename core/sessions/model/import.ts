import type { TranscriptFormat } from './transcript'

/** What a file would become as a Session. */
export interface RecordingProbe {
  path: string
  name: string
  size: number
  kind: 'video' | 'audio' | 'transcript'
  /** Seconds. */
  duration: number | null
  audio: boolean
  /** Only of a text transcript. */
  transcript?: {
    format: TranscriptFormat
    lines: number
    speakers: string[]
    timed: boolean
  }
}

/** A text transcript ignores `mode`, `speakers` and `transcribe`. */
export interface ImportInput {
  study: string
  /** Absolute path of the recording or transcript. */
  source: string
  mode?: 'copy' | 'reference'
  /** The file's name without its extension when blank. */
  name?: string
  speakers?: number | null
  stakeholder?: boolean
  /** True when absent. */
  transcribe?: boolean
  /** Takes a file that lies in the Workspace out of its old place. */
  move?: boolean
}

/** A file dropped straight into a Study's folder of Sessions. */
export interface LooseFile {
  name: string
  path: string
  size: number
  /** Still on its way from the drive. */
  downloading: boolean
  /** The name suggested for a Session made of it. */
  sessionName: string
}
