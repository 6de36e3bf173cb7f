import { isMapping } from '../../base/yaml'
import { readResearchQuestions } from '../../documents/plan/research-questions'
import { parseEvidence } from '../../kernel/evidence'
import type { EvidenceRef } from '../../kernel/model/evidence'
import type { Workspace } from '../../kernel/model/workspace'
import { FindingError } from '../../records/model/errors'
import { onOneLine } from '../../records/model/finding-body'
import { evidenceKey } from '../../records/model/finding-counts'
import type { Study } from '../../records/model/records'
import { ROLES, type Role } from '../../records/model/vocabularies'
import { codesFor, readDimensions } from '../codebook/codebook-file'
import { countedSessions } from './counted-sessions'
import { checkGeneralTags } from './general-tags'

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
  if (input.tags !== undefined) {
    const codes = await codesFor(workspace, study.path)
    checked.tags = checkGeneralTags(input.tags, {
      item: 'findings',
      dimensions: await readDimensions(workspace),
      had: held.tags,
      Failure: FindingError,
      refusal: (tag) =>
        codes.some(({ id }) => id === tag)
          ? `${tag} is a topic code; a Finding carries general tags (e.g. Insight type).`
          : `No general tag ${JSON.stringify(tag)} in the Codebook.`,
    })
  }
  if (input.questions !== undefined) {
    const plan = await readResearchQuestions(workspace, study.path)
    checked.questions = checkIds(
      input.questions,
      [...held.questions, ...plan.map(({ id }) => id)],
      {
        notList: 'Research questions must be a list of rq- ids.',
        unknown: (id) => `No research question ${id} in the Study's plan.`,
      },
    )
  }
  if (input.notApplicable !== undefined) {
    const sessions = await countedSessions(workspace, study.path)
    checked.notApplicable = checkIds(
      input.notApplicable,
      sessions.map(({ id }) => id),
      {
        notList: 'Not applicable Sessions must be a list of S… ids.',
        unknown: (id) => `${id} is not a counted Session of ${study.name}.`,
      },
    )
  }
  if (input.count !== undefined) {
    if (typeof input.count !== 'boolean')
      throw new FindingError('count is on (true) or off (false).')
    checked.count = input.count ? 'on' : 'off'
  }
  if (input.evidence !== undefined) checked.evidence = checkCitations(input.evidence)
  return checked
}

function checkIds(
  given: unknown,
  known: readonly string[],
  messages: { notList: string; unknown(id: string): string },
): string[] {
  if (!Array.isArray(given)) throw new FindingError(messages.notList)
  for (const id of given)
    if (!known.includes(id)) throw new FindingError(messages.unknown(JSON.stringify(id)))
  return [...new Set<string>(given)]
}

/** The first citation of a piece of evidence wins, its role too. */
function checkCitations(given: unknown): (EvidenceRef & { role: Role })[] {
  if (!Array.isArray(given)) throw new FindingError('Evidence is a list of { ref, role }.')
  const cited = new Map<string, EvidenceRef & { role: Role }>()
  for (const item of given) {
    const { type, v, id } = parseEvidence(isMapping(item) ? item.ref : item)
    const role = ROLES.find((each) => each === item.role)
    if (!role)
      throw new FindingError(
        `An evidence role is supports or contradicts, not ${JSON.stringify(item.role)}.`,
      )
    const key = evidenceKey({ type, id })
    if (!cited.has(key)) cited.set(key, { type, v, id, role })
  }
  return [...cited.values()]
}
