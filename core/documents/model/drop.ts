import type { DocumentKind } from './document-kinds'

export type DropKind =
  'recording' | 'transcript' | 'survey' | 'plan' | 'guide' | 'questions' | 'source' | 'skip'

/** One dropped file, sorted into what it most likely is. */
export interface DropItem {
  /** Absolute. */
  path: string
  name: string
  size: number
  kind: DropKind
  /** In the researcher's words. */
  reason: string
  /** The researcher should confirm the kind. */
  ask: boolean
  /** The kind it has if it becomes a Document. */
  document: DocumentKind
  documentReason: string
  stakeholder: boolean
  /** Found in its name. */
  date: string | null
  /** What the researcher may pick instead. */
  options: DropKind[]
}
