import { UsageError } from '../core/base/command-line'
import { messageOf, ReadableError } from '../core/base/errors'
import { builtInModules, openWorkspace } from '../core/index'
import type { Workspace } from '../core/kernel/model/workspace'
import { defaultDataRoot } from '../core/kernel/state-folder'
import type { Environment } from './environment'

/** Opens the Workspace for one command, which reads and writes beside the running app. */
export async function openHere<T>(
  root: string,
  { env }: Environment,
  work: (workspace: Workspace) => Promise<T>,
): Promise<T> {
  const dataRoot = defaultDataRoot(env)
  const options = { modules: builtInModules, watch: false, dataRoot }
  const workspace = await openWorkspace(root, options).catch((problem: unknown) => {
    const why = messageOf(explained(problem, dataRoot))
    throw new UsageError(`Can't open the Workspace at ${root}: ${why}`)
  })
  try {
    return await work(workspace)
  } catch (problem) {
    throw explained(problem, dataRoot)
  } finally {
    await workspace.close()
  }
}

/** Agents often work in a sandbox that lets them write in the Workspace only. */
function explained(problem: unknown, dataRoot: string): unknown {
  const { code = '', path } = problem as NodeJS.ErrnoException
  return ['EACCES', 'EPERM', 'EROFS'].includes(code) && path?.startsWith(dataRoot)
    ? new ReadableError(
        `This shell may not write to ${dataRoot}, where the History is kept.\nAllow it there, or run the command outside the sandbox.`,
      )
    : problem
}
