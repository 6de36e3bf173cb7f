import { FAILED, USAGE, UsageError } from '../core/base/command-line'
import { messageOf } from '../core/base/errors'
import type { CliIo } from '../core/kernel/model/module'

/** A command's exit code; what went wrong is said in its error's words. */
export async function answering(
  { err }: Pick<CliIo, 'err'>,
  work: () => Promise<number>,
): Promise<number> {
  try {
    return await work()
  } catch (problem) {
    err(messageOf(problem))
    return problem instanceof UsageError ? USAGE : FAILED
  }
}
