/*
 * Hands the survey tasks to a helper process, loading their module only when `tasks` is called.
 */
import { helperProcess } from '../../kernel/helper-process'
import { isQuick, tooLarge } from '../../reading/convert/in-background'
import { AnalysisError, DatasetError } from '../../records/model/errors'

/** Reads and counts without holding up the window. */
export const surveyWork = helperProcess('survey-worker', {
  tasks: async () => (await import('./survey-tasks')).surveyTasks,
  // Relies on each task's first argument being its file's path.
  isQuick: ([file]) => isQuick(file as string),
  errors: { AnalysisError, DatasetError },
  tooLarge,
})
