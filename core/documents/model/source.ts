import type { SourceFormat } from '../../reading/model/formats'
import type { DocumentKind } from './document-kinds'

export const SOURCE_AREA = 'sources'
export const SOURCE_FILE = 'source.yaml'
/** The Markdown that Notes anchor to. */
export const SOURCE_TEXT = 'source.md'

/** A Document as the app shows it. */
export interface SourceRecord {
  /** `src-…`, or empty when the file has no valid one. */
  id: string
  title: string
  kind: DocumentKind
  /** Workspace path of its folder. */
  folder: string
  study: { id: string; name: string; path: string }
  /** The file it was made from. */
  original: { path: string; name: string; missing: boolean } | null
  format: SourceFormat
  /** Whom a stakeholder interview was with. */
  stakeholder: string | null
  /** `YYYY-MM-DD`. */
  date: string | null
  imported?: string
  hasText: boolean
  source?: 'manual' | 'agent' | 'external'
  confidence?: 'high' | 'medium' | 'low'
  author?: string
  skill?: string
  rationale?: string
}

/** What is known of a file before it is added. */
export interface SourceProbe {
  path: string
  name: string
  size: number
  format: SourceFormat
  kind: DocumentKind
  date: string | null
}

export interface SourceRequest {
  /** A Study's id or folder. */
  study: string
  /** Absolute path. */
  source: string
  title?: string
  kind?: string
  date?: string | null
  stakeholder?: string | null
  /** Take the file out of its place in the Workspace instead of copying it. */
  move?: boolean
}

export type SourceTranscriptCheck =
  | { convertible: false; reason: string }
  | { convertible: true; segments: number; speakers: string[]; timed: boolean }
