import type { ResearchQuestion } from '../../documents/model/plan'
import type { EvidenceRef } from '../../kernel/model/evidence'
import type { Source } from './provenance'
import type { Dimension } from './records'

export interface SummaryRecord {
  /** Also when there is no such file yet. */
  file: string
  exists: boolean
  /** Markdown as it stands. */
  body: string
  provenance: {
    source: Exclude<Source, 'external'> | null
    author: string | null
    skill: string | null
    /** `YYYY-MM-DD` */
    written: string | null
  }
  /** What the Notes were when it was written; null when nobody noted it. */
  notesHash: string | null
  currentHash: string
  /** The Notes have changed since. */
  stale: boolean
  notes: number
  /** Each cited Note once, in the order of the text. */
  citations: EvidenceRef[]
  /** General tags that summary bullets may carry. */
  dimensions: Dimension[]
  questions: ResearchQuestion[]
}

/** A Session is named by its id or folder. */
export interface SummaryCommands {
  readSummary(session: string): SummaryRecord
  writeSummary(session: string, body: string, from: string): SummaryRecord
  /** The Notes as they are now are taken as summarised. */
  markSummaryCurrent(session: string): SummaryRecord
}
