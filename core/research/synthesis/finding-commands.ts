/*
 * Creates, changes, orders and deletes a Study's Findings and writes its Key takeaway. Changes to
 * a Workspace take turns through `serially`, with the lookups inside the turn. A Finding has its
 * own file, while the order shown is a list of ids in the front matter of the synthesis: the file
 * is written or removed first, and the list follows through `changeOrder`. Records are returned by
 * reading the files again, so a count reflects what was stored.
 */
import { asChoice, asIds, asList, asProse, type Ways } from '../../base/join/join-fields'
import { today } from '../../base/time'
import { topMap } from '../../base/yaml'
import type { Workspace } from '../../kernel/model/workspace'
import { serially, untilWritten } from '../../kernel/serially'
import { joinFront, laidOut, openFront } from '../../records/files/front-matter'
import { openRecord } from '../../records/files/open-record'
import { textsOf } from '../../records/files/record-fields'
import { setEvidence, setFields } from '../../records/files/yaml-edits'
import { FindingError } from '../../records/model/errors'
import {
  changedBody,
  findingBody,
  NEW_FINDING,
  UNTITLED_FINDING,
} from '../../records/model/finding-body'
import { evidenceKey } from '../../records/model/finding-counts'
import { asTags } from '../../records/model/general-tag-rules'
import { joinedFields, joinedText } from '../../records/model/joined-fields'
import { FINDINGS_AREA } from '../../records/model/paths'
import type {
  FindingInput,
  FindingRecord,
  SynthesisRecord,
} from '../../records/model/synthesis-records'
import { findStudy } from '../../records/studies/list-studies'
import { DiskFullError } from '../../system/atomic-file'
import { readDimensions } from '../codebook/codebook-file'
import { findingFields, locateFinding, readFinding, studyFindings } from './finding-file'
import { checkFindingInput, checkHeadline } from './finding-input'
import { inSavedOrder, readSynthesis, synthesisDoc } from './synthesis-file'

/**
 * The lookups take their turn too: a Study that is renamed meanwhile would get
 * its Findings in the old folder.
 */
export function createFinding(
  workspace: Workspace,
  ref: string,
  input: FindingInput = {},
): Promise<FindingRecord> {
  const id = workspace.newId('research.finding')
  return serially(workspace, async () => {
    const study = await findStudy(workspace, ref)
    const headline = checkHeadline(input?.headline ?? NEW_FINDING)
    const file = `${study.path}/${FINDINGS_AREA}/${id}.md`
    // The checks come before the first write, so input that is refused here leaves no file behind.
    const checked = await checkFindingInput(workspace, study, input, { tags: [], questions: [] })
    const document = openFront(null, file, FindingError)
    const { tags = [], questions = [], evidence = [], notApplicable = [], count = 'on' } = checked
    setFields(document, { id, tags, questions })
    setEvidence(document, evidence)
    setFields(document, {
      notApplicable,
      count,
      source: 'manual',
      author: await workspace.researcher(),
    })
    await workspace.writeFile(
      file,
      joinFront('', document, laidOut(findingBody(headline, input.narrative ?? ''))),
    )
    // The id is taken out before it is appended, so it can't stand there twice even when the list
    // already names it.
    const last = changeOrder(workspace, study.path, (order) => [
      ...order.filter((each) => each !== id),
      id,
    ])
    await last.catch(passOverFullDisk)
    return readFinding(workspace, id)
  })
}

/**
 * Evidence is matched by its reference alone, so the role isn't part of an entry's key. Tags need
 * the codebook's dimensions, which is why this has to be awaited.
 */
const findingWays = async (workspace: Workspace): Promise<Ways<FindingInput>> => ({
  headline: asProse,
  narrative: asProse,
  tags: asTags(await readDimensions(workspace)),
  questions: asIds,
  notApplicable: asIds,
  count: asChoice,
  evidence: asList(({ ref }) => evidenceKey(ref)),
})

