import type { AvailableEvidence, UnavailableEvidence } from '../../kernel/model/evidence'
import type { ViewTarget } from '../../kernel/model/navigation'

/** What a cited Note, Finding or Quant Result says, as chips, counts and reports use it. */
export interface ResearchEvidence extends AvailableEvidence {
  /** Seconds; absent when the transcript has no times. */
  time?: { start: number; end: number }
  /** The exact words; empty when there are none. */
  quote: string
  text: string
  /** A short extra line. */
  detail?: string
  /** The name of what it comes from. */
  origin: string
  playable: boolean
  /** Seconds of the recording. */
  duration?: number
  /** Ids of the Sessions it counts for. */
  sessions: string[]
  /** The survey base it stands for. */
  respondents?: number
  /** It is, or rests on, survey results. */
  quant?: true
  /** Its Analysis should be run again. */
  stale?: true
  /** Set on evidence that stands apart from Sessions: one of `SUPPORT_LABEL`. */
  support?: string
  /** `YYYY-MM-DD`, when it was gathered or produced. */
  date: string | null
  /** The Study's folder. */
  scope: string
  open: ViewTarget
}

export type ResearchResolution = ResearchEvidence | UnavailableEvidence
