/*
 * Creates, changes, links, promotes, merges and deletes Insights, each kept as a Markdown file
 * with front matter. Writes take place inside serially, and linkFinding and mergeInsights call
 * updateInsight within their own turn, so what they read is still current when it is changed.
 * Input passes checkInsightInput and checkStatement before a file is written, so a refusal leaves
 * the file as it was. promoteFinding only prepares input and leaves the writing to createInsight.
 */
import { asChoice, asList, asProse, type Ways } from '../../base/join/join-fields'
import { today } from '../../base/time'
import type { EvidenceRef } from '../../kernel/model/evidence'
import type { Workspace } from '../../kernel/model/workspace'
import { readPass } from '../../kernel/parsed-files'
import { serially } from '../../kernel/serially'
import { joinFront, laidOut, openFront } from '../../records/files/front-matter'
import { openRecord } from '../../records/files/open-record'
import { textsOf } from '../../records/files/record-fields'
import { setEvidence, setFields } from '../../records/files/yaml-edits'
import { InsightError } from '../../records/model/errors'
import { changedBody, findingBody } from '../../records/model/finding-body'
import { evidenceKey } from '../../records/model/finding-counts'
import { asTags } from '../../records/model/general-tag-rules'
import type { Impact } from '../../records/model/insight-impact'
import type { InsightInput, InsightRecord } from '../../records/model/insight-records'
import { joinedFields } from '../../records/model/joined-fields'
import { INSIGHTS_AREA } from '../../records/model/paths'
import type { Dimension } from '../../records/model/records'
import { readDimensions } from '../codebook/codebook-file'
import { readFinding, readReferences } from '../synthesis/finding-file'
import {
  insightFields,
  isStatus,
  locateInsight,
  readInsightById,
  readInsightFile,
} from './insight-file'
import { checkInsightInput, checkStatement } from './insight-input'

export async function createInsight(
  workspace: Workspace,
  input: InsightInput = {},
): Promise<InsightRecord> {
  const id = workspace.newId('research.insight')
  // Only a statement left out gets the placeholder; null or an empty string counts as given, and
  // checkStatement refuses it.
  const statement = checkStatement(input?.statement === undefined ? 'New insight' : input.statement)
  const file = `${INSIGHTS_AREA}/${id}.md`
  await serially(workspace, async () => {
    // A new Insight holds nothing yet, so no tag or reference is excused from the check.
    const checked = await checkInsightInput(workspace, input, { tags: [], evidence: [] })
    const { tags = [], impact = null, status = 'draft', evidence = [] } = checked
    const document = openFront(null, file, InsightError)
    const author = await workspace.researcher()
    // Evidence is set between two groups of fields because the keys land in the file in this
    // order: id, tags, impact, status, evidence, source, author, created.
    setFields(document, { id, tags, impact, status })
    setEvidence(document, evidence)
    setFields(document, {
      source: 'manual',
      author,
      created: today(),
      statusBy: status === 'draft' ? undefined : author,
    })
    const body = findingBody(statement, input.narrative ?? '')
    await workspace.writeFile(file, joinFront('', document, laidOut(body)))
  })
  return readInsightById(workspace, id)
}

/**
 * How each field is joined when the caller's starting point, its change and the file's present
 * text differ. Items of evidence count as the same when their evidenceKey agrees, and tags need
 * the dimensions of the Codebook to be joined.
 */
const insightWays = async (workspace: Workspace): Promise<Ways<InsightInput>> => ({
  statement: asProse,
  narrative: asProse,
  tags: asTags(await readDimensions(workspace)),
  impact: asChoice,
  status: asChoice,
  evidence: asList((ref) => evidenceKey(ref)),
})

/**
 * Changes one Insight. `from` holds the values the caller started with; joinedFields weighs them
 * and the changes against the text read here, inside the turn, so that an edit made in the
 * meantime is taken into account. The result is read by file and not by id, since a file that
 * shares its id with another would otherwise come back as the other one.
 */
export const updateInsight = (
  workspace: Workspace,
  id: string,
  changes: InsightInput,
  from: InsightInput = {},
): Promise<InsightRecord> =>
  serially(workspace, async () => {
    const file = await locateInsight(workspace, id)
    const text = await workspace.readFile(file)
    const patch = joinedFields(await insightWays(workspace), from, changes, insightFields(text))
    const { document, front, body, write } = openRecord(workspace, file, text, InsightError)
    // What the file carries already is passed as held, so a cited note that has since gone doesn't
    // block a change to, say, the impact.
    const { tags, impact, status, evidence } = await checkInsightInput(workspace, patch, {
      tags: textsOf(front.tags),
      evidence: readReferences(front.evidence).refs,
    })
    setFields(document, { tags, impact })
    // A status that isn't a known one reads as draft here, as it does in the parser. statusBy is
    // set only on a real change: draft to draft leaves it alone, draft to validated records the
    // researcher.
    const current = isStatus(front.status) ? front.status : 'draft'
    if (status !== undefined && status !== current)
      setFields(document, { status, statusBy: await workspace.researcher() })
    if (evidence) setEvidence(document, evidence)
    const { narrative } = patch
    // checkInsightInput doesn't look at the statement, so it is checked here, still ahead of the
    // write.
    const headline = patch.statement === undefined ? undefined : checkStatement(patch.statement)
    await write(changedBody(body, { headline, narrative }, 'Untitled insight'))
    return readPass(workspace, () => readInsightFile(workspace, file))
  })

