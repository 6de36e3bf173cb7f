import type { Colour } from './code-colours'
import type { ItemType } from './general-tag-rules'
import type { Confidence, Source } from './provenance'

export interface Study {
  /** Empty for a folder somebody made by hand or copied, until the app writes its `study.yaml`. */
  id: string
  /** The name of the Study that keeps the id which this folder carries too. */
  copyOf?: string
  name: string
  /** `studies/<slug>` */
  path: string
  archived: boolean
  /** ISO time */
  created?: string
}

/** A Study in the listings of other records. */
export type StudyName = Pick<Study, 'id' | 'name' | 'path'>

/** How callers name a Study: by its id, or by its folder when it has none. */
export const studyRef = (study: Pick<Study, 'id' | 'path'>): string => study.id || study.path

export interface Code {
  id: string
  name: string
  /** When to use it; may be empty. */
  definition: string
  colour: Colour
  parent: string | null
  /** The Study (its id, else its folder) whose Codebook holds it; null for shared codes. */
  study: string | null
  /** One of the task codes. */
  reserved?: true
  /** Only on general tags: their dimension. */
  dimension?: string
  /** Highlights' Clip. */
  builtIn?: true
}

export type CountedCode = Code & {
  /** The number of tag lists that carry it. */
  usage: number
  /** Another code has the same id. */
  isTwin?: true
}

/** How many of a dimension's values one item may carry. */
export type HowMany = 'one' | 'many'

/** A set of general tags, such as Sentiment. */
export interface Dimension<Value extends Code = Code> {
  id: string
  name: string
  definition: string
  select: HowMany
  appliesTo: ItemType[]
  values: Value[]
  builtIn?: true
}

export interface TranscriptAnchor {
  kind: 'transcript'
  /** Seconds from the recording's start; line positions in a transcript without times. */
  start: number
  /** Equal to `start` for a moment. */
  end: number
}

export interface SourceAnchor {
  kind: 'source'
  /** The Document's `src-` id. */
  source: string
  /** Offsets into `source.md` in UTF-16 code units, the end exclusive. */
  start: number
  end: number
}

export interface ResponseAnchor {
  kind: 'response'
  dataset: string
  respondent: string
  variable: string
  span?: { start: number; end: number }
}

export type Anchor = TranscriptAnchor | SourceAnchor | ResponseAnchor

export interface Note {
  id: string
  anchor: Anchor
  speaker: string | null
  /** The observation, in the note-taker's words. */
  text: string
  /** The exact words said or written. */
  quote: string
  /** What the paragraph says that it stands at, where nothing of a Document is quoted. */
  passage?: string
  /** Code ids, each once. */
  tags: string[]
  /** Research questions; only in older files. */
  questions: string[]
  source?: Source
  author?: string
  skill?: string
  rationale?: string
  confidence?: Confidence
}
