import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { StudyError } from '../../records/model/errors'
import {
  isScale,
  SCALE_PROBLEM,
  type Scale,
  SURVEY_FILE,
  type SurveyQuestion,
  type SurveyQuestionEdit,
  type SurveyView,
} from '../model/plan'
import { checkServed, readPlanText, startPlanFile, uncovered } from './plan-files'
import { shownItem } from './shown-item'
import { editSurvey } from './survey-edit'
import { parseSurvey, SURVEY_STARTER } from './survey-format'

export async function surveyView(workspace: Workspace, ref: string): Promise<SurveyView> {
  const plan = await readPlanText(workspace, ref, SURVEY_FILE)
  const questions = parseSurvey(plan.text)
  const { study, file, questions: researchQuestions } = plan
  return { study, file, questions, researchQuestions, uncovered: uncovered(plan, questions) }
}

export const startSurvey = (workspace: Workspace, ref: string): Promise<{ file: string }> =>
  startPlanFile(workspace, ref, SURVEY_FILE, SURVEY_STARTER)

/** Whether somebody wrote survey questions, which an import would replace. */
export async function surveyWritten(workspace: Workspace, ref: string): Promise<boolean> {
  const { study, text } = await readPlanText(workspace, ref, SURVEY_FILE)
  return text.trim() !== '' && text !== SURVEY_STARTER(study.name)
}

function checkType(type: unknown): void {
  if (!['single', 'multiple', 'scale', 'open'].includes(type as string))
    throw new StudyError(`“${type}” is not a question type: single, multiple, scale or open.`)
}

function checkScale(scale: Scale): void {
  if (!isScale(scale)) throw new StudyError(SCALE_PROBLEM)
}

export const editSurveyQuestion = (
  workspace: Workspace,
  request: SurveyQuestionEdit,
): Promise<{ file: string; questions: SurveyQuestion[] }> =>
  serially(workspace, async () => {
    const plan = await readPlanText(workspace, request.study, SURVEY_FILE)
    const { file, text, study } = plan
    const { type, scale, options } = request
    if (!file) throw new StudyError(`${study.name} has no survey questions yet.`)
    if (request.question !== undefined) checkServed(plan, request.question)
    if (type !== undefined) checkType(type)
    if (scale) checkScale(scale)

    const questions = parseSurvey(text)
    const shown = { line: request.line, title: request.text }
    const found = shownItem(questions, (each) => each.text, shown)
    if (found === 'several')
      throw new StudyError(
        `The survey changed: show it again and edit “${request.text}” once more.`,
      )
    if (found === 'none')
      throw new StudyError(`The survey has no question “${request.text}” any more.`)

    const question = request.question === found.question ? undefined : request.question
    const changed = editSurvey(text, found.line, { options, type, scale, question })
    if (changed === text) return { file, questions }
    await workspace.writeFile(file, changed, { over: text })
    return { file, questions: parseSurvey(changed) }
  })
