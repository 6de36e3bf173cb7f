import { resolve } from 'node:path'
import { FAILED, UsageError } from '../../core/base/command-line'
import { runMergeDriver } from '../../core/sharing/git/merge-driver'
import type { Typed } from '../environment'

/** Git runs it for every file that both sides changed; whatever fails is a conflict to git. */
export async function answerMergeDriver({ args, cwd }: Typed): Promise<number> {
  const [base, ours, theirs, path] = args
  if (!base || !ours || !theirs || !path)
    throw new UsageError(
      'Usage: quillmoor merge-driver <base> <ours> <theirs> <path> (git runs it; the app sets it up).',
    )
  const file = (name: string) => resolve(cwd, name)
  return runMergeDriver(file(base), file(ours), file(theirs), path).catch(() => FAILED)
}
