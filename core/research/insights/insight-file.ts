/*
 * Reads Insights from their files and finds the file that an id stands for. insightParser turns a
 * text into fields and notes problems instead of refusing; readInsightFile adds the id the Insight
 * is listed with and the strength of its evidence. locateInsight is the shared lookup, used for
 * opening by id and for noticing that two files claim one id. The readers for one Insight by id,
 * for the list and for the detail run in a read pass, and the detail also resolves each reference.
 */
import { compareTitles, sameText, withoutExtension } from '../../base/text'
import type { EvidenceRef } from '../../kernel/model/evidence'
import type { ReadOnlyWorkspace, Workspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile, readPass, sharedInPass } from '../../kernel/parsed-files'
import { frontMap, splitSummary } from '../../records/files/front-matter'
import { provenanceOf, textOf, textsOf, writtenText } from '../../records/files/record-fields'
import { insightFiles } from '../../records/files/record-files'
import { withoutCopies } from '../../records/model/copy-names'
import { InsightError } from '../../records/model/errors'
import type { ResearchResolution } from '../../records/model/evidence-records'
import { splitFindingBody } from '../../records/model/finding-body'
import type { Impact } from '../../records/model/insight-impact'
import type {
  InsightDetail,
  InsightInput,
  InsightLink,
  InsightRecord,
} from '../../records/model/insight-records'
import { STATUSES, type Status } from '../../records/model/insight-status'
import { INSIGHT_PATH, INSIGHTS_AREA } from '../../records/model/paths'
import { studyRef } from '../../records/model/records'
import { readDimensions } from '../codebook/codebook-file'
import {
  frontProblems,
  locateFinding,
  readFindingFile,
  readReferences,
} from '../synthesis/finding-file'
import { evidenceStrength, studyNames } from './evidence-strength'

/** All that an Insight's file says by itself. */
interface InsightText extends Omit<InsightRecord, 'id' | 'file' | 'strength'> {
  /** Null when the file's name is the id. */
  id: string | null
}

/**
 * Whole numbers from 1 to 5 pass; 2.5, 9 and the text "3" don't.
 */
export const isImpact = (value: unknown): value is Impact =>
  Number.isInteger(value) && (value as number) >= 1 && (value as number) <= 5

export const isStatus = (value: unknown): value is Status =>
  (STATUSES as readonly unknown[]).includes(value)

const insightParser: Parser<InsightText> = {
  name: 'insight',
  // Values that don't fit are read leniently, so a file edited by hand still opens: impact 9
  // becomes null and an unknown status becomes draft. When the front matter itself doesn't parse,
  // the body still gives the statement and the fault goes into problems.
  parse(text) {
    const { front, body } = splitSummary(text)
    const map = frontMap(front)
    const { headline, narrative } = splitFindingBody(body)
    const { refs, problems } = readReferences(map.evidence)
    return {
      id: writtenText(map.id),
      statement: headline,
      narrative,
      tags: textsOf(map.tags),
      impact: isImpact(map.impact) ? map.impact : null,
      status: isStatus(map.status) ? map.status : 'draft',
      evidence: refs,
      provenance: {
        ...provenanceOf(map),
        created: textOf(map.created),
        statusBy: textOf(map.statusBy),
      },
      problems: [...frontProblems(front), ...problems],
    }
  },
}

/** The fields that an editor changes, as a file's text holds them. */
export const insightFields = (text: string): Required<InsightInput> => insightParser.parse(text)

const insightText = async (workspace: ReadOnlyWorkspace, file: string): Promise<InsightText> =>
  (await parsedFile(workspace, file, insightParser)) ??
  insightParser.parse(await workspace.readFile(file)) // fails with the reason

/**
 * Reads one Insight and settles the id it goes by: the one it claims, else its file's name. If
 * that id leads to another file, this one is a twin and takes its own path as id, so that opening
 * it by the listed id reaches this file. For example, insights/copied.md claiming ins-0000000001
 * is listed as insights/copied.md when insights/ins-0000000001.md exists.
 */
export async function readInsightFile(
  workspace: Workspace,
  file: string,
  names?: ReadonlyMap<string, string>,
): Promise<InsightRecord> {
  const text = await insightText(workspace, file)
  const id = text.id ?? withoutExtension(file)
  const home = await locateInsight(workspace, id)
  const isTwin = !sameText(home, file)
  return {
    ...text,
    id: isTwin ? file : id,
    file,
    problems: isTwin
      ? [`${home} has the same id, ${id}: give one of them another.`, ...text.problems]
      : text.problems,
    strength: await evidenceStrength(workspace, text.evidence, names),
  }
}

