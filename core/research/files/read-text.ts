import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'

/** Empty when there is no such file; any other failure to read it is passed on. */
export async function textOrEmpty(workspace: ReadOnlyWorkspace, path: string): Promise<string> {
  return (await workspace.exists(path)) ? workspace.readFile(path) : ''
}
