/*
 * Writes a new report.md into a folder of its own under the Study, filled from its synthesis.
 * createReport reads the synthesis, picks a folder name, writes the text and returns where it is.
 * starterReport builds that text from blocks: front matter first, then sections parted by ---
 * lines, in which records stand as [[id]] references.
 */
import { freeName } from '../base/text'
import { today } from '../base/time'
import type { Workspace } from '../kernel/model/workspace'
import { REPORT_FILE, REPORTS_AREA } from '../records/files/list-reports'
import type { FindingRecord, SynthesisRecord } from '../records/model/synthesis-records'
import { readSynthesis } from '../research/synthesis/synthesis-file'
import type { ReportEntry } from './model/commands'

/** They stand in a new report until somebody has written what they ask for. */
export const TAKEAWAY_STARTER = 'The Key takeaway, in a few sentences.'
/**
 * Stands under "Also found", which only appears when the Study has questions and some Finding
 * belongs to none of them.
 */
export const BEYOND_STARTER = 'What we learned beyond the research questions.'

/** A new report that holds what the synthesis says so far, for the researcher to go on from. */
export async function createReport(
  workspace: Workspace,
  ref: string,
): Promise<Pick<ReportEntry, 'path' | 'folder' | 'title'>> {
  const synthesis = await readSynthesis(workspace, ref)
  const { name: title, path: study } = synthesis.study
  const area = `${study}/${REPORTS_AREA}`
  // The names already in the folder go to freeName, so this listing has to come before the path is
  // built.
  const taken = (await workspace.list(area)).map(({ name }) => name)
  const folder = `${area}/${freeName('report', taken)}`
  const path = `${folder}/${REPORT_FILE}`
  await workspace.createFile(path, starterReport(synthesis))
  return { path, folder, title }
}

const section = (...blocks: string[]): string => blocks.join('\n\n')
const findingSection = ({ id, headline }: FindingRecord): string =>
  section(`## ${headline || 'Finding'}`, `[[${id}]]`)

/** A chapter for each research question that some Finding answers, with the Findings at home there. */
function starterReport({ study, keyTakeaway, questions, findings }: SynthesisRecord): string {
  // A Finding gets one home, the first question in the order of the questions, not of its own
  // list. With questions A, B and a Finding that names B, A, it stands under A; B still opens a
  // chapter, without it.
  const homeOf = (finding: FindingRecord) =>
    questions.find(({ id }) => finding.questions.includes(id))?.id
  const answered = questions.filter(({ id }) =>
    findings.some((finding) => finding.questions.includes(id)),
  )
  const open = questions.filter((question) => !answered.includes(question))
  // Without any questions every Finding lands here, and they follow the takeaway with no "Also
  // found" above them.
  const homeless = findings.filter((finding) => !homeOf(finding))
  const sections = [
    section('## What we found', keyTakeaway || TAKEAWAY_STARTER),
    ...(questions.length > 0
      ? [section('## What we wanted to know', `[[${questions.map(({ id }) => id).join(' ')}]]`)]
      : []),
    ...answered.flatMap(({ id }) => [
      `[[${id}]]`,
      ...findings.filter((finding) => homeOf(finding) === id).map(findingSection),
    ]),
    ...(questions.length > 0 && homeless.length > 0
      ? [section('## Also found', BEYOND_STARTER)]
      : []),
    ...homeless.map(findingSection),
    ...(open.length > 0
      ? [section('## What we could not answer yet', ...open.map(({ id }) => `[[${id}]]`))]
      : []),
  ]
  // JSON.stringify quotes the name, so a colon or a quote mark in it can't break the front matter.
  const front = `---\ntitle: ${JSON.stringify(study.name)}\nform: document\ndate: ${today()}\n---`
  return `${section(front, sections.join('\n\n---\n\n'))}\n`
}
