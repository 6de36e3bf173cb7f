import type { ResearchQuestion } from '../../documents/model/plan'
import type { EvidenceRef } from '../../kernel/model/evidence'
import type { Role } from './evidence-groups'
import type { Severity } from './finding-severities'
import type { Dimension, Note, Study } from './records'

/** How many of a Study's Sessions stand behind a Finding: derived, never stored. */
export interface FindingCount {
  /** Off when the researcher doesn't want the numbers shown. */
  counted: boolean
  n: number
  /** Counted Sessions where the Finding applies. */
  of: number
  /** Session ids, as in all lists here. */
  supporting: string[]
  exceptions: string[]
  notApplicable: string[]
  /** Named by the evidence, but not counted in this Study. */
  outside: string[]
  /** `3/8 sessions`, or words when the numbers are off. */
  label: string
}

export interface CitedEvidence {
  ref: EvidenceRef
  role: Role
  /** Set on evidence that stands apart from Sessions: one of `SUPPORT_LABEL`. */
  support?: string
}

export interface Provenance {
  source: string | null
  author: string | null
  skill: string | null
  rationale: string | null
  confidence: string | null
}

export interface FindingRecord {
  id: string
  file: string
  headline: string
  /** Markdown; may cite Notes as `[[note-…]]`. */
  narrative: string
  tags: string[]
  /** `rq-` ids. */
  questions: string[]
  evidence: CitedEvidence[]
  notApplicable: string[]
  count: FindingCount
  severity: Severity | null
  /** Day of the newest evidence. */
  latest: string | null
  respondents: number | null
  /** Ids of cited evidence whose Analysis should run again. */
  outOfDate: string[]
  provenance: Provenance
  /** What couldn't be read in its file. */
  problems: string[]
}

/** What a new Finding starts with, or what changes in one; absent means as it is. */
export interface FindingInput {
  headline?: string
  narrative?: string
  tags?: string[]
  questions?: string[]
  notApplicable?: string[]
  count?: boolean
  evidence?: { ref: EvidenceRef; role: Role }[]
}

export interface SynthesisRecord {
  study: Study
  /** Also when there is no such file yet. */
  file: string
  /** Markdown. */
  keyTakeaway: string
  takeawayProvenance: {
    source: string | null
    author: string | null
    skill: string | null
    /** `YYYY-MM-DD`. */
    written: string | null
  }
  /** In the researcher's order. */
  findings: FindingRecord[]
  /** Ids of the Study's counted Sessions. */
  sessions: string[]
  /** Session id → its labels. */
  attributes: Record<string, Record<string, string>>
  questions: ResearchQuestion[]
  /** General tags that Findings may carry. */
  dimensions: Dimension[]
}

export type MatrixState = 'supports' | 'contradicts' | 'mixed' | 'not-applicable' | 'not-mentioned'

export interface MatrixCell {
  state: MatrixState
  supports: EvidenceRef[]
  contradicts: EvidenceRef[]
}

export interface FindingMatrix {
  study: Study
  sessions: string[]
  rows: {
    id: string
    headline: string
    count: FindingCount
    /** One for each counted Session. */
    cells: Record<string, MatrixCell>
  }[]
}

export interface UncitedNote {
  ref: EvidenceRef
  note: Note
  /** The Session's name or the Document's title. */
  origin: string
  /** The Session's id when its Notes count. */
  sessions: string[]
}

export interface UncitedNotes {
  study: Study
  /** Notes on the Study's Sessions and Documents. */
  total: number
  uncited: number
  /** By tag; the untagged Notes come last, under an empty key. */
  groups: { key: string; label: string; notes: UncitedNote[] }[]
}

/** A Study's synthesis to give to others. */
export interface SynthesisFiles {
  /** Its name. */
  study: string
  markdown: string
  /** A whole page. */
  html: string
  /** The same body without the page around it, for the clipboard. */
  fragment: string
}

/** A Study is named by its id or folder. */
export interface SynthesisCommands {
  readSynthesis(study: string): SynthesisRecord
  readFinding(id: string): FindingRecord
  writeKeyTakeaway(study: string, text: string, from: string): SynthesisRecord
  createFinding(study: string, input?: FindingInput): FindingRecord
  updateFinding(id: string, patch: FindingInput, from: FindingInput): FindingRecord
  /** `position` from 0; past the end means last. */
  moveFinding(id: string, position: number): SynthesisRecord
  deleteFinding(id: string): void
  synthesisMatrix(study: string): FindingMatrix
  uncitedEvidence(study: string): UncitedNotes
  exportSynthesis(study: string): SynthesisFiles
}
