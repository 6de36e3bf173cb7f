/*
 * Shows, starts and edits the survey of a Study, which is one Markdown file among its plan
 * documents. Nothing is kept between calls: each reads the text anew and parses it. An edit goes
 * from the request's checks to finding the question, joining the changes, and writing the text
 * with that one section changed.
 */
import { asChoice, asFields, asIds, asProse, type Ways } from '../../base/join/join-fields'
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { StudyError } from '../../records/model/errors'
import { joinedFields } from '../../records/model/joined-fields'
import {
  isScale,
  SCALE_PROBLEM,
  type Scale,
  SURVEY_FILE,
  type SurveyContent,
  type SurveyFields,
  type SurveyQuestion,
  type SurveyQuestionEdit,
} from '../model/survey'
import { checkServed, readPlanText, startPlanFile, uncovered } from './plan-files'
import { shownItem } from './shown-item'
import { editSurvey } from './survey-edit'
import { parseSurvey } from './survey-format'

export async function surveyView(workspace: Workspace, ref: string): Promise<SurveyContent> {
  const plan = await readPlanText(workspace, ref, SURVEY_FILE)
  const questions = parseSurvey(plan.text)
  const { study, file, questions: researchQuestions } = plan
  return { study, file, questions, researchQuestions, uncovered: uncovered(plan, questions) }
}

/**
 * Must stay readable by parseSurvey. surveyWritten compares with this text, so after a change
 * here, surveys started with the former wording count as written even if nobody touched them.
 */
export const SURVEY_STARTER = (study: string): string => `# ${study}: survey questions

<!-- One section per question: the question as its heading, then its Type and answer options. Set the research question each serves beside the editor. -->

## Screening

### Which best describes your role?

Type: single choice

- Admin
- Team member
- Something else

## Questions

### How easy or hard was it to set up your team?

Type: scale 1–5 (1 = Very hard, 5 = Very easy)

### What, if anything, got in the way?

Type: open
`

export const startSurvey = (workspace: Workspace, ref: string): Promise<{ file: string }> =>
  startPlanFile(workspace, ref, SURVEY_FILE, SURVEY_STARTER)

/** Whether somebody wrote survey questions, which an import would replace. */
export async function surveyWritten(workspace: Workspace, ref: string): Promise<boolean> {
  // The comparison is exact: a single blank added to the starter makes it count as written. A file
  // with nothing but blanks doesn't.
  const { study, text } = await readPlanText(workspace, ref, SURVEY_FILE)
  return text.trim() !== '' && text !== SURVEY_STARTER(study.name)
}

/**
 * Null is refused too: a type can be left out of a request or replaced, but not cleared.
 */
function checkType(type: unknown): void {
  if (!['single', 'multiple', 'scale', 'open'].includes(type as string))
    throw new StudyError(`“${type}” is not a question type: single, multiple, scale or open.`)
}

function checkScale(scale: Scale): void {
  if (!isScale(scale)) throw new StudyError(SCALE_PROBLEM)
}

const SURVEY_WAYS: Ways<SurveyFields> = {
  question: asChoice,
  type: asChoice,
  scale: asFields<Scale>({ min: asChoice, max: asChoice, minLabel: asProse, maxLabel: asProse }),
  options: asIds,
}

/**
 * Reading and writing share one turn of `serially`, so that the text written over is the one the
 * edit was worked out from.
 */
export const editSurveyQuestion = (
  workspace: Workspace,
  request: SurveyQuestionEdit,
  from: SurveyFields = {},
): Promise<{ file: string; questions: SurveyQuestion[] }> =>
  serially(workspace, async () => {
    const plan = await readPlanText(workspace, request.study, SURVEY_FILE)
    const { file, text, study } = plan
    if (!file) throw new StudyError(`${study.name} has no survey questions yet.`)
    if (request.question !== undefined) checkServed(plan, request.question)
    if (request.type !== undefined) checkType(request.type)

    // The line in the request may be out of date, so the question is looked up in the present
    // text.
    const questions = parseSurvey(text)
    const shown = { line: request.line, title: request.text, among: request.among }
    const found = shownItem(questions, (each) => each.text, shown)
    if (found === 'several')
      throw new StudyError(
        `The survey changed: show it again and edit “${request.text}” once more.`,
      )
    if (found === 'none')
      throw new StudyError(`The survey has no question “${request.text}” any more.`)

    const changes = { type: request.type, scale: request.scale, options: request.options }
    const now = { scale: found.scale ?? undefined, options: found.options }
    const { type, scale, options } = joinedFields(SURVEY_WAYS, from, changes, now)
    // Checked after joining, since the joined range is the one that gets written.
    if (scale) checkScale(scale)
    // Undefined leaves the heading as it is, while null clears its ID; an ID that is already there
    // needs no rewriting.
    const question = request.question === found.question ? undefined : request.question
    // Uses the line where the question was found, not the one requested.
    const changed = editSurvey(text, found.line, { options, type, scale, question })
    if (changed === text) return { file, questions }
    await workspace.writeFile(file, changed, { over: text })
    // Parsed again because added or removed lines shift the questions below.
    return { file, questions: parseSurvey(changed) }
  })
