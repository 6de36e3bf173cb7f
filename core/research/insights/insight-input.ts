/*
 * Checks what a caller gives for an Insight and throws an InsightError at the first field that
 * fails. checkInsightInput returns only the fields it was given, so a missing key stays distinct
 * from null, and it leaves evidence to checkReferences, which also looks up what is new. The
 * statement isn't part of that: callers run checkStatement on it themselves.
 */
import { isMapping } from '../../base/yaml'
import { parseEvidence } from '../../kernel/evidence'
import type { EvidenceRef } from '../../kernel/model/evidence'
import type { Workspace } from '../../kernel/model/workspace'
import { InsightError } from '../../records/model/errors'
import { failOn } from '../../records/model/field-problem'
import { onOneLine } from '../../records/model/finding-body'
import { evidenceKey } from '../../records/model/finding-counts'
import { IMPACT_MESSAGE, type Impact } from '../../records/model/insight-impact'
import type { Status } from '../../records/model/insight-status'
import { readDimensions } from '../codebook/codebook-file'
import { isImpact, isStatus } from './insight-file'
import {
  insightTagProblems,
  isCitedByInsights,
  statusMessage,
  wrongTypeMessage,
} from './insight-rules'

/** What passed the check; a missing key wasn't given. */
export interface CheckedInsight {
  tags?: string[]
  /**
   * Null clears the impact, while a missing key leaves it alone.
   */
  impact?: Impact | null
  status?: Status
  evidence?: EvidenceRef[]
}

/** What the Insight carries already, which never blocks a change. */
export interface HeldByInsight {
  tags: readonly string[]
  evidence: readonly EvidenceRef[]
}

/**
 * Anything but a string counts as empty and is refused.
 */
export function checkStatement(statement: unknown): string {
  const text = typeof statement === 'string' ? onOneLine(statement) : ''
  if (!text) throw new InsightError('An Insight needs a statement.')
  return text
}

export async function checkInsightInput(
  workspace: Workspace,
  input: unknown,
  held: HeldByInsight,
): Promise<CheckedInsight> {
  if (!isMapping(input)) throw new InsightError('An Insight change is a map of fields.')
  const { tags, impact, status, evidence } = input
  const checked: CheckedInsight = {}
  if (tags !== undefined) {
    // Past this check the tags are known to be a list of strings, which the cast below relies on.
    // Repeats are dropped in order: [a, b, a] becomes [a, b].
    failOn(insightTagProblems(tags, await readDimensions(workspace), held.tags), InsightError)
    checked.tags = [...new Set(tags as string[])]
  }
  if (impact !== undefined) {
    if (impact !== null && !isImpact(impact)) throw new InsightError(IMPACT_MESSAGE)
    checked.impact = impact
  }
  if (status !== undefined) {
    if (!isStatus(status)) throw new InsightError(statusMessage(status))
    checked.status = status
  }
  if (evidence !== undefined)
    checked.evidence = await checkReferences(workspace, evidence, held.evidence)
  return checked
}

async function checkReferences(
  workspace: Workspace,
  given: unknown,
  held: readonly EvidenceRef[],
): Promise<EvidenceRef[]> {
  if (!Array.isArray(given)) throw new InsightError('Evidence is a list of Evidence References.')
  // Keyed by type and id, so a reference given twice stays once, in its first place and with its
  // first v.
  const refs = new Map<string, EvidenceRef>()
  for (const item of given) {
    const { type, v, id } = parseEvidence(item)
    if (!isCitedByInsights(type)) throw new InsightError(wrongTypeMessage(type))
    const key = evidenceKey({ type, id })
    if (!refs.has(key)) refs.set(key, { type, v, id })
  }
  // What is cited already may have gone since: the Insight keeps it.
  const known = new Set(held.map(evidenceKey))
  // With [a, gone] held and [a, gone, c] given, only c is looked up.
  const added = [...refs.values()].filter((ref) => !known.has(evidenceKey(ref)))
  for (const resolution of await workspace.resolveEvidence(added)) {
    // One unavailable reference refuses the whole change. A full stop at the end of its reason is
    // cut, so that the message doesn't end in two.
    if (resolution.status === 'unavailable')
      throw new InsightError(
        `Can't cite ${resolution.ref.id}: ${resolution.reason.replace(/\.$/, '')}.`,
      )
  }
  // The full list goes back and not just the additions, because it replaces the evidence in the
  // file.
  return [...refs.values()]
}
