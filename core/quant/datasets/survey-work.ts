import { basename } from '../../base/text'
import { helperProcess, TooLargeError } from '../../kernel/helper-process'
import { isQuick } from '../../reading/convert/in-background'
import { AnalysisError, DatasetError } from '../../records/model/errors'
import type { SurveyTasks } from './survey-tasks'

type Task = keyof SurveyTasks

export interface SurveyRequest {
  task: Task
  args: unknown[]
}

const helper = helperProcess<SurveyRequest>('survey-worker', { AnalysisError, DatasetError })

/** Reads and counts without holding up the window: beside it, unless the file is small. */
export async function surveyWork<Name extends Task>(
  task: Name,
  ...args: Parameters<SurveyTasks[Name]>
): Promise<Awaited<ReturnType<SurveyTasks[Name]>>> {
  type Result = Awaited<ReturnType<SurveyTasks[Name]>>
  const [file] = args
  if (!helper || typeof file !== 'string' || (await isQuick(file))) {
    const { surveyTasks } = await import('./survey-tasks')
    const work = surveyTasks[task] as (...args: unknown[]) => Promise<Result>
    return work(...args)
  }
  const result = await helper({ task, args }).catch((problem: unknown) => {
    if (!(problem instanceof TooLargeError)) throw problem
    throw new DatasetError(`${basename(file)} is too large for this app to read.`)
  })
  return result as Result
}
