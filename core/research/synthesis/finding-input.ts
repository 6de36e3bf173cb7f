/*
 * Checks the values that someone wants to give a Finding and returns them ready to store. A field
 * is looked at only when the input has it, so the Codebook, the plan and the Sessions are read
 * just for a change that touches them. The rules return problems, failOn turns those into a
 * FindingError, and the first field to fail ends the check before anything is returned.
 */
import { isMapping } from '../../base/yaml'
import { readResearchQuestions } from '../../documents/plan/research-questions'
import { parseEvidence } from '../../kernel/evidence'
import type { EvidenceRef } from '../../kernel/model/evidence'
import type { Workspace } from '../../kernel/model/workspace'
import { FindingError } from '../../records/model/errors'
import type { Role } from '../../records/model/evidence-groups'
import { failOn } from '../../records/model/field-problem'
import { onOneLine } from '../../records/model/finding-body'
import { evidenceKey } from '../../records/model/finding-counts'
import type { Study } from '../../records/model/records'
import { codesFor, readDimensions } from '../codebook/codebook-file'
import { countedSessions } from './counted-sessions'
import {
  findingTagProblems,
  isRole,
  notApplicableProblems,
  questionProblems,
  roleMessage,
} from './finding-rules'

/** What passed the check; a missing key wasn't given. */
export interface CheckedFinding {
  tags?: string[]
  questions?: string[]
  notApplicable?: string[]
  count?: 'on' | 'off'
  evidence?: (EvidenceRef & { role: Role })[]
}

/** What the Finding carries already: it may keep what the Codebook or plan has since lost. */
interface Held {
  tags: readonly string[]
  questions: readonly string[]
}

export function checkHeadline(headline: unknown): string {
  // What isn't a string is treated as blank and refused alike; " Setup\n takes   long " comes back
  // as "Setup takes long".
  const text = typeof headline === 'string' ? onOneLine(headline) : ''
  if (!text) throw new FindingError('A Finding needs a headline.')
  return text
}

export async function checkFindingInput(
  workspace: Workspace,
  study: Study,
  input: unknown,
  held: Held,
): Promise<CheckedFinding> {
  if (!isMapping(input)) throw new FindingError('A Finding change is a map of fields.')
  const checked: CheckedFinding = {}
  const { tags, questions, notApplicable } = input
  // Only undefined means not given: a null goes on to the check, which refuses it because it isn't
  // a list.
  if (tags !== undefined) {
    const [codes, dimensions] = await Promise.all([
      codesFor(workspace, study.path),
      readDimensions(workspace),
    ])
    failOn(findingTagProblems(tags, { dimensions, codes, had: held.tags }), FindingError)
    // Duplicates go only after the check, so an index in a problem still points into the list as
    // it was given.
    checked.tags = once(tags)
  }
  if (questions !== undefined) {
    const plan = await readResearchQuestions(workspace, study.path)
    const known = [...held.questions, ...plan.map(({ id }) => id)]
    failOn(questionProblems(questions, known), FindingError)
    checked.questions = once(questions)
  }
  if (notApplicable !== undefined) {
    // Nothing held is let through here, unlike tags and questions: a Session that no longer counts
    // has to leave the list.
    const counted = (await countedSessions(workspace, study.path)).map(({ id }) => id)
    failOn(notApplicableProblems(notApplicable, counted, study.name), FindingError)
    checked.notApplicable = once(notApplicable)
  }
  if (input.count !== undefined) {
    // The stored word "on" is refused too, since a string such as "off" would count as true below.
    if (typeof input.count !== 'boolean')
      throw new FindingError('count is on (true) or off (false).')
    checked.count = input.count ? 'on' : 'off'
  }
  if (input.evidence !== undefined) checked.evidence = checkCitations(input.evidence)
  return checked
}

/** A list that passed its check. */
const once = (ids: unknown): string[] => [...new Set(ids as string[])]

/** The first citation of a piece of evidence wins, its role too. */
function checkCitations(given: unknown): (EvidenceRef & { role: Role })[] {
  if (!Array.isArray(given)) throw new FindingError('Evidence is a list of { ref, role }.')
  const cited = new Map<string, EvidenceRef & { role: Role }>()
  for (const item of given) {
    const { type, v, id } = parseEvidence(isMapping(item) ? item.ref : item)
    const { role } = item
    if (!isRole(role)) throw new FindingError(roleMessage(role))
    // v is no part of the key, so one Note cited under two values of v is still one citation.
    const key = evidenceKey({ type, id })
    // Without this test, set would keep the first place but take the later role: supports, then
    // contradicts, would end as contradicts.
    if (!cited.has(key)) cited.set(key, { type, v, id, role })
  }
  return [...cited.values()]
}
