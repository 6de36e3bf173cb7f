import { answerRequests } from '../../kernel/helper-process'
import { mergeTasks } from './merge-tasks'
import type { MergeRequest } from './merge-work'

/** A process that does one piece of `mergeWork` after another. */
answerRequests(({ task, args }: MergeRequest) =>
  (mergeTasks[task] as (...args: unknown[]) => unknown)(...args),
)
