import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { nullIfMissing } from '../../system/null-if-missing'

/** Empty when there is no such file; any other failure to read it is passed on. */
export const textOrEmpty = async (workspace: ReadOnlyWorkspace, path: string): Promise<string> =>
  (await workspace.readFile(path).catch(nullIfMissing)) ?? ''
