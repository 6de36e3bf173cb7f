import type { StudyName } from './records'

/** What the skills have to work with. Which facts are there depends on what was asked about. */
export interface SkillFacts {
  /** Of one Session. */
  session?: { transcript: boolean; notes: number }
  /** Research questions in the plan. */
  questions?: number
  transcripts?: number
  notes?: number
  /** Sessions with Notes and no summary: their ids, else their names. */
  unsummarised?: string[]
  findings?: number
  /** Findings that no Insight cites. */
  unlinked?: number
  datasets?: number
  /** Quant Results that the Analyses save. */
  outputs?: number
}

/** What the researcher has in front. */
export interface JourneyFront {
  /** A Session's id or folder. */
  session?: string
  /** A Study's id or folder, chosen outright. */
  study?: string
  /** Any id or path, such as that of the front tab. */
  ref?: string
  /** A Dataset's folder. */
  dataset?: string
}

export interface JourneySession {
  id: string
  duplicateOf: string | null
  name: string
  folder: string
  recording: boolean
  transcript: boolean
  /** Its transcription waits or runs. */
  transcribing: boolean
  notes: number
  summary: 'none' | 'stale' | 'current'
}

/** Where a Study stands. */
export interface JourneyState {
  /** Null when the Workspace has none. */
  study: StudyName | null
  /** Found from what is in front, not chosen outright. */
  inFront: boolean
  /** Folder of the Session in front. */
  front: string | null
  /** Folder of the Dataset in front. */
  dataset: string | null
  sessions: JourneySession[]
  facts: SkillFacts
  synthesised: boolean
  report: boolean
  analyses: number
  /** A new file waiting to be sorted; the page adds it. */
  arrival?: { path: string; name: string }
}

/** Without a Study the skills stand alone. */
export const NO_STUDY: JourneyState = {
  study: null,
  inFront: false,
  front: null,
  dataset: null,
  sessions: [],
  facts: {},
  synthesised: false,
  report: false,
  analyses: 0,
}
