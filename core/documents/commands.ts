/*
 * Ties the names in DocumentCommands to the functions that carry them out. Most stand here as they
 * are, because they already take their arguments in the form that CommandsOf asks for; the two for
 * dropped files need a small wrapper.
 */
import type { CommandsOf } from '../kernel/model/module'
import { cancelDetectDrop, detectDrop } from '../reading/sorting/sort-dropped-files'
import type { DocumentCommands } from './model/commands'
import { guideView, setGuideQuestion, startGuide } from './plan/discussion-guide'
import { importPlanDoc } from './plan/import-plan'
import { importSurveyDoc } from './plan/import-questionnaire'
import { giveQuestionIds, startPlan } from './plan/research-questions'
import { editSurveyQuestion, startSurvey, surveyView, surveyWritten } from './plan/survey'
import { checkSourceTranscript, convertSourceToSession } from './sources/convert-to-session'
import { renameSource, setSourceDate, setSourceKind } from './sources/edit-source'
import { importSource, probeSource } from './sources/import-source'
import { listSources, readSource } from './sources/list-sources'

/** Documents, the plan and what is imported into them. */
export const documentCommands: CommandsOf<DocumentCommands> = {
  probeSource,
  importSource,
  listSources,
  readSource,
  renameSource,
  setSourceKind,
  setSourceDate,
  // A command gets one more argument before those that DocumentCommands lists. The sorting has no
  // use for it, so only the paths are passed on.
  detectDrop: (_, paths) => detectDrop(paths),
  // Passes nothing on, whatever it is called with.
  cancelDetectDrop: () => cancelDetectDrop(),
  checkSourceTranscript,
  convertSourceToSession,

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
