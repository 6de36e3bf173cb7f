import { freeName, linesFor, slugify, withoutExtension } from '../../base/text'
import {
  checkImportPath,
  insideWorkspace,
  moveIn,
  refuseLinkOut,
  takeOriginal,
} from '../../kernel/import-source'
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { SourceFormatError } from '../../reading/convert/markdown-text'
import { readSourceFile } from '../../reading/convert/read-source-file'
import { withPipeTables } from '../../reading/convert/web/tables-in-markdown'
import { bareExtension } from '../../reading/model/formats'
import { textOrEmpty } from '../../records/files/read-text'
import { StudyError } from '../../records/model/errors'
import { PLAN_STARTER } from '../../records/model/plan-starter'
import { findStudy } from '../../records/studies/list-studies'
import { fileState } from '../../system/file-state'
import { GUIDE_FILE, type PlanImport, type PlanImportRequest } from '../model/plan'
import { GUIDE_STARTER } from './discussion-guide'
import { withTopicsAsSections } from './guide-tables'
import { plainQuestions } from './plain-questions'
import { isBegun } from './plan-files'
import { withQuestionsApart, withQuestionsTitled, withRowsAsParts } from './question-tables'
import { parseResearchQuestions, pinResearchQuestions } from './research-questions'
import { withTypedHeadings } from './typed-headings'
import { withHeadings } from './unmarked-headings'

/** A file to take in, before it is read. */
export interface PlanSource {
  file: string
  state: string | null
}

/** Where the file is, once it may be taken in. */
export function checkPlanSource(workspace: Workspace, source: string, move?: boolean): PlanSource {
  const file = checkImportPath(source)
  if (move) insideWorkspace(workspace, file)
  return { file, state: fileState(file) }
}

/** The Markdown of a document to take into a Study's plan. */
export async function planTextOf(file: string, isPlan = false): Promise<string> {
  await refuseLinkOut(file)
  try {
    const { markdown } = await readSourceFile(file)
    const text = withPipeTables(markdown)
    return withHeadings(isPlan ? withUnderlined(text) : text)
  } catch (problem) {
    throw problem instanceof SourceFormatError ? new StudyError(problem.message) : problem
  }
}

/** A file name in a folder that nothing has yet. */
export async function freeFile(
  workspace: Workspace,
  folder: string,
  base: string,
  extension = 'md',
): Promise<string> {
  const taken = (await workspace.list(folder)).map(({ name }) => name)
  return `${folder}/${freeName(base, taken, `.${extension}`)}`
}

/** The name of a file as the name of another, or something to call it. */
export const slugOfFile = (file: string, otherwise: string): string =>
  slugify(withoutExtension(file)) || otherwise

/** Below what is there already, an empty line between. */
export const appended = (text: string, added: string): string =>
  text.trimEnd() + linesFor(text, `\n\n${added}`)

/** Headings that signs underline, as some programs write them */
const UNDERLINED = /(?<=^|\n\n)([^\s>|#*+-].{0,100})\n(=|-)\2{2,}[ \t]*(?=\n|$)/g

const withUnderlined = (text: string): string =>
  text.replace(UNDERLINED, (_, title, sign) => `${sign === '=' ? '#' : '##'} ${title}\n`)

function planWithQuestions(read: string): string {
  const ways = [
    read,
    withQuestionsApart(read),
    withQuestionsTitled(read),
    withRowsAsParts(read),
  ].map(plainQuestions)
  return ways.find((plan) => parseResearchQuestions(plan).length > 0) ?? ways[0]!
}

/** Takes a plan or a discussion guide written elsewhere into the Study. */
export async function importPlanDoc(
  workspace: Workspace,
  { study: ref, source, kind, move }: PlanImportRequest,
): Promise<PlanImport> {
  await findStudy(workspace, ref)
  const original = checkPlanSource(workspace, source, move)
  const read = await planTextOf(original.file, kind !== 'guide')
  const text =
    kind === 'guide'
      ? plainQuestions(withTypedHeadings(withTopicsAsSections(read)))
      : planWithQuestions(read)
  return serially(workspace, async () => {
    // It may have been renamed while the file was read.
    const study = await findStudy(workspace, ref)
    const imported =
      kind === 'guide'
        ? await writeGuide(workspace, study.path, text)
        : await writePlan(workspace, study.path, text, slugOfFile(original.file, 'plan'))
    if (move) await takeIn(workspace, study.path, original, imported.path, 'plan')
    // Last: beside a plan document that is taken in, its questions would be copies.
    await pinResearchQuestions(workspace, study.path)
    return imported
  })
}

/** Their text alone was taken over: layout, pictures and comments are in these files only. */
const KEPT = ['docx', 'pdf']

export const isKeptAsFile = (file: string): boolean => KEPT.includes(bareExtension(file))

/**
 * Takes a file of the Workspace, whose text now stands at `written`, out of its
 * old place. A Word or PDF file goes beside the plan and its new path is given.
 */
export async function takeIn(
  workspace: Workspace,
  study: string,
  { file, state }: PlanSource,
  written: string,
  name: string,
): Promise<string | null> {
  const from = insideWorkspace(workspace, file)
  if (isKeptAsFile(file)) {
    const kept = await freeFile(
      workspace,
      `${study}/plan`,
      slugOfFile(file, name),
      bareExtension(file),
    )
    await moveIn(workspace, from, kept)
    return kept
  }
  // What lay where it was to go is the file just written.
  if (from !== written) await takeOriginal(workspace, file, state)
  return null
}

async function writeGuide(workspace: Workspace, study: string, text: string): Promise<PlanImport> {
  const path = `${study}/${GUIDE_FILE}`
  const old = await textOrEmpty(workspace, path)
  const added = isBegun(old, GUIDE_STARTER(''))
  await workspace.writeFile(path, added ? appended(old, text) : text, { over: old })
  return { path, isPlan: false, ...(added && { appended: true }), questions: 0 }
}

async function writePlan(
  workspace: Workspace,
  study: string,
  text: string,
  name: string,
): Promise<PlanImport> {
  const plan = `${study}/plan/plan.md`
  const old = await textOrEmpty(workspace, plan)
  const isPlan = !isBegun(old, PLAN_STARTER(''))
  const path = isPlan ? plan : await freeFile(workspace, `${study}/plan`, name)
  if (isPlan) await workspace.writeFile(path, text, { over: old })
  else await workspace.createFile(path, text)
  return { path, isPlan, questions: parseResearchQuestions(text).length }
}
