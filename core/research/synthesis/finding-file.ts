import { messageOf } from '../../base/errors'
import { inOneForm, withoutExtension } from '../../base/text'
import { readYamlWithLines } from '../../base/yaml'
import { parseEvidence } from '../../kernel/evidence'
import type { EvidenceRef } from '../../kernel/model/evidence'
import type { ReadOnlyWorkspace, Workspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile, readPass, sharedInPass } from '../../kernel/parsed-files'
import { frontMap, splitSummary } from '../../records/files/front-matter'
import { provenanceOf, textsOf, writtenText } from '../../records/files/record-fields'
import { withoutCopies } from '../../records/model/copy-names'
import { FindingError } from '../../records/model/errors'
import type { Role } from '../../records/model/evidence-groups'
import type { ResearchResolution } from '../../records/model/evidence-records'
import { splitFindingBody } from '../../records/model/finding-body'
import { deriveCount, evidenceKey, type ResolvedCitation } from '../../records/model/finding-counts'
import { SEVERITIES, type Severity } from '../../records/model/finding-severities'
import { OLD_PARTICIPANT_ID } from '../../records/model/ids'
import { FINDING_PATH, FINDINGS_AREA } from '../../records/model/paths'
import type { Study } from '../../records/model/records'
import type { FindingInput, FindingRecord, Provenance } from '../../records/model/synthesis-records'
import { listStudies } from '../../records/studies/list-studies'
import { countedSessions } from './counted-sessions'

/** All that a Finding's file says by itself. */
interface FindingText {
  /** Null when the file's name is the id. */
  id: string | null
  headline: string
  narrative: string
  tags: string[]
  questions: string[]
  evidence: { ref: EvidenceRef; role: Role }[]
  notApplicable: string[]
  counted: boolean
  severity: Severity | null
  provenance: Provenance
  problems: string[]
}

/** What a front matter that doesn't parse is reported with; no problem otherwise. */
export function frontProblems(front: string | null): string[] {
  const [first] = front === null ? [] : readYamlWithLines(front).problems
  return first ? [`The front matter doesn't parse: ${first.message}`] : []
}

/** Well-formed references in order, and what is wrong with the others. */
export function readReferences(value: unknown): {
  refs: (EvidenceRef & Record<string, unknown>)[]
  problems: string[]
} {
  const refs: (EvidenceRef & Record<string, unknown>)[] = []
  const problems: string[] = []
  for (const item of Array.isArray(value) ? value : []) {
    try {
      refs.push(parseEvidence(item))
    } catch (problem) {
      problems.push(messageOf(problem))
    }
  }
  return { refs, problems }
}

const findingParser: Parser<FindingText> = {
  name: 'finding',
  parse(text) {
    const { front, body } = splitSummary(text)
    const map = frontMap(front)
    const { refs, problems } = readReferences(map.evidence)
    return {
      id: writtenText(map.id),
      ...splitFindingBody(body),
      tags: textsOf(map.tags),
      questions: textsOf(map.questions),
      evidence: refs.map(({ role, ...ref }) => ({
        ref,
        role: role === 'contradicts' ? role : 'supports',
      })),
      notApplicable: textsOf(map.notApplicable).filter((id) => !OLD_PARTICIPANT_ID.test(id)),
      counted: map.count !== 'off' && map.count !== false,
      severity: SEVERITIES.find((severity) => severity === map.severity) ?? null,
      provenance: provenanceOf(map),
      problems: [...frontProblems(front), ...problems],
    }
  },
}

/** The fields that an editor changes, as a file's text holds them. */
export function findingFields(text: string): Required<FindingInput> {
  const { counted, ...fields } = findingParser.parse(text)
  return { ...fields, count: counted }
}

const findingText = async (workspace: ReadOnlyWorkspace, file: string): Promise<FindingText> =>
  (await parsedFile(workspace, file, findingParser)) ??
  findingParser.parse(await workspace.readFile(file)) // fails with the reason

/**
 * Resolves citations for counting. A Finding that cites Findings would count
 * their Sessions as its own, so those are left out.
 */
export async function resolveCitations<Cited extends { ref: EvidenceRef; role: Role }>(
  workspace: Workspace,
  evidence: readonly Cited[],
): Promise<(ResolvedCitation & { cited: Cited })[]> {
  const cited = evidence.filter(({ ref }) => ref.type !== 'study-finding')
  const resolutions = await workspace.resolveEvidence(cited.map(({ ref }) => ref))
  return cited.map((each, index) => ({
    cited: each,
    resolution: resolutions[index] as ResearchResolution,
  }))
}