export const updateFinding = (
  workspace: Workspace,
  id: string,
  changes: FindingInput,
  from: FindingInput = {},
): Promise<FindingRecord> =>
  serially(workspace, async () => {
    const { study, file } = await locateFinding(workspace, id)
    const text = await workspace.readFile(file)
    const ways = await findingWays(workspace)
    // The changes are joined with what the file holds now, read within this turn, because it may
    // differ from the `from` that the caller started with.
    const patch = joinedFields(ways, from, changes, findingFields(text))
    const { document, front, body, write } = openRecord(workspace, file, text, FindingError)
    const held = { tags: textsOf(front.tags), questions: textsOf(front.questions) }
    const { evidence, ...fields } = await checkFindingInput(workspace, study, patch, held)
    setFields(document, fields)
    // Absent evidence leaves the citations as they are, whereas an empty list is truthy and is
    // written.
    if (evidence) setEvidence(document, evidence)
    const { narrative } = patch
    const headline = patch.headline === undefined ? undefined : checkHeadline(patch.headline)
    await write(changedBody(body, { headline, narrative }, UNTITLED_FINDING))
    return readFinding(workspace, id)
  })

/** Puts a Finding at a place in the order shown, from 0; past the end means last. */
export const moveFinding = (
  workspace: Workspace,
  id: string,
  position: number,
): Promise<SynthesisRecord> =>
  serially(workspace, async () => {
    // `own` can differ from the id passed in, since a Finding also answers to its file's name; the
    // order is compared with `own`.
    const { study, id: own } = await locateFinding(workspace, id)
    if (!Number.isInteger(position) || position < 0)
      throw new FindingError('A position is a whole number from 0.')
    const findings = await studyFindings(workspace, study.path)
    // A full disk isn't passed over here as it is on creating and deleting: the order is all that
    // a move writes, so the caller must hear that it failed.
    await changeOrder(workspace, study.path, (stored) => {
      const order = inSavedOrder(findings, stored).map(({ id }) => id)
      // The Finding is taken out first, so the position counts places among the others: moving a
      // to 1 in a, b, c gives b, a, c. It is put in even when the stored order didn't name it.
      return order.filter((each) => each !== own).toSpliced(position, 0, own)
    })
    return readSynthesis(workspace, study.path)
  })

export const deleteFinding = (workspace: Workspace, id: string): Promise<void> =>
  serially(workspace, async () => {
    const { study, file, id: own } = await locateFinding(workspace, id)
    await workspace.remove(file)
    // Inside the callback `id` is an entry of the list and hides the argument of the same name. A
    // Finding that was never listed leaves the order unchanged, and nothing is written.
    const left = changeOrder(workspace, study.path, (order) => order.filter((id) => id !== own))
    await left.catch(passOverFullDisk)
  })

/** The Finding itself is written or gone: told otherwise, somebody would write it once more. */
function passOverFullDisk(problem: unknown): void {
  // Other problems are thrown again, so that a failure to save the order isn't hidden.
  if (!(problem instanceof DiskFullError)) throw problem
}

/** Writes the synthesis's list of Findings, if it changes at all. */
const changeOrder = (
  workspace: Workspace,
  study: string,
  change: (order: string[]) => string[],
): Promise<void> =>
  untilWritten(workspace, async () => {
    const { document, front, write } = await synthesisDoc(workspace, study)
    const order = textsOf(front.findings)
    const changed = change(order)
    // Length and places must both agree: a, b against b, a has the same length but is written.
    if (changed.length === order.length && changed.every((id, index) => id === order[index])) return
    setFields(document, { findings: changed })
    await write()
  })

export const writeKeyTakeaway = (
  workspace: Workspace,
  ref: string,
  text: string,
  from?: string,
): Promise<SynthesisRecord> =>
  serially(workspace, async () => {
    // Checked at run time because `trim` below would fail on another type with a less helpful
    // error.
    if (typeof text !== 'string') throw new FindingError('The Key takeaway is Markdown text.')
    const study = await findStudy(workspace, ref)
    const { document, body, write } = await synthesisDoc(workspace, study.path)
    const joined = joinedText(from, text.trim(), body.trim())
    // Provenance is set just once: a takeaway that already names a source keeps its source, author
    // and date when its text is edited.
    if (!topMap(document)!.has('source')) {
      const author = await workspace.researcher()
      setFields(document, { source: 'manual', author, written: today() })
    }
    await write(laidOut(joined))
    return readSynthesis(workspace, study.path)
  })
