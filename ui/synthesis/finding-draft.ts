import type { FindingInput, FindingRecord } from '../../core/records/model/synthesis-records'
import { changedFields } from '../kit/changed-fields'

/** What a Finding is called until somebody names it. */
export const NEW_FINDING = 'New finding'

/** A Finding while it is edited. */
export type FindingDraft = Required<FindingInput>

export const draftOf = (finding: FindingRecord): FindingDraft => ({
  headline: finding.headline === NEW_FINDING ? '' : finding.headline,
  narrative: finding.narrative,
  tags: finding.tags,
  questions: finding.questions,
  evidence: finding.evidence.map(({ ref, role }) => ({ ref, role })),
  notApplicable: finding.notApplicable,
  count: finding.count.counted,
})

/** A Session that no longer counts can't be marked, so a new list goes without it. */
export function changesIn(
  draft: FindingDraft,
  opened: FindingDraft,
  counted: readonly string[],
): FindingInput {
  const changes: FindingInput = changedFields(draft, opened)
  if (changes.notApplicable)
    changes.notApplicable = changes.notApplicable.filter((id) => counted.includes(id))
  return changes
}

/** Puts something on a list or takes it off. */
export const toggled = (list: readonly string[], item: string): string[] =>
  list.includes(item) ? list.filter((each) => each !== item) : [...list, item]
