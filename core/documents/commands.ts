import type { CommandsOf } from '../kernel/model/module'
import type { DocumentCommands } from './model/commands'
import { giveQuestionIds, startPlan } from './plan/research-questions'
import { listSources, readSource } from './sources/source-record'

/** Documents, the plan and what is imported into them. */
export const documentCommands: Partial<CommandsOf<DocumentCommands>> = {
  listSources,
  readSource,
  giveQuestionIds,
  startPlan,
}
