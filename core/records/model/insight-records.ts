import type { EvidenceRef } from '../../kernel/model/evidence'
import type { Colour } from './code-colours'
import type { ResearchResolution } from './evidence-records'
import type { BY_STATUS, Sort } from './insight-board'
import type { Impact } from './insight-impact'
import type { Status } from './insight-status'
import type { Dimension } from './records'
import type { FindingRecord, Provenance } from './synthesis-records'

/** What an Insight's evidence adds up to: derived, never stored. */
export interface EvidenceStrength {
  sessions: number
  byStudy: {
    /** The Study's folder. */
    study: string
    name: string
    /** Session ids. */
    sessions: string[]
  }[]
  respondents: number | null
  studies: number
  /** Day of the newest evidence. */
  latest: string | null
  /** The newest evidence is over 18 months old. */
  ageing: boolean
  /** Survey results stand behind it. */
  quant: boolean
  /** Cited, but gone. */
  unavailable: number
}

export interface InsightRecord {
  id: string
  file: string
  statement: string
  /** Markdown. */
  narrative: string
  tags: string[]
  impact: Impact | null
  status: Status
  evidence: EvidenceRef[]
  strength: EvidenceStrength
  provenance: Provenance & { created: string | null; statusBy: string | null }
  /** What couldn't be read in its file. */
  problems: string[]
}

export interface InsightLink {
  ref: EvidenceRef
  resolution: ResearchResolution
  /** Only for a Finding that is still there. */
  finding?: FindingRecord & { study: { name: string; ref: string } }
}

export interface InsightDetail extends InsightRecord {
  /** One for each cited reference. */
  links: InsightLink[]
  /** General tags that Insights may carry. */
  dimensions: Dimension[]
}

/** What a new Insight starts with, or what changes in one; absent means as it is. */
export interface InsightInput {
  statement?: string
  narrative?: string | null
  tags?: string[]
  impact?: Impact | null
  status?: Status
  evidence?: EvidenceRef[]
}

export interface BoardFilters {
  tags: string[]
  /** Folder names, without `studies/`. */
  studies: string[]
  statuses: Status[]
  /** Session attribute → the values wanted. */
  attributes: Record<string, string[]>
}

/** How an Insight board is laid out. */
export interface BoardSpec {
  layout: 'board' | 'table'
  /** A general tag dimension, or the status. */
  groupBy: string | typeof BY_STATUS
  filters: BoardFilters
  sort: Sort
}

export interface BoardView extends BoardSpec {
  /** File name without its ending. */
  id: string
  file: string
  name: string
  /** Settings that were wrong; the default stands in for each. */
  problems: string[]
}

export interface BoardColumn {
  key: string
  label: string
  /** Insight ids. */
  insights: string[]
  colour?: Colour
}

export interface InsightBoard {
  spec: BoardSpec
  /** Those that pass the filters, sorted. */
  insights: InsightRecord[]
  columns: BoardColumn[]
  /** Of all Insights, filtered or not. */
  total: number
  /** What the filters can offer. */
  options: {
    dimensions: Dimension[]
    studies: { folder: string; name: string }[]
    attributes: { name: string; values: string[] }[]
  }
}

/** What every board is made of. */
export interface BoardContents {
  /** All of them. */
  insights: InsightRecord[]
  /** What is known of the people in each counted Session, by its Study's folder and its id. */
  attributes: Record<string, Record<string, string>>
  options: InsightBoard['options']
  /** The default board. */
  spec: BoardSpec
}

/** Settings to lay over the default board. */
export type BoardChange = Partial<Omit<BoardSpec, 'filters'>> & { filters?: Partial<BoardFilters> }

export interface InsightCommands {
  listInsights(): InsightRecord[]
  /** Ids of all Findings that some Insight cites. */
  citedFindings(): string[]
  readInsight(id: string): InsightDetail
  createInsight(input?: InsightInput): InsightRecord
  updateInsight(id: string, patch: InsightInput, from: InsightInput): InsightRecord
  deleteInsight(id: string): void
  linkFinding(insight: string, finding: string): InsightRecord
  promoteFinding(finding: string, input?: InsightInput): InsightRecord
  /** Keeps the first and deletes the second. */
  mergeInsights(keep: string, merged: string): InsightRecord

  /** A saved view's id, or settings; the default board without. */
  insightBoard(view?: string | BoardChange | null): InsightBoard
  /** For a window in which the filters change from press to press. */
  boardContents(): BoardContents
  listBoardViews(): BoardView[]
  /** With an id, that view is changed. */
  saveBoardView(
    name: string,
    spec: BoardSpec,
    ...changed: [] | [id: string, from: BoardSpec & { name: string }]
  ): BoardView
  deleteBoardView(id: string): void
}
