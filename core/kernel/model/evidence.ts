import type { Target } from './navigation'

export interface EvidenceRef {
  type: string
  /** Format version, from 1. */
  v: number
  id: string
}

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
  target?: Target
}

export type EvidenceResolution = AvailableEvidence | UnavailableEvidence
