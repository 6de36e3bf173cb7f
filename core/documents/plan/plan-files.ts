import type { Workspace } from '../../kernel/model/workspace'
import { textOrEmpty } from '../../records/files/read-text'
import { StudyError } from '../../records/model/errors'
import type { StudyName } from '../../records/model/records'
import { findStudy } from '../../records/studies/list-studies'
import { splitLines } from '../model/markdown-lines'
import type { QuestionServed } from '../model/plan'
import { readResearchQuestions } from './research-questions'

/** The discussion guide and the survey: one file each, whose items serve research questions. */
export interface PlanText {
  study: StudyName
  /** Null while the Study has none. */
  file: string | null
  text: string
  questions: QuestionServed[]
}

export async function readPlanText(
  workspace: Workspace,
  ref: string,
  place: string,
): Promise<PlanText> {
  const { id, name, path } = await findStudy(workspace, ref)
  const file = `${path}/${place}`
  const isThere = await workspace.exists(file)
  const questions = await readResearchQuestions(workspace, path)
  return {
    study: { id, name, path },
    file: isThere ? file : null,
    text: isThere ? await textOrEmpty(workspace, file) : '',
    questions: questions.map(({ id: question, label, text }) => ({ id: question, label, text })),
  }
}

/** Research questions that no item serves; none are missed before there is a file. */
export const uncovered = (
  { file, questions }: PlanText,
  items: readonly { question: string | null }[],
): string[] =>
  file === null
    ? []
    : questions.map(({ id }) => id).filter((id) => !items.some(({ question }) => question === id))

export function checkServed({ study, questions }: PlanText, question: unknown): void {
  if (question !== null && !questions.some(({ id }) => id === question))
    throw new StudyError(`${question} is not a research question in ${study.name}'s plan.`)
}

/** Headings, comments and an empty list item are what the starter gives; anything else somebody wrote. */
export const hasProse = (text: string): boolean =>
  text
    .replace(/<!--.*?-->/gs, '')
    .split('\n')
    .some((line) => !/^\s*-?\s*$/.test(line) && !/^#{1,6}(?:\s|$)/.test(line))

/** Whether an import would take somebody's words: an outline of headings has no prose yet. */
export const isBegun = (text: string, starter: string): boolean =>
  hasProse(text) ||
  splitLines(text).some((line) => /^##+\s+\S/.test(line) && !starter.includes(line.trim()))

/** The file, made from its starter when there is none. */
export async function startPlanFile(
  workspace: Workspace,
  ref: string,
  place: string,
  starter: (study: string) => string,
): Promise<{ file: string }> {
  const { name, path } = await findStudy(workspace, ref)
  const file = `${path}/${place}`
  if (!(await workspace.exists(file))) await workspace.createFile(file, starter(name))
  return { file }
}
