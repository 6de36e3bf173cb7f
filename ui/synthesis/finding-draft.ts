import { NEW_FINDING } from '../../core/records/model/finding-body'
import type { FindingInput, FindingRecord } from '../../core/records/model/synthesis-records'

/** A Finding while it is edited. */
export type FindingDraft = Required<FindingInput>

export const findingDraftOf = (finding: FindingRecord): FindingDraft => ({
  headline: finding.headline,
  narrative: finding.narrative,
  tags: finding.tags,
  questions: finding.questions,
  evidence: finding.evidence.map(({ ref, role }) => ({ ref, role })),
  notApplicable: finding.notApplicable,
  count: finding.count.counted,
})

/** Whether somebody said what the Finding is. */
export const isNamed = ({ headline }: Pick<FindingDraft, 'headline'>): boolean =>
  headline.trim() !== '' && headline !== NEW_FINDING

/** A Session that no longer counts can't be marked, so a new list goes without it. */
export function countedOnly(changes: FindingInput, counted: readonly string[]): FindingInput {
  const { notApplicable } = changes
  if (!notApplicable) return changes
  return { ...changes, notApplicable: notApplicable.filter((id) => counted.includes(id)) }
}
