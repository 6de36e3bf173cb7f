import { existsSync } from 'node:fs'
import { resolve } from 'node:path'
import { USAGE, UsageError } from '../../core/base/command-line'
import { findRoot } from '../../core/kernel/find-root'
import { isTakenInside } from '../../core/kernel/inside'
import type { Workspace } from '../../core/kernel/model/workspace'
import { MANIFEST } from '../../core/kernel/workspace-path'
import { checkingModule } from '../../core/validate/checking'
import { issueText } from '../commands/validate'
import type { Typed } from '../environment'
import { openHere } from '../open-here'
import { placeIn } from '../workspace-place'
import { hookPath } from './hook-input'

/** Checks the file that an agent has just written, and hands its problems back to the agent. */
export async function validateHook(typed: Typed): Promise<number> {
  const { folder, cwd, err } = typed
  const file = hookPath(await typed.stdin(), cwd)
  const root = file && (await findRoot(resolve(cwd, folder ?? file)))
  if (!root) return 0
  const path = await placeIn(root, file)
  if (path === null) throw new UsageError(`Outside the Workspace: ${file}`)
  if (!existsSync(file)) return 0
  // In the layout of the app's former name, opening moves what all of research knows of.
  const modules = (await isTakenInside(root, MANIFEST)) ? [checkingModule] : undefined
  const check = (workspace: Workspace) => workspace.validate([path])
  const { issues } = await openHere(root, typed, check, modules)
  if (!issues.some(({ severity }) => severity === 'error')) return 0
  err(`quillmoor validate found problems in ${path}; fix them before continuing:`)
  for (const issue of issues) err(issueText(issue))
  return USAGE
}