/** A Finding with its count, which is derived anew from the evidence each time. */
export const readFindingFile = (workspace: Workspace, file: string): Promise<FindingRecord> =>
  sharedInPass(workspace, `finding\0${file}`, async () => {
    const [text, sessions] = await Promise.all([
      findingText(workspace, file),
      countedSessions(workspace, file.split('/', 2).join('/')),
    ])
    const { id: claimed, counted, problems, ...read } = text
    const id = claimed ?? withoutExtension(file)
    const home = (await findingHomes(workspace)).get(inOneForm(id))
    const isTwin = home !== undefined && home !== file
    const { support, ...derived } = deriveCount(
      await resolveCitations(workspace, text.evidence),
      sessions.map((session) => session.id),
      text.notApplicable,
      counted,
    )
    return {
      ...read,
      ...derived,
      id: isTwin ? file : id,
      file,
      evidence: text.evidence.map((each) => {
        const label = support.get(evidenceKey(each.ref))
        return label ? { ...each, support: label } : each
      }),
      problems: isTwin
        ? [`${home} has the same id, ${id}: give one of them another.`, ...problems]
        : problems,
    }
  })

/** The Finding files of one Study, in the order of the Files pane. */
export const studyFindingFiles = async (
  workspace: ReadOnlyWorkspace,
  study: string,
): Promise<string[]> =>
  withoutCopies(
    (await workspace.list(`${study}/${FINDINGS_AREA}`))
      .filter(({ kind, path }) => kind === 'file' && FINDING_PATH.test(path))
      .map(({ path }) => path),
  )

export const readFindings = async (workspace: Workspace, study: string): Promise<FindingRecord[]> =>
  Promise.all(
    (await studyFindingFiles(workspace, study)).map((file) => readFindingFile(workspace, file)),
  )

export interface Located {
  /** Its own id, also when it was found by its file's name; its file when another one has that id. */
  id: string
  file: string
}

/** A Study's Findings by id and file, in the order of the Files pane; nothing is resolved for it. */
export async function studyFindings(
  workspace: ReadOnlyWorkspace,
  study: string,
): Promise<Located[]> {
  const homes = await findingHomes(workspace)
  return (await claimedIds(workspace, study)).map(({ id, file }) => ({
    id: homes.get(inOneForm(id)) === file ? id : file,
    file,
  }))
}

/** The same with the id that each claims. */
const claimedIds = (workspace: ReadOnlyWorkspace, study: string): Promise<Located[]> =>
  sharedInPass(workspace, `study-findings\0${study}`, async () => {
    const files = await studyFindingFiles(workspace, study)
    return Promise.all(
      files.map(async (file) => {
        const claimed = (await parsedFile(workspace, file, findingParser))?.id
        return { id: claimed ?? withoutExtension(file), file }
      }),
    )
  })

/** What a Study's Findings answer to. A file named after an id wins over one that claims it. */
const findingIds = (workspace: ReadOnlyWorkspace, study: string): Promise<Map<string, Located>> =>
  sharedInPass(workspace, `finding-ids\0${study}`, async () => {
    const found = await claimedIds(workspace, study)
    const ids = new Map(
      found.map((finding) => [inOneForm(withoutExtension(finding.file)), finding]),
    )
    for (const finding of found) {
      const id = inOneForm(finding.id)
      if (!ids.has(id)) ids.set(id, finding)
    }
    return ids
  })

/**
 * The file that each id means. A copied file or Study has the ids of the first: what is written into
 * one of them mustn't land in the other.
 */
const findingHomes = (workspace: ReadOnlyWorkspace): Promise<Map<string, string>> =>
  sharedInPass(workspace, 'finding-homes', async () => {
    const studies = await listStudies(workspace)
    const ids = await Promise.all(studies.map(({ path }) => findingIds(workspace, path)))
    const homes = new Map<string, string>()
    for (const [id, { file }] of ids.flatMap((each) => [...each]))
      if (!homes.has(id)) homes.set(id, file)
    return homes
  })

export async function locateFinding(
  workspace: ReadOnlyWorkspace,
  id: unknown,
): Promise<Located & { study: Study }> {
  if (typeof id !== 'string' || !id)
    throw new FindingError('Name a Finding by its id, e.g. f-k3v9x2m4qa.')
  for (const study of await listStudies(workspace)) {
    const found =
      (await findingIds(workspace, study.path)).get(inOneForm(id)) ??
      (await studyFindings(workspace, study.path)).find(({ file }) => file === id)
    if (found) return { ...found, study }
  }
  throw new FindingError(`No Finding ${id} in the Workspace.`)
}

export const readFinding = (workspace: Workspace, id: string): Promise<FindingRecord> =>
  readPass(workspace, async () =>
    readFindingFile(workspace, (await locateFinding(workspace, id)).file),
  )
