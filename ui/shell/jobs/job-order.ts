import { plural } from '../../../core/base/text'
import { isActive, type Job } from '../../../core/kernel/model/jobs'

/** Those that failed, but for what was tried again since. */
export const failedJobs = (jobs: readonly Job[]): Job[] =>
  jobs.filter(
    ({ state, kind, subject }, at) =>
      state === 'failed' &&
      !jobs
        .slice(at + 1)
        .some((later) => subject !== null && later.kind === kind && later.subject === subject),
  )

/** The status bar's words. */
export function statusText(jobs: readonly Job[]): string {
  const active = jobs.filter(isActive).length
  const failed = failedJobs(jobs).length
  if (active > 0) return `${plural(active, 'job')}${failed > 0 ? `, ${failed} failed` : ''}`
  return failed > 0 ? `${plural(failed, 'job')} failed` : 'No active jobs'
}

/** The newest first, after those that failed: something is to be done about them. */
export function jobsInOrder(jobs: readonly Job[]): Job[] {
  const failed = new Set(failedJobs(jobs))
  return jobs.toReversed().toSorted((a, b) => Number(failed.has(b)) - Number(failed.has(a)))
}
