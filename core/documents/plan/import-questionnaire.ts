import { readFile } from 'node:fs/promises'
import { insideWorkspace, moveIn, takeOriginal } from '../../kernel/import-source'
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { textOrEmpty } from '../../research/files/read-text'
import { StudyError } from '../../research/model/errors'
import { findStudy } from '../../research/studies/study-file'
import { bareExtension } from '../model/formats'
import { SURVEY_FILE, type SurveyImport, type SurveyImportRequest } from '../model/plan'
import { appended, checkSource, freeFile, importedText, slugOfFile } from './import-plan'
import { deeper, questionnaireMarkdown } from './questionnaire'
import { surveyWritten } from './survey'
import { parseSurvey } from './survey-format'

/** What can't be written again from the survey's text is kept beside it. */
const KEPT = ['docx', 'pdf']

/** Turns a questionnaire written for people into the Study's survey questions. */
export async function importSurveyDoc(
  workspace: Workspace,
  { study: ref, source, existing, move }: SurveyImportRequest,
): Promise<SurveyImport> {
  await findStudy(workspace, ref)
  const file = checkSource(workspace, source, move)
  const markdown = await importedText(file)
  return serially(workspace, async () => {
    // It may have been renamed while the file was read.
    const study = await findStudy(workspace, ref)
    const path = `${study.path}/${SURVEY_FILE}`
    const converted = questionnaireMarkdown(markdown, study.name)
    const isWritten = await surveyWritten(workspace, study.path)
    if (isWritten && !existing)
      throw new StudyError(
        `${study.name} has survey questions already: replace them or add these to their end.`,
      )
    const adds = isWritten && existing === 'append'
    const old = await textOrEmpty(workspace, path)
    const text = adds ? appended(old, deeper(converted)) : converted
    await workspace.writeFile(path, text, { over: old })
    const questions = parseSurvey(converted)
    return {
      path,
      original: await keepOriginal(workspace, study.path, file, move),
      ...(adds && { appended: true }),
      questions: questions.length,
      typed: questions.filter(({ type }) => type !== null).length,
    }
  })
}

async function keepOriginal(
  workspace: Workspace,
  study: string,
  file: string,
  move?: boolean,
): Promise<string | null> {
  const extension = bareExtension(file)
  if (!KEPT.includes(extension)) {
    // Survey questions that lay where they were to go are the file just written.
    if (move && insideWorkspace(workspace, file) !== `${study}/${SURVEY_FILE}`)
      await takeOriginal(workspace, file)
    return null
  }
  const name = slugOfFile(file, 'questionnaire')
  const kept = await freeFile(workspace, `${study}/plan`, name, extension)
  if (move) await moveIn(workspace, insideWorkspace(workspace, file), kept)
  else await workspace.writeFile(kept, await readFile(file))
  return kept
}
