/*
 * Prints the next step for the Study that was typed, or without one when nothing was.
 */
import { positional } from '../../base/command-line'
import { withoutBreaks } from '../../base/text'
import type { CliCommand } from '../../kernel/model/module'
import { readPass } from '../../kernel/parsed-files'
import { plainPath } from '../../kernel/workspace-path'
import { nextStepLines } from '../overview/next-step-lines'
import { studyTyped } from './records'

export const runNext: CliCommand['run'] = async (workspace, args, { out }) => {
  const [typed] = positional(args)
  // What studyTyped can't resolve is tried as a path instead of ending in an error. Nothing typed
  // leaves this undefined.
  const ref = typed && (await studyTyped(workspace, typed).catch(() => plainPath(workspace, typed)))
  for (const line of await readPass(workspace, () => nextStepLines(workspace, ref)))
    out(withoutBreaks(line))
  return 0
}
