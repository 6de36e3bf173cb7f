import { formatBytes } from '../base/text'
import type { JobContext } from '../kernel/model/jobs'

/** The pure types know only part of a signal; the runner's is a real one. */
export const signalOf = (context: Pick<JobContext, 'signal'>): AbortSignal =>
  context.signal as AbortSignal

/** `12 MB of 150 MB`. */
export const bytesDone = (done: number, total: number): string =>
  `${formatBytes(done)} of ${formatBytes(total)}`
