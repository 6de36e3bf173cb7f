import { formatBytes } from '../base/text'
import { JobCancelledError } from '../kernel/model/errors'
import type { JobContext } from '../kernel/model/jobs'
import { isDiskFull, outOfDisk } from './media/disk-space'

/** The pure types know only part of a signal; the runner's is a real one. */
export const signalOf = (context: Pick<JobContext, 'signal'>): AbortSignal =>
  context.signal as AbortSignal

/** What a job fails with after `problem`: cancelling and a full disk come up as many things. */
export function jobFailure(context: Pick<JobContext, 'signal'>, problem: unknown): unknown {
  if (context.signal.aborted) return new JobCancelledError()
  return isDiskFull(problem) ? outOfDisk(undefined, problem) : problem
}

/** `12 MB of 150 MB`. */
export const bytesDone = (done: number, total: number): string =>
  `${formatBytes(done)} of ${formatBytes(total)}`
