import type { OutputKind } from '../../quant/model/analysis-records'
import type { Formats } from '../../quant/model/cell-text'
import type { QuantValue } from '../../quant/model/figure-text'
import type { OutputTable } from '../../quant/model/output-content'
import type { Severity } from '../../records/model/finding-severities'
import type { BrandPreset } from './brand-preset'
import type { ReportMeta } from './report-meta'

/**
 * A report with all it cites looked up: page, PDF, slides and Word document are
 * made from this alone, so that they say the same.
 *
 * `core/reports/render/` makes it, `slides/` reshapes a deck's sections. After
 * that, outputs may add to `problems` and take clips off quotes; nothing else
 * changes.
 */
export interface ReportModel extends ReportMeta {
  /** The Study's name. */
  study: string
  /** How many Sessions the report counts on: those that count and have Notes. */
  sessions: number
  /** In a deck each is a slide, the first one slide 2. */
  sections: ReportPart[][]
  /** Quotes that didn't fit their slide, by their section's index. */
  leftOut: Map<number, QuotePart[]>
  /** It shows something other than what was written. */
  problems: string[]
  /** It shows what was written, and the researcher should act. */
  warnings: string[]
  /** `RQ 3: …` for each question of the plan that it never cites. */
  questionsLeftOut: string[]
  look: BrandPreset
  /** As a data URL. */
  logo: string | null
}

/** The Sessions that a report counts on. */
export interface EvidenceBase {
  /** Ids of those that count and have Notes. */
  ids: ReadonlySet<string>
  /** A Session, by id or folder → the language its transcript is in, as a code in lower case. */
  languages: ReadonlyMap<string, string>
}

export type ReportPart =
  | TextPart
  | ActionPart
  | ImagePart
  | QuestionsPart
  | QuestionPart
  | QuotePart
  | FindingPart
  | OutputPart
  | ClipPart
  | SamplePart

/** Inline citations and links to sections already read as their readers see them. */
export interface TextPart {
  kind: 'text'
  markdown: string
}

/** What to do about it. */
export interface ActionPart {
  kind: 'action'
  markdown: string
}

export type ImageType = 'png' | 'jpg' | 'gif' | 'svg' | 'webp'

export interface ImagePart {
  kind: 'image'
  caption: string
  /** In the Workspace. */
  path: string
  type: ImageType
  data: Uint8Array
  /** In pixels. */
  width: number
  height: number
}

export interface QuestionItem {
  /** Its number in the plan. */
  n: number
  text: string
  /** Markdown that says why it was asked. */
  reason?: string
}

export interface QuestionsPart {
  kind: 'questions'
  items: QuestionItem[]
}

/** Opens a chapter. */
export interface QuestionPart {
  kind: 'question'
  n: number
  text: string
  /** How many Findings answer it. */
  findings: number
}

export interface QuotePart {
  kind: 'quote'
  /** What was said; empty when the Note marks a moment without words. */
  quote: string
  /** What the researcher noted. */
  text: string
  /** Empty when nobody knows. */
  who: string
  /** `12:21` in the recording. */
  at: string | null
  /** `note-…`. */
  note: string
  /** Only of a Note that plays. */
  clip?: ReportClip
  /** Of `quote`, into the report's language. */
  translation?: string
}

/** A stretch of a recording, in seconds. */
export interface ReportClip {
  /** `note-…`. */
  note: string
  /** Absolute path of the recording. */
  media: string
  kind: 'video' | 'audio'
  start: number
  end: number
  /** The middle, which its picture shows. */
  at: number
  /** Its number in the report, from 1. */
  n: number
}

export interface FindingPart {
  kind: 'finding'
  headline: string
  /** `5/8 sessions`; empty when nobody supports it. */
  count: string
  /** How many Sessions support it; null when that isn't counted. */
  n: number | null
  of: number
  /** The Sessions that support it. */
  who: string[]
  /** The Sessions that contradict it. */
  exceptions: string[]
  /** Evidence that is no interview: `Stakeholders said`. */
  support: string[]
  severity: Severity | null
  /** The heading above says the headline already. */
  repeats?: boolean
}

/** A Quant Result. */
export interface OutputPart {
  kind: 'output'
  /** `qr-…`. */
  id: string
  output: OutputKind
  title: string
  /** The section's heading is its title already. */
  repeats?: boolean
  caption: string | null
  n: number | null
  base: string | null
  note: string | null
  /** A chart's. */
  svg?: string
  png?: Uint8Array
  /** A chart's, as text, for whoever doesn't see it. */
  numbers?: string
  /** In inches, as it was drawn. */
  size?: { width: number; height: number }
  value?: QuantValue
  table?: ReportTable
}

/** Its cells are as R wrote them; `outputCells` gives what readers see. */
export interface ReportTable extends OutputTable {
  formats: Formats
  /** In a deck: the point size, and each column's share of the width. */
  fit?: { pt: number; widths: readonly number[] }
  /** The slide on which its rows go on. */
  appendixSlide?: number
  /** How many rows aren't there either: no report shows all of a very long table. */
  unread?: number
  /** It goes on from an earlier slide, from this row on, of so many in the table `title`. */
  goesOn?: { first: number; all: number; title: string }
}

/** A slide of its own for a clip. */
export interface ClipPart {
  kind: 'clip'
  /** What it shows; may be empty. */
  kicker: string
  quote: QuotePart
}

/** Who took part, as cards side by side. */
export interface SamplePart {
  kind: 'sample'
  cards: { label: string; facts: string[]; markdown: string }[]
}
