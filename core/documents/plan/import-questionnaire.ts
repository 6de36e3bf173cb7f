/*
 * Converts a questionnaire document to survey Markdown and writes it to the Study's survey file,
 * as its whole content or after what is there. The source is checked and read first; whatever
 * depends on the survey's present state runs inside `serially`. The source file itself is dealt
 * with last, once the survey is written.
 */
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { bareExtension } from '../../reading/model/formats'
import { textOrEmpty } from '../../records/files/read-text'
import { StudyError } from '../../records/model/errors'
import { findStudy } from '../../records/studies/list-studies'
import { readFile } from '../../system/read-file'
import { deeper } from '../model/markdown-lines'
import { SURVEY_FILE, type SurveyImport, type SurveyImportRequest } from '../model/survey'
import {
  appended,
  checkPlanSource,
  freeFile,
  isKeptAsFile,
  type PlanSource,
  planTextOf,
  slugOfFile,
  takeIn,
} from './import-plan'
import { questionnaireMarkdown } from './questionnaire'
import { surveyWritten } from './survey'
import { parseSurvey } from './survey-format'

/** Turns a questionnaire written for people into the Study's survey questions. */
export async function importSurveyDoc(
  workspace: Workspace,
  { study: ref, source, existing, move }: SurveyImportRequest,
): Promise<SurveyImport> {
  // An unknown Study is refused here, before the source is read.
  await findStudy(workspace, ref)
  const original = checkPlanSource(workspace, source, move)
  const markdown = await planTextOf(original.file)
  return serially(workspace, async () => {
    // It may have been renamed while the file was read.
    const study = await findStudy(workspace, ref)
    const path = `${study.path}/${SURVEY_FILE}`
    const converted = questionnaireMarkdown(markdown, study.name)
    const old = await textOrEmpty(workspace, path) // first, or questions written meanwhile go unseen
    const isWritten = await surveyWritten(workspace, study.path)
    if (isWritten && !existing)
      throw new StudyError(
        `${study.name} has survey questions already: replace them or add these to their end.`,
      )
    const adds = isWritten && existing === 'append'
    // Added questions go one heading level down: `### Why?` becomes `#### Why?` below the earlier
    // survey.
    const text = adds ? appended(old, deeper(converted)) : converted
    await workspace.writeFile(path, text, { over: old })
    // Counts come from the converted text alone, so after an append they cover the added questions
    // and not the earlier ones.
    const questions = parseSurvey(converted)
    return {
      path,
      original: await keepOriginal(workspace, study.path, original, move),
      ...(adds && { appended: true }),
      questions: questions.length,
      typed: questions.filter(({ type }) => type !== null).length,
    }
  })
}

/** Where the Word or PDF file is kept, if it is one. */
async function keepOriginal(
  workspace: Workspace,
  study: string,
  original: PlanSource,
  move?: boolean,
): Promise<string | null> {
  const { file } = original
  if (move) return takeIn(workspace, study, original, `${study}/${SURVEY_FILE}`, 'questionnaire')
  // A plain text source such as `Survey.txt` gives null: its words are in the survey already, so
  // no copy is made.
  if (!isKeptAsFile(file)) return null
  const name = slugOfFile(file, 'questionnaire')
  const kept = await freeFile(workspace, `${study}/plan`, name, bareExtension(file))
  await workspace.writeFile(kept, await readFile(file))
  return kept
}
