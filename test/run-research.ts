import type { Workspace } from '../core/kernel/model/workspace'
import type { ResearchModuleCommands } from '../core/records/model/commands'

/** A research command as the page gives it: through `run`, as one History entry. */
export const runResearch = <Name extends keyof ResearchModuleCommands>(
  workspace: Workspace,
  name: Name,
  ...args: Parameters<ResearchModuleCommands[Name]>
): Promise<ReturnType<ResearchModuleCommands[Name]>> =>
  workspace.run('research', name, ...args) as Promise<ReturnType<ResearchModuleCommands[Name]>>

/** What a refused command tells the researcher. */
export const refusal = (command: Promise<unknown>): Promise<string> =>
  command.then(
    (result) => `not refused: ${JSON.stringify(result)}`,
    (problem: Error) => problem.message,
  )
