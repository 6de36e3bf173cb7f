import type { CitedEvidence } from './synthesis-records'

/** What a cited piece of evidence does for a Finding. */
export const ROLES = ['supports', 'contradicts'] as const
export type Role = (typeof ROLES)[number]

/** Evidence that supports a Finding without being an interview; shown apart, in this order. */
export const SUPPORT_KINDS = ['desk-research', 'support-tickets', 'stakeholders'] as const
export type SupportKind = (typeof SUPPORT_KINDS)[number]
export const SUPPORT_LABEL: Record<SupportKind, string> = {
  'desk-research': 'Supported by desk research',
  'support-tickets': 'Support tickets',
  stakeholders: 'Stakeholders said',
}

type Grouped = Pick<CitedEvidence, 'role' | 'support'>

/** Support labels in the order they stand everywhere. */
const SUPPORT_ORDER = SUPPORT_KINDS.map((kind) => SUPPORT_LABEL[kind])

/** For sorting: what counts for Sessions comes before what stands apart. */
export const supportRank = (label: string | undefined): number =>
  label ? SUPPORT_ORDER.indexOf(label) + 1 : 0

/** A Finding's evidence as views and reports show it. */
export function evidenceGroups<Evidence extends Grouped>(evidence: readonly Evidence[]) {
  const within = (role: Evidence['role']) =>
    evidence.filter((each) => each.role === role && !each.support)
  return {
    supports: within('supports'),
    contradicts: within('contradicts'),
    /** Not from counted Sessions, so shown under labels of their own. */
    apart: SUPPORT_ORDER.map((label) => ({
      label,
      evidence: evidence.filter(({ support }) => support === label),
    })).filter((group) => group.evidence.length > 0),
  }
}
