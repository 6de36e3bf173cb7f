import { today } from '../../base/time'
import { topMap, type YamlDocument } from '../../base/yaml'
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { frontMap, openFront, splitSummary, withFront } from '../files/front-matter'
import { textsOf } from '../files/record-fields'
import { setEvidence, setFields } from '../files/yaml-edits'
import { FindingError } from '../model/errors'
import { findingBody, splitFindingBody } from '../model/finding-body'
import { FINDINGS_AREA } from '../model/paths'
import type { FindingInput, FindingRecord, SynthesisRecord } from '../model/synthesis-records'
import { findStudy } from '../studies/study-file'
import { locateFinding, readFinding, studyFindings } from './finding-file'
import { type CheckedFinding, checkFindingInput, checkHeadline } from './finding-input'
import { inOrder, orderOf, readSynthesis, synthesisDoc } from './synthesis-file'

function setFinding(document: YamlDocument, { evidence, ...fields }: CheckedFinding): void {
  setFields(document, fields)
  if (evidence) setEvidence(document, evidence)
}

export async function createFinding(
  workspace: Workspace,
  ref: string,
  input: FindingInput = {},
): Promise<FindingRecord> {
  const study = await findStudy(workspace, ref)
  const id = workspace.newId('research.finding')
  const headline = checkHeadline(input?.headline ?? 'New finding')
  await serially(workspace, async () => {
    const file = `${study.path}/${FINDINGS_AREA}/${id}.md`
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
      withFront(document, findingBody(headline, input.narrative ?? '')),
    )
    await changeOrder(workspace, study.path, (order) => [
      ...order.filter((each) => each !== id),
      id,
    ])
  })
  return readFinding(workspace, id)
}

export async function updateFinding(
  workspace: Workspace,
  id: string,
  patch: FindingInput,
): Promise<FindingRecord> {
  const { study, file } = await locateFinding(workspace, id)
  await serially(workspace, async () => {
    const { front, body } = splitSummary(await workspace.readFile(file))
    const document = openFront(front, file, FindingError)
    const now = frontMap(front)
    const held = { tags: textsOf(now.tags), questions: textsOf(now.questions) }
    setFinding(document, await checkFindingInput(workspace, study, patch, held))
    await workspace.writeFile(file, withFront(document, changedBody(body, patch)))
  })
  return readFinding(workspace, id)
}

function changedBody(body: string, { headline, narrative }: FindingInput): string {
  if (headline === undefined && narrative === undefined) return body
  const now = splitFindingBody(body)
  return findingBody(
    headline === undefined ? now.headline || 'Untitled finding' : checkHeadline(headline),
    narrative ?? now.narrative,
  )
}

/** Puts a Finding at a place in the order shown, from 0; past the end means last. */
export async function moveFinding(
  workspace: Workspace,
  id: string,
  position: number,
): Promise<SynthesisRecord> {
  const { study, id: own } = await locateFinding(workspace, id)
  if (!Number.isInteger(position) || position < 0)
    throw new FindingError('A position is a whole number from 0.')
  await serially(workspace, async () => {
    const findings = await studyFindings(workspace, study.path)
    await changeOrder(workspace, study.path, (stored) => {
      const order = inOrder(findings, stored).map(({ id }) => id)
      return order.filter((each) => each !== own).toSpliced(position, 0, own)
    })
  })
  return readSynthesis(workspace, study.path)
}

export async function deleteFinding(workspace: Workspace, id: string): Promise<void> {
  const { study, file, id: own } = await locateFinding(workspace, id)
  await serially(workspace, async () => {
    await workspace.remove(file)
    await changeOrder(workspace, study.path, (order) => order.filter((each) => each !== own))
  })
}

/** Writes the synthesis's list of Findings, if it changes at all. */
async function changeOrder(
  workspace: Workspace,
  study: string,
  change: (order: string[]) => string[],
): Promise<void> {
  const synthesis = await synthesisDoc(workspace, study)
  const order = orderOf(synthesis)
  const changed = change(order)
  if (changed.length === order.length && changed.every((id, index) => id === order[index])) return
  setFields(synthesis.document, { findings: changed })
  await workspace.writeFile(synthesis.file, withFront(synthesis.document, synthesis.body))
}

export async function writeKeyTakeaway(
  workspace: Workspace,
  ref: string,
  text: string,
): Promise<SynthesisRecord> {
  if (typeof text !== 'string') throw new FindingError('The Key takeaway is Markdown text.')
  const study = await findStudy(workspace, ref)
  await serially(workspace, async () => {
    const { file, document } = await synthesisDoc(workspace, study.path)
    if (!topMap(document)!.has('source')) {
      const author = await workspace.researcher()
      setFields(document, { source: 'manual', author, written: today() })
    }
    await workspace.writeFile(file, withFront(document, text))
  })
  return readSynthesis(workspace, study.path)
}
