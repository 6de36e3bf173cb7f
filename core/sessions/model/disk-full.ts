import { JobCancelledError } from '../../kernel/model/errors'
import type { JobContext } from '../../kernel/model/jobs'
import { MediaError } from './errors'

export const outOfDisk = (detail = 'The disk is full.', cause?: unknown): MediaError =>
  new MediaError(
    'out-of-disk',
    `Not enough disk space. ${detail} Free up space and try again.`,
    cause === undefined ? undefined : { cause },
  )

export const isDiskFull = (problem: unknown): boolean =>
  (problem as { code?: unknown } | null)?.code === 'ENOSPC'

/** What a job fails with after `problem`: cancelling and a full disk come up as many things. */
export function jobFailure(context: Pick<JobContext, 'signal'>, problem: unknown): unknown {
  if (context.signal.aborted) return new JobCancelledError()
  return isDiskFull(problem) ? outOfDisk(undefined, problem) : problem
}
