import { existsSync } from 'node:fs'
import { realpath } from 'node:fs/promises'
import { resolve } from 'node:path'
import { USAGE, UsageError } from '../../core/base/command-line'
import { findRoot } from '../../core/kernel/find-root'
import { isTakenInside } from '../../core/kernel/inside'
import type { ValidationResult } from '../../core/kernel/model/issues'
import type { Workspace } from '../../core/kernel/model/workspace'
import { readPass } from '../../core/kernel/parsed-files'
import { readingOnly } from '../../core/kernel/reading-only'
import { defaultDataRoot } from '../../core/kernel/state-folder'
import { validate } from '../../core/kernel/validation'
import { MANIFEST } from '../../core/kernel/workspace-path'
import { REPORT_PATH } from '../../core/records/files/list-reports'
import { validators } from '../../core/validate'
import { issueText } from '../commands/validate'
import type { Typed } from '../environment'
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
  const { issues } = await checked(root, path, typed)
  if (!issues.some(({ severity }) => severity === 'error')) return 0
  err(`quillmoor validate found problems in ${path}; fix them before continuing:`)
  for (const issue of issues) err(issueText(issue))
  return USAGE
}

/**
 * The agent waits for it after each edit. Opening the Workspace, with all that research adds, would
 * take longer than the check.
 */
async function checked(root: string, path: string, typed: Typed): Promise<ValidationResult> {
  const inWhole = async <T>(work: (workspace: Workspace) => Promise<T>) =>
    (await import('../open-here')).openHere(root, typed, work)
  // In the layout of the app's former name, until it is opened; and a report is drawn for its check.
  const needsWhole = !(await isTakenInside(root, MANIFEST)) || REPORT_PATH.test(path)
  if (needsWhole) return inWhole((workspace) => workspace.validate([path]))
  const here = await realpath(root)
  const workspace = { root: here, dataRoot: defaultDataRoot(typed.env), ...readingOnly(here) }
  const whole = () => Promise.reject(new Error(`Checked without its Workspace: ${path}`))
  return readPass(workspace, () => validate(workspace, { validators, whole }, [path]))
}
