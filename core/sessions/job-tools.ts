import type { JobContext } from '../kernel/model/jobs'

/** The pure types know only part of a signal; the runner's is a real one. */
export const signalOf = (context: Pick<JobContext, 'signal'>): AbortSignal =>
  context.signal as AbortSignal
