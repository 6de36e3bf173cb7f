import { UsageError } from '../core/base/command-line'
import { messageOf } from '../core/base/errors'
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
  const options = { modules: builtInModules, watch: false, dataRoot: defaultDataRoot(env) }
  const workspace = await openWorkspace(root, options).catch((problem: unknown) => {
    throw new UsageError(`Can't open the Workspace at ${root}: ${messageOf(problem)}`)
  })
  try {
    return await work(workspace)
  } finally {
    await workspace.close()
  }
}
