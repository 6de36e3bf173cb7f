import { positional } from '../../base/command-line'
import type { CliCommand } from '../../kernel/model/module'
import { readPass } from '../../kernel/parsed-files'
import { nextStepLines } from '../overview/next-step-lines'

export const run: CliCommand['run'] = async (workspace, args, { out }) => {
  const [ref] = positional(args)
  for (const line of await readPass(workspace, () => nextStepLines(workspace, ref))) out(line)
  return 0
}
