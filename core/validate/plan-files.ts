/*
 * Warns of headings in a Study's discussion guide and survey that the plan or the survey format
 * doesn't bear out. Both validators parse their file into items with a line, a research question
 * and a name, and `checkServed` compares the questions with those in the plan. The survey then
 * goes through its questions again for their types. Parsed lines count from 0 and reported lines
 * from 1, hence the `+ 1` wherever one is passed on. What is found here is a warning, not an
 * error.
 */
import { GUIDE_FILE } from '../documents/model/plan'
import { SURVEY_FILE, type SurveyQuestion } from '../documents/model/survey'
import { parseGuideSections } from '../documents/plan/guide-format'
import { readResearchQuestions } from '../documents/plan/research-questions'
import { parseSurvey } from '../documents/plan/survey-format'
import type { FileCheck, Validator } from '../kernel/model/module'
import { studyOfPath } from '../records/model/paths'
import { liesAt } from './record'

const TYPES = 'single choice, multiple choice, scale 1–5 (1 = …, 5 = …) or open'

/** A heading that serves a research question which the plan no longer has. */
async function checkServed(
  { ws, path, warning }: FileCheck,
  items: readonly { line: number; question: string | null; called: string }[],
): Promise<void> {
  // Read once for the whole file, however many headings it has.
  const questions = await readResearchQuestions(ws, studyOfPath(path))
  // A heading that names no question has null here and is passed over. Only an id that is named
  // but not in the plan is told.
  for (const { line, question, called } of items)
    if (question !== null && !questions.some(({ id }) => id === question))
      warning(
        `${called} serves ${question}, which is not a research question in this Study's plan.`,
        {
          line: line + 1,
          fix: 'Put the `<!-- rq-… -->` of a question from `quillmoor questions <study>` at the end of the heading, or remove it.',
        },
      )
}

export const discussionGuide: Validator = {
  id: 'research.guide',
  matches: liesAt(`studies/*/${GUIDE_FILE}`),
  check: (file) =>
    checkServed(
      file,
      parseGuideSections(file.text).map(({ line, question, title }) => ({
        line,
        question,
        called: `Section “${title}”`,
      })),
    ),
}

export const surveyQuestions: Validator = {
  id: 'research.survey',
  matches: liesAt(`studies/*/${SURVEY_FILE}`),
  async check(file) {
    const questions = parseSurvey(file.text)
    await checkServed(
      file,
      questions.map(({ line, question, text }) => ({
        line,
        question,
        called: `Question “${text}”`,
      })),
    )
    for (const question of questions) {
      // A question without a problem gives null, and the empty list in its place leaves `problem`
      // undefined, so nothing is told.
      const [problem, fix] = typeProblem(question) ?? []
      if (problem) file.warning(problem, { line: question.line + 1, fix })
    }
  },
}

/**
 * Gives the first problem only. The order matters: a missing line comes before an unknown type,
 * and the rules after them rely on a type that was read.
 */
function typeProblem(question: SurveyQuestion): [problem: string, fix: string] | null {
  const { text, type, typeText, scale, options } = question
  if (typeText === null)
    return [`Question “${text}” has no \`Type:\` line.`, `Add one below the heading: ${TYPES}.`]
  // Here a `Type:` line is there but its words mean no known type, as with “dropdown”.
  if (type === null)
    return [
      `Question “${text}” has a type Quillmoor doesn't read: “${typeText}”.`,
      `Write ${TYPES}.`,
    ]
  // The lower end must be below the upper one, so a scale from 5 to 1, one with equal ends and one
  // with no ends get the same message.
  if (type === 'scale' && !(scale && scale.min < scale.max))
    return [
      `Scale question “${text}” has no range.`,
      'Write it as `Type: scale 1–5 (1 = …, 5 = …)`.',
    ]
  // Two options are the least that makes a choice. The message tells one option from none.
  if ((type === 'single' || type === 'multiple') && options.length < 2)
    return [
      `Choice question “${text}” has ${options.length === 1 ? 'one answer option' : 'no answer options'}.`,
      'List its options below the `Type:` line, one `- ` item each.',
    ]
  // Reached by open questions, which need nothing more, and by scales and choices that are
  // complete.
  return null
}
