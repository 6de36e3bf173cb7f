import type { Workspace } from '../kernel/model/workspace'
import type { ResearchModuleCommands } from './model/commands'

/** A research command as the page gives it: through `run`, as one History entry. */
export const runResearch = <Name extends keyof ResearchModuleCommands>(
  workspace: Workspace,
  name: Name,
  ...args: Parameters<ResearchModuleCommands[Name]>
): Promise<ReturnType<ResearchModuleCommands[Name]>> =>
  workspace.run('research', name, ...args) as Promise<ReturnType<ResearchModuleCommands[Name]>>