/** History keeps the file. */
export const deleteInsight = (workspace: Workspace, id: string): Promise<void> =>
  serially(workspace, async () => workspace.remove(await locateInsight(workspace, id)))

const findingRef = (id: string): EvidenceRef => ({ type: 'study-finding', v: 1, id })

/**
 * Two references are the same when type and id agree; v plays no part in the key.
 */
const cites = (evidence: readonly EvidenceRef[], ref: EvidenceRef): boolean =>
  evidence.some((cited) => evidenceKey(cited) === evidenceKey(ref))

export const linkFinding = (
  workspace: Workspace,
  id: string,
  finding: string,
): Promise<InsightRecord> =>
  serially(workspace, async () => {
    const insight = await readInsightById(workspace, id)
    const ref = findingRef((await readFinding(workspace, finding)).id)
    // Linking a Finding that is cited already returns the Insight without touching its file.
    if (cites(insight.evidence, ref)) return insight
    const { evidence } = insight
    return updateInsight(workspace, id, { evidence: [...evidence, ref] }, { evidence })
  })

/** A new Insight that says what a Finding says. */
export async function promoteFinding(
  workspace: Workspace,
  id: string,
  input: InsightInput = {},
): Promise<InsightRecord> {
  const finding = await readFinding(workspace, id)
  const ref = findingRef(finding.id)
  const dimensions = await readDimensions(workspace, 'insights')
  // Only tags found in the dimensions for Insights come along, as createInsight would refuse
  // unknown ones. From code-insight-gain and code-old, with just the first among these values,
  // only the first is kept. Tags that the caller gives skip this filter and go to the check as
  // they are.
  const values = new Set(dimensions.flatMap((dimension) => dimension.values.map(({ id }) => id)))
  const others = (input.evidence ?? []).filter((cited) => !cites([ref], cited))
  // The spread comes first so that the fields below it win. A statement that is null or left out
  // becomes the Finding's headline, and an empty headline becomes the placeholder. The promoted
  // Finding stands first in the evidence, once, even if the caller lists it too.
  return createInsight(workspace, {
    ...input,
    statement: input.statement ?? (finding.headline || 'New insight'),
    tags: input.tags ?? finding.tags.filter((tag) => values.has(tag)),
    evidence: [ref, ...others],
  })
}

/** Gives the first what only the second has, then deletes the second. */
export const mergeInsights = (
  workspace: Workspace,
  keepId: string,
  mergedId: string,
): Promise<InsightRecord> =>
  serially(workspace, async () => {
    // By their files: an Insight answers to its file's name and to its own id.
    const keepFile = await locateInsight(workspace, keepId)
    const mergedFile = await locateInsight(workspace, mergedId)
    if (keepFile === mergedFile) throw new InsightError('Pick two different Insights to merge.')
    const keep = await readInsightFile(workspace, keepFile)
    // Kept for the removal at the end, which is given the exact text that was merged.
    const text = await workspace.readFile(mergedFile)
    const merged = await readInsightFile(workspace, mergedFile)
    // Null counts as 0, below the lowest impact of 1: 2 and 3 give 3, null and 2 give 2, and two
    // nulls give 0, which is turned back into null.
    const impact = Math.max(keep.impact ?? 0, merged.impact ?? 0)
    // Evidence [a, gone] merged with [c, a] gives [a, gone, c]. A narrative that the kept one
    // already contains, an empty one included, adds nothing, so a merge repeated after a failed
    // removal doesn't double the text. Status and statement aren't among the changes, so the kept
    // Insight's stay.
    const changes = {
      evidence: [...keep.evidence, ...merged.evidence.filter((ref) => !cites(keep.evidence, ref))],
      tags: mergedTags(await readDimensions(workspace), keep.tags, merged.tags),
      narrative: keep.narrative.includes(merged.narrative)
        ? keep.narrative
        : [keep.narrative, merged.narrative].filter(Boolean).join('\n\n'),
      impact: impact === 0 ? null : (impact as Impact),
    }
    // The kept Insight is written before the other file goes, so a refused update deletes nothing.
    const result = await updateInsight(workspace, keepId, changes, keep)
    await workspace.remove(mergedFile, { over: text }) // else what it says by now is merged, too
    return result
  })

/** Where a dimension takes one value, the kept Insight's stays. */
function mergedTags(
  dimensions: readonly Dimension[],
  kept: readonly string[],
  others: readonly string[],
): string[] {
  // The list grows inside the loop, so of two new tags from one single-choice dimension only the
  // first gets in. With code-insight-gain kept, code-insight-general is passed over while
  // code-sentiment-idea, from another dimension, is added.
  const tags = [...kept]
  for (const tag of others) {
    const dimension = dimensions.find(({ values }) => values.some(({ id }) => id === tag))
    const taken =
      dimension?.select === 'one' && dimension.values.some(({ id }) => tags.includes(id))
    if (!tags.includes(tag) && !taken) tags.push(tag)
  }
  return tags
}
