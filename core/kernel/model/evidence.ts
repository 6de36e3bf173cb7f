import type { ViewTarget } from './navigation'

export interface EvidenceRef {
  type: string
  /** Format version, from 1. */
  v: number
  id: string
}

/** The format in which references are written now. */
export const EVIDENCE_FORMAT = 1

const refTo =
  (type: string) =>
  (id: string): EvidenceRef => ({ type, v: EVIDENCE_FORMAT, id })

export const transcriptNoteRef = refTo('transcript-note')
export const sourceNoteRef = refTo('source-note')
export const quantResultRef = refTo('quant-result')

export interface UnavailableEvidence {
  status: 'unavailable'
  ref: EvidenceRef
  reason: string
}

/** What an evidence chip shows; variants add fields of their own. */
export interface AvailableEvidence {
  status: 'available'
  ref: EvidenceRef
  label: string
  /** The view that shows it, and the place there. */
  open?: ViewTarget
}

export type EvidenceResolution = AvailableEvidence | UnavailableEvidence
