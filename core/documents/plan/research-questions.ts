import { comparePlain, plainName } from '../../base/text'
import type { ReadOnlyWorkspace, Workspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile, sharedInPass } from '../../kernel/parsed-files'
import { serially } from '../../kernel/serially'
import { withoutCopies } from '../../records/model/copy-names'
import { PLAN_STARTER } from '../../records/model/plan-starter'
import { findStudy, listStudies } from '../../records/studies/list-studies'
import { shortHash } from '../../system/hash'
import { setLineId, splitLines } from '../model/markdown-lines'
import { GUIDE_FILE, type ResearchQuestion } from '../model/plan'
import { type FoundQuestion, scan } from '../model/scan-questions'
import { SURVEY_FILE } from '../model/survey'

interface Resolved extends FoundQuestion {
  id: string
  /** The ID stands in the document. */
  pinned: boolean
}

/** Too common to tell questions apart. */
const FILLERS = new Set(
  'a an and are as at be been by can could did do does for from has have how i if in into is it its may me might my no not of on or our should so than that the their them then these they this those to under was we were what when where which who whom whose why will with would you your'.split(
    ' ',
  ),
)

/**
 * Makes IDs that say what a question is about, the same ones on each machine; each becomes one of
 * those taken. Two people may each add a question that begins like the other's.
 */
function idMaker(taken: Set<string>): (text: string) => string {
  /** The next number for questions in the same words. */
  const numbers = new Map<string, number>()
  return (text) => {
    const words = plainName(text)
      .split('-')
      .filter((word) => word && !FILLERS.has(word))
    const sign = shortHash(text.normalize('NFC')).slice(0, 4)
    const base = `rq-${words.slice(0, 3).join('-') || 'question'}-${sign}`
    const idAt = (n: number) => (n === 1 ? base : `${base}-${n}`)
    let n = numbers.get(base) ?? 1
    while (taken.has(idAt(n))) n++
    numbers.set(base, n + 1)
    taken.add(idAt(n))
    return idAt(n)
  }
}

/**
 * Gives every question of a Study's plan documents an ID of its own; null for a dropped copy. Of those
 * with the same ID the first keeps it, but `plan`, the number of the Study's own plan, comes before all:
 * `plan-backup.md` sorts above `plan.md`.
 */
function resolve(docs: readonly (readonly FoundQuestion[])[], plan = 0): (Resolved | null)[][] {
  const owners = new Map<string, FoundQuestion>()
  for (const question of [...(docs[plan] ?? []), ...docs.flat()])
    if (question.id && !owners.has(question.id)) owners.set(question.id, question)
  const newId = idMaker(new Set(owners.keys()))
  return docs.map((questions) =>
    questions.map((question) => {
      const { id, text, prefixed } = question
      if (id && owners.get(id) === question) return { ...question, id, pinned: true }
      return prefixed ? null : { ...question, id: newId(text), pinned: false }
    }),
  )
}

/** The questions of one text by itself. */
export const parseResearchQuestions = (markdown: string): { id: string; text: string }[] =>
  resolve([scan(markdown)])
    .flat()
    .flatMap((question) => (question ? [{ id: question.id, text: question.text }] : []))

/** Every Markdown file in the Study's `plan` folder but the guide and the survey, then `plan.md`. */
export const planDocPaths = (workspace: ReadOnlyWorkspace, study: string): Promise<string[]> =>
  sharedInPass(workspace, `plan-docs\0${study}`, async () => {
    const others = [`${study}/${GUIDE_FILE}`, `${study}/${SURVEY_FILE}`]
    const texts = (await workspace.list(`${study}/plan`))
      .filter(({ kind, path }) => kind === 'file' && /\.md$/i.test(path))
      .map(({ path }) => path)
    const paths = withoutCopies(texts)
      .filter((path) => !others.includes(path))
      .sort(comparePlain)
    const former = `${study}/plan.md`
    return (await workspace.exists(former)) ? [...paths, former] : paths
  })

/** The Study's own plan, or null. */
export async function planFile(
  workspace: ReadOnlyWorkspace,
  study: string,
): Promise<string | null> {
  for (const file of [`${study}/plan/plan.md`, `${study}/plan.md`])
    if (await workspace.exists(file)) return file
  return null
}

/** Where the Study's own plan stands among its plan documents; -1 without one. */
const planPlace = async (workspace: ReadOnlyWorkspace, study: string, files: readonly string[]) =>
  files.indexOf((await planFile(workspace, study)) ?? '')

const questionsOf: Parser<readonly FoundQuestion[]> = { name: 'research-questions', parse: scan }

/** A document that can't be read counts as empty. */
async function resolvedQuestions(workspace: ReadOnlyWorkspace, study: string) {
  const files = await planDocPaths(workspace, study)
  const docs = await Promise.all(
    files.map(async (file) => (await parsedFile(workspace, file, questionsOf)) ?? []),
  )
  const plan = await planPlace(workspace, study, files)
  return resolve(docs, plan).map((questions, index) => ({ file: files[index]!, questions }))
}

/** A Study's research questions in the order of its plan. Those without an ID show the one they'll get. */
export const readResearchQuestions = (
  workspace: ReadOnlyWorkspace,
  study: string,
): Promise<ResearchQuestion[]> =>
  sharedInPass(workspace, `research-questions\0${study}`, async () => {
    const docs = await resolvedQuestions(workspace, study)
    return docs
      .flatMap(({ file, questions }) =>
        questions.flatMap((question) =>
          question ? [{ id: question.id, text: question.text, file }] : [],
        ),
      )
      .map(({ id, text, file }, index) => ({ id, text, label: `RQ ${index + 1}`, file }))
  })

/**
 * Writes the IDs of new questions beside them, and says how many. They belong to the
 * change that brought the questions: undoing it takes both.
 */
export async function pinResearchQuestions(workspace: Workspace, study: string): Promise<number> {
  const docs = await resolvedQuestions(workspace, study)
  if (docs.every(({ questions }) => questions.every((each) => !each || each.pinned))) return 0
  return serially(workspace, async () => {
    const files = await planDocPaths(workspace, study)
    // Their lines are counted in the very texts that are written over.
    const texts = await Promise.all(files.map((file) => workspace.readFile(file).catch(() => '')))
    const plan = await planPlace(workspace, study, files)
    let pinned = 0
    for (const [index, questions] of resolve(texts.map(scan), plan).entries()) {
      const unpinned = questions.filter((question) => question && !question.pinned)
      if (unpinned.length === 0) continue
      const [file, text] = [files[index]!, texts[index]!]
      const lines = splitLines(text)
      for (const question of unpinned)
        lines[question!.line] = setLineId(lines[question!.line]!, question!.id)
      await workspace.history.completing(file, () =>
        workspace.writeFile(file, lines.join('\n'), { over: text }),
      )
      pinned += unpinned.length
    }
    return pinned
  })
}

/** Of one Study, or of all. */
export async function giveQuestionIds(
  workspace: Workspace,
  ref?: string,
): Promise<{ pinned: number }> {
  const studies = ref ? [await findStudy(workspace, ref)] : await listStudies(workspace)
  let pinned = 0
  for (const { path } of studies) pinned += await pinResearchQuestions(workspace, path)
  return { pinned }
}

/** The Study's plan, made from the starter when there is none. */
export async function startPlan(workspace: Workspace, ref: string): Promise<{ file: string }> {
  const { name, path } = await findStudy(workspace, ref)
  const existing = await planFile(workspace, path)
  if (existing) return { file: existing }
  const file = `${path}/plan/plan.md`
  await workspace.createFile(file, PLAN_STARTER(name))
  return { file }
}
