/*
 * Checks an Insight's Markdown file: first its statement and typed counts, which need only the
 * split text, then the rules that need parsed front matter. Id, tags, impact and status, evidence
 * and provenance are checked in turn, and a problem in one doesn't stop the next. Evidence is
 * compared with Findings and Notes from the whole Workspace, so an Insight can draw on several
 * Studies.
 */
import type { FileCheck, Validator } from '../kernel/model/module'
import { splitFindingBody } from '../records/model/finding-body'
import { INSIGHT_ID, INSIGHT_ID_HELP } from '../records/model/ids'
import { IMPACT_MESSAGE } from '../records/model/insight-impact'
import { STATUSES } from '../records/model/insight-status'
import { INSIGHT_PATH } from '../records/model/paths'
import { knowsCodes, readDimensions } from '../research/codebook/codebook-file'
import { isImpact } from '../research/insights/insight-file'
import {
  insightTagProblems,
  isCitedByInsights,
  statusMessage,
  wrongTypeMessage,
} from '../research/insights/insight-rules'
import { checkQuantResult, citationsIn } from './evidence'
import { checkTypedCounts, openText } from './front-matter'
import { findingIds, insightIds } from './lookups'
import { noteHome } from './note-homes'
import { type Checked, checkChoice } from './record'
import { checkId, checkProvenance } from './titled-record'

const EXAMPLE = '{ type: study-finding, v: 1, id: f-… }'

export const insightFile: Validator = {
  id: 'research.insight',
  matches: (path) => INSIGHT_PATH.test(path),
  async check(file) {
    const { split, front } = openText(
      file,
      'This Insight has no front matter.',
      'Start the file with a `---` block holding `id`, `tags`, `impact`, `status`, `evidence` and provenance, closed by `---`.',
    )
    if (!splitFindingBody(split.body).headline)
      file.error('This Insight has no statement.', {
        line: split.line,
        fix: 'Write the statement as the first heading after the front matter, e.g. `# I lose track of which bookings are confirmed`.',
      })
    checkTypedCounts(file, split)
    if (!front) return

    await checkId(file, front, {
      noun: 'Insight',
      form: INSIGHT_ID,
      help: INSIGHT_ID_HELP,
      prefix: 'ins-',
      // The comparison is strict and insightIds keeps ids as they were written, so an Insight
      // without a usable id never counts as a duplicate here.
      others: async (id) =>
        (await insightIds(file.ws))
          .filter((other) => other.id === id && other.file !== file.path)
          .map((other) => other.file),
    })
    const { tags = [] } = front.record
    // No Study is passed, and the tags are compared with the dimensions alone; a Finding's tags
    // are compared with its Study's codes as well.
    if (await knowsCodes(file.ws))
      front.place.errors(insightTagProblems(tags, await readDimensions(file.ws)))
    checkResearchersCalls(front)
    await checkEvidence(file, front)
    checkProvenance(front, 'Insight', 'update-insights')
  },
}

/** Impact and status: an agent's Insight stays a draft until the researcher takes it over. */
function checkResearchersCalls(front: Checked): void {
  const { place, record } = front
  const { source, status, impact, statusBy } = record
  if (impact != null && !isImpact(impact))
    place.error('impact', IMPACT_MESSAGE, 'Leave it empty for the researcher to set.')
  checkChoice(front, 'status', STATUSES, statusMessage(status))
  // The two warnings below concern only an agent's Insight that nobody has signed in `statusBy`.
  // Filling in that key lifts both, whatever the status or impact.
  if (source !== 'agent' || statusBy) return
  // A missing status passes like `draft`, but an explicit null is neither and draws the warning.
  if (status !== undefined && status !== 'draft')
    place.warning(
      'status',
      'Insights written by the agent start as Draft; only the researcher moves them on.',
      'Set `status: draft`.',
    )
  if (impact != null)
    place.warning(
      'impact',
      "Impact is the researcher's call.",
      'Leave `impact` empty; the researcher sets it.',
    )
}

async function checkEvidence({ ws }: FileCheck, { record, place }: Checked): Promise<void> {
  const { evidence = [] } = record
  if (!Array.isArray(evidence)) {
    place.error(
      'evidence',
      'evidence must be a list of Evidence References.',
      `Write each as \`- ${EXAMPLE}\`.`,
    )
    return
  }
  if (evidence.length === 0)
    place.warning(
      'evidence',
      'This Insight cites no evidence yet.',
      'Cite the Study Findings (or Notes) it rests on under `evidence:`.',
    )
  // Collected once before the loop, so a citation costs a set lookup. findingIds falls back to the
  // file's name, so a Finding without an id of its own can still be cited by that name.
  const findings = new Set((await findingIds(ws)).map(({ id }) => id))
  const entries = place.at('evidence')
  for (const { ref, index, repeated } of citationsIn(evidence, entries, EXAMPLE)) {
    const { type, id } = ref
    // An entry of the wrong type stays in the loop, so its repetition is reported too.
    if (!isCitedByInsights(type)) entries.error(index, wrongTypeMessage(type))
    if (repeated)
      entries.warning(index, `${id} is cited twice.`, 'Cite each piece of evidence once.')
    if (type === 'study-finding' && !findings.has(id))
      entries.error(
        index,
        `${id} is not a Study Finding in the Workspace.`,
        'Cite an existing Finding by its exact id (`quillmoor query findings`), or remove the line.',
      )
    // The test is for null exactly. A looser one would also catch undefined, which noteHome gives
    // while some notes can't be read, and would tell of a missing Note that may exist.
    if ((type === 'transcript-note' || type === 'source-note') && (await noteHome(ws, id)) === null)
      entries.error(
        index,
        `${id} is not a Note in the Workspace.`,
        'Cite an existing Note by its exact id, or remove the line.',
      )
    // No Study is handed over, unlike the call for a Finding, which passes its own.
    if (type === 'quant-result') await checkQuantResult(ws, id, entries, index)
  }
}
