import type { CommandsOf } from '../kernel/model/module'
import type { DocumentCommands } from './model/commands'
import { guideView, setGuideQuestion, startGuide } from './plan/discussion-guide'
import { importPlanDoc } from './plan/import-plan'
import { importSurveyDoc } from './plan/import-questionnaire'
import { giveQuestionIds, startPlan } from './plan/research-questions'
import { editSurveyQuestion, startSurvey, surveyView, surveyWritten } from './plan/survey'
import { detectDrop } from './sorting/detect-drop'
import { listSources, readSource } from './sources/source-record'

/** Documents, the plan and what is imported into them. */
export const documentCommands: Partial<CommandsOf<DocumentCommands>> = {
  listSources,
  readSource,
  detectDrop: (_workspace, paths) => detectDrop(paths),

  giveQuestionIds,
  startPlan,
  importPlanDoc,
  guideView,
  startGuide,
  setGuideQuestion,
  surveyView,
  startSurvey,
  editSurveyQuestion,
  surveyWritten,
  importSurveyDoc,
}