/** The file of an Insight: the one named after the id, else the first that claims it. */
export async function locateInsight(workspace: ReadOnlyWorkspace, id: unknown): Promise<string> {
  if (typeof id !== 'string' || !id)
    throw new InsightError('Name an Insight by its id, e.g. ins-k3v9x2m4qa.')
  // One whose id another has goes by its file.
  if (INSIGHT_PATH.test(id) && (await workspace.exists(id))) return id
  // The path has to match INSIGHT_PATH before it is looked up: an id such as ../AGENTS would lead
  // out of the folder, doesn't match, and ends as an unknown Insight.
  const named = `${INSIGHTS_AREA}/${id}.md`
  if (INSIGHT_PATH.test(named) && (await workspace.exists(named))) return named
  // Reached only when no file is named after the id. The order of the listing decides between
  // several claimants, and a file that doesn't parse or claims no id is passed over.
  for (const { kind, path } of await workspace.list(INSIGHTS_AREA)) {
    if (kind !== 'file' || !INSIGHT_PATH.test(path)) continue
    const claimed = (await parsedFile(workspace, path, insightParser))?.id
    if (claimed && sameText(claimed, id)) return path
  }
  throw new InsightError(`No Insight ${id} in the Workspace.`)
}

export const readInsightById = (workspace: Workspace, id: string): Promise<InsightRecord> =>
  readPass(workspace, async () => readInsightFile(workspace, await locateInsight(workspace, id)))

/** The strongest first: by impact, then by the Studies behind them. */
export const listInsights = (workspace: Workspace): Promise<InsightRecord[]> =>
  readPass(workspace, async () => {
    // The names of Studies are read once here and handed to each readInsightFile.
    const [files, names] = await Promise.all([insightFiles(workspace), studyNames(workspace)])
    const insights = await Promise.all(
      withoutCopies(files).map((file) => readInsightFile(workspace, file, names)),
    )
    // No impact sorts as 0, after an impact of 1. At equal impact, three Studies come before two,
    // and the statement settles what is still a tie. The array is fresh from Promise.all, so
    // sorting it in place disturbs nobody else.
    return insights.sort(
      (a, b) =>
        (b.impact ?? 0) - (a.impact ?? 0) ||
        b.strength.studies - a.strength.studies ||
        compareTitles(a.statement, b.statement),
    )
  })

/** Ids of all Findings that some Insight cites; nothing is resolved for it. */
export const citedFindings = (workspace: ReadOnlyWorkspace): Promise<Set<string>> =>
  sharedInPass(workspace, 'cited-findings', async () => {
    // Files that listInsights drops through withoutCopies are included here, so a Finding cited
    // only in such a file still counts as cited. So does one that has since been deleted, as the
    // ids are taken as written.
    const files = await insightFiles(workspace)
    const texts = await Promise.all(files.map((file) => insightText(workspace, file)))
    const refs = texts.flatMap(({ evidence }) => evidence)
    return new Set(refs.filter(({ type }) => type === 'study-finding').map(({ id }) => id))
  })

export const readInsight = (workspace: Workspace, id: string): Promise<InsightDetail> =>
  readPass(workspace, async () => {
    const insight = await readInsightById(workspace, id)
    // linkOf gets its resolution by index, so the answers have to come in the order of the
    // references, one for each.
    const resolutions = (await workspace.resolveEvidence(insight.evidence)) as ResearchResolution[]
    return {
      ...insight,
      links: await Promise.all(
        insight.evidence.map((ref, index) => linkOf(workspace, ref, resolutions[index]!)),
      ),
      dimensions: await readDimensions(workspace, 'insights'),
    }
  })

/**
 * Attaches the Finding with its Study's name and reference, but only for a study-finding that is
 * available. Other links carry just the reference and its resolution, so evidence that is gone
 * stays in the list along with its reason.
 */
async function linkOf(
  workspace: Workspace,
  ref: EvidenceRef,
  resolution: ResearchResolution,
): Promise<InsightLink> {
  if (ref.type !== 'study-finding' || resolution.status !== 'available') return { ref, resolution }
  const { study, file } = await locateFinding(workspace, ref.id)
  const finding = await readFindingFile(workspace, file)
  return {
    ref,
    resolution,
    finding: { ...finding, study: { name: study.name, ref: studyRef(study) } },
  }
}
