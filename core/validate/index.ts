import type { Validator } from '../kernel/model/module'
import { isConflictCopy } from '../records/model/copy-names'
import { analysisValidators } from './analysis'
import { boardViewValidator } from './board-view'
import { brandPreset } from './brand'
import { codebookFile } from './codebook'
import { datasetValidators } from './dataset'
import { documentFile } from './document'
import { findingFile } from './finding'
import { formerHighlights } from './former-highlights'
import { insightFile } from './insight'
import { notesFile } from './notes'
import { discussionGuide, surveyQuestions } from './plan-files'
import { reportValidator } from './report'
import { sessionFile } from './session'
import { studyFile } from './study'
import { summaryFile } from './summary'
import { synthesisFile } from './synthesis'
import { transcriptFile } from './transcript'

/**
 * One for each kind of research file. An error says that a file breaks a rule
 * the app relies on; a warning, that something is missing or stale.
 */
const ofRecords: Validator[] = [
  studyFile,
  codebookFile,
  sessionFile,
  transcriptFile,
  summaryFile,
  findingFile,
  synthesisFile,
  reportValidator,
  brandPreset,
  insightFile,
  boardViewValidator,
  documentFile,
  notesFile,
  discussionGuide,
  surveyQuestions,
  formerHighlights,
  ...datasetValidators,
  ...analysisValidators,
]

/** A drive's copy is no record until it is merged: told of ids used twice, an agent would renumber it. */
export const validators: Validator[] = ofRecords.map((validator) => ({
  ...validator,
  matches: (path) => !isConflictCopy(path) && validator.matches(path),
}))
