import type { CitedEvidence } from './synthesis-records'
import { SUPPORT_KINDS, SUPPORT_LABEL } from './vocabularies'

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
