import { answerRequests } from '../../kernel/helper-process'
import { surveyTasks } from './survey-tasks'
import type { SurveyRequest } from './survey-work'

/** A process that does one piece of `surveyWork` after another. */
answerRequests(({ task, args }: SurveyRequest) =>
  (surveyTasks[task] as (...args: unknown[]) => unknown)(...args),
)
