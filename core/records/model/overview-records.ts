import type { DocumentKind } from '../../documents/model/document-kinds'
import type { Actor } from '../../kernel/model/history'
import type { Target } from '../../kernel/model/navigation'
import type { SourceFormat } from '../../reading/model/formats'
import type { RecordingTally } from '../../sessions/model/free-up'
import type { LooseFile } from '../../sessions/model/import'
import type { SessionRecord } from '../../sessions/model/session'
import type { JourneyFront, JourneyState, SkillFacts } from './journey'
import type { Study, StudyName } from './records'

export interface HomeStudy extends StudyName {
  sessions: number
  sources: number
  findings: number
  reports: number
  /** One line on where it stands. */
  status: string
}

export interface RecentChange {
  /** History entry. */
  id: string
  label: string
  actor: Actor
  /** ISO time. */
  at: string
  undone: boolean
  /** The place that best shows it. */
  open: Target | null
  /** That place's name; empty without one. */
  what: string
}

export interface HomeContent {
  /** Without archived ones. */
  studies: HomeStudy[]
  /** Newest first. */
  recent: RecentChange[]
}

export type SessionRow = Pick<
  SessionRecord,
  'id' | 'duplicateOf' | 'name' | 'folder' | 'attributes' | 'stakeholder' | 'date'
> & {
  /** Imported from a text transcript, without a recording. */
  textOnly: boolean
  notes: number
  summary: boolean
  /** Null outside a team drive. */
  place: 'here' | 'cloud' | 'downloading' | null
}

export interface SessionList {
  study: StudyName
  sessions: SessionRow[]
  /** Files that lie in the Sessions folder without belonging to one. */
  loose: LooseFile[]
  recordings: RecordingTally | null
}

export interface SourceRow {
  id: string
  title: string
  kind: DocumentKind
  stakeholder: string | null
  folder: string
  format: SourceFormat
  date: string | null
  notes: number
}

export interface SourceList {
  study: StudyName
  sources: SourceRow[]
}

export interface ReportRow {
  folder: string
  path: string
  title: string
  form: 'deck' | 'document'
  date: string | null
  by: 'agent' | 'researcher'
}

export interface ReportList {
  study: StudyName
  reports: ReportRow[]
}

export type StageStatus = 'done' | 'current' | 'todo'

export interface TrackStage {
  id: string
  label: string
  status: StageStatus
}

export interface Track {
  id: 'qual' | 'quant' | 'study'
  label: string
  side?: 'qual' | 'quant'
  stages: TrackStage[]
}

export interface OverviewContent extends Study {
  tracks: Track[]
  /** It has Findings and a Key takeaway. */
  synthesised: boolean
  report: boolean
  counts: { sessions: number; datasets: number; analyses: number }
}

/** What a Study's plan page shows. */
export interface PlanContent {
  study: StudyName
  file: string | null
  guide: string | null
  survey: string | null
  /** Its other plan documents. */
  others: string[]
}

/** A Study is named by its id or folder. */
export interface OverviewCommands {
  workspaceHome(): HomeContent
  sessionList(study: string): SessionList
  sourceList(study: string): SourceList
  reportList(study: string): ReportList
  planView(study: string): PlanContent
  studyOverview(study: string): OverviewContent
  /** Of one Session, one Study or the whole Workspace. */
  skillFacts(subject?: { session?: string; study?: string }): SkillFacts
  journey(front?: JourneyFront): JourneyState
}
