/*
 * Holds jobs in the order they were started and lets a limited number work at a time. A job goes
 * from queued to running, then to done, failed or cancelled; a queued one can be cancelled without
 * ever running. Starting a job and finishing one both look for queued work, so no timer is needed.
 * Callers get copies of the jobs, and listeners get a new list with each change.
 */
import { AsyncResource } from 'node:async_hooks'
import { createListeners } from './listeners'
import { JobCancelledError } from './model/errors'
import { isActive, type Job, type JobContext, type JobRunner, type JobSpec } from './model/jobs'

interface JobRunnerOptions {
  /** Jobs that run at once. */
  concurrency?: number
  keepFinished?: number
  maxLogLines?: number
}

/** A program may print megabytes in one line, and the window shows the log. */
const LONGEST_LINE = 2000

interface HeldJob {
  job: Job
  log: string[]
  controller: AbortController
  run(): void
  /** Settles the starter's promise. */
  finish(state: 'done' | 'failed' | 'cancelled'): void
}

const isUnderWay = ({ job }: HeldJob): boolean => isActive(job)

function readableError(problem: unknown): string {
  // The first line of the message, or the error's name where that is empty: `new TypeError('')`
  // gives 'TypeError'.
  const text =
    problem instanceof Error ? problem.message.split('\n', 1)[0] || problem.name : problem
  return typeof text === 'string' && text ? text : 'The job failed for an unknown reason'
}

/** Runs a Workspace's background work, in the order started and only so many at once. */
export function createJobRunner({
  concurrency = 2,
  keepFinished = 50,
  maxLogLines = 2000,
}: JobRunnerOptions = {}): JobRunner {
  // Pruning puts a new array here instead of changing this one, so a loop under way goes on
  // undisturbed over the old one.
  let held: HeldJob[] = []
  let started = 0
  const listeners = createListeners<[]>()

  const list = () => held.map(({ job }) => ({ ...job }))
  const changed = () => listeners.tell()
  const onChange: JobRunner['onChange'] = (listener) => listeners.add(() => listener(list()))
  const find = (id: string) => held.find(({ job }) => job.id === id)

  function startQueued(): void {
    for (const each of held) {
      // Counted anew for each job: `run` sets 'running' before it first waits, so with two places
      // and three queued jobs the third round finds 2 and stops.
      if (held.filter(({ job }) => job.state === 'running').length >= concurrency) return
      if (each.job.state === 'queued') each.run()
    }
  }

  function prune(): void {
    const finished = held.filter((each) => !isUnderWay(each))
    // The oldest by start go first, not by end: with 52 finished and 50 to keep, two go. Without
    // the `Math.max`, 48 finished would give `slice(0, -2)` and drop 46 of them.
    const gone = new Set(finished.slice(0, Math.max(0, finished.length - keepFinished)))
    held = held.filter((each) => !gone.has(each))
  }

  function contextOf({ job, log, controller: { signal } }: HeldJob): JobContext {
    return {
      signal,
      progress(fraction, detail) {
        // A report that comes after the end must not change what the finished job shows.
        if (job.state !== 'running') return
        job.progress = fraction === null ? null : Math.min(1, Math.max(0, fraction))
        if (detail !== undefined) job.detail = detail
        changed()
      },
      log(line) {
        log.push(line.length > LONGEST_LINE ? `${line.slice(0, LONGEST_LINE)}…` : line)
        if (log.length > maxLogLines) log.shift()
        job.logLines = log.length
        changed()
      },
      // Aborting doesn't stop the work by itself: it has to call this between its steps, or heed
      // the signal.
      checkCancelled() {
        if (signal.aborted) throw new JobCancelledError()
      },
    }
  }

  function start<T>(spec: JobSpec, work: (context: JobContext) => T | Promise<T>) {
    const job: Job = {
      id: `job-${++started}`,
      kind: spec.kind,
      title: spec.title,
      subject: spec.subject ?? null,
      state: 'queued',
      progress: null,
      detail: null,
      error: null,
      cancellable: spec.cancellable ?? true,
      cancelling: false,
      cutShort: false,
      logLines: 0,
      createdAt: Date.now(),
      startedAt: null,
      endedAt: null,
    }
    let settle: { resolve(value: T): void; reject(problem: unknown): void }
    const result = new Promise<T>((resolve, reject) => {
      settle = { resolve, reject }
    })
    // Without a handler, Node would take a failure for an unhandled rejection. `result` itself
    // still rejects for whoever awaits it.
    result.catch(() => undefined) // nobody has to wait for it

    // Stays unset for a job that is cancelled while queued, so `finish` has to deal with
    // 'cancelled' before it reads this.
    let outcome: { value: T } | { problem: unknown }
    const each: HeldJob = {
      job,
      log: [],
      controller: new AbortController(),
      // Bound, so that the job records into the action that started it.
      run: AsyncResource.bind(async () => {
        job.state = 'running'
        job.startedAt = Date.now()
        changed()
        try {
          await null // the caller's step ends first
          outcome = { value: await work(contextOf(each)) }
        } catch (problem) {
          outcome = { problem }
        }
        // Asked first, so a cancelled job counts as cancelled even if its work returned a value or
        // failed in its own way.
        if (each.controller.signal.aborted) each.finish('cancelled')
        else if ('value' in outcome) {
          job.progress = 1
          each.finish('done')
        } else {
          job.error = readableError(outcome.problem)
          each.finish('failed')
        }
      }),
      finish(state) {
        job.state = state
        job.endedAt = Date.now()
        if (state === 'cancelled') {
          job.detail = null
          settle.reject(new JobCancelledError())
        } else if ('value' in outcome) settle.resolve(outcome.value)
        else settle.reject(outcome.problem)
        // Listeners hear of the list as already pruned. The state was set above, so the place is
        // free by the time the queue is looked through.
        prune()
        changed()
        startQueued()
      },
    }
    held.push(each)
    changed()
    startQueued()
    return { id: job.id, result }
  }

  function cancel(id: string, cutShort: boolean): boolean {
    const each = find(id)
    if (!each || !isActive(each.job) || !each.job.cancellable) return false
    // The first request decides: a job that was cancelled by its id keeps `cutShort` false when
    // `cancelAll` comes later.
    if (!each.job.cancelling) each.job.cutShort = cutShort
    each.controller.abort()
    // Nothing has begun, so it can end right here. A running job ends when its work does, and true
    // means only that it was asked to.
    if (each.job.state === 'queued') each.finish('cancelled')
    else {
      each.job.cancelling = true
      each.job.detail = 'Cancelling…'
      changed()
    }
    return true
  }

  return {
    start,
    cancel: (id) => cancel(id, false),
    cancelAll() {
      // Over a copy, since a listener told of a cancellation may start a job, which would
      // otherwise be cancelled too.
      for (const { job } of [...held]) cancel(job.id, true)
    },
    list,
    get(id) {
      const job = find(id)?.job
      return job ? { ...job } : null
    },
    logs: (id) => [...(find(id)?.log ?? [])],
    activeCount: () => held.filter(isUnderWay).length,
    clearFinished() {
      held = held.filter(isUnderWay)
      changed()
    },
    async idle() {
      // Looked at again after each change, as the end of one job may start another. Returns at
      // once when nothing is queued or running.
      while (held.some(isUnderWay)) {
        await new Promise<void>((resolve) => {
          // Leaves after one call, or each round would add another listener for good.
          const stop = onChange(() => {
            stop()
            resolve()
          })
        })
      }
    },
    onChange,
  }
}
