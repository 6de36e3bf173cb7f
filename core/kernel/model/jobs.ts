export type JobState = 'queued' | 'running' | 'done' | 'failed' | 'cancelled'

export const isActive = (job: { state: string } | null): boolean =>
  job?.state === 'queued' || job?.state === 'running'

export interface Job {
  id: string
  kind: string
  /** For people; `subject` tells whose job it is. */
  title: string
  /**
   * The reference of the one record it works on, such as an Analysis's folder, or the absolute path of the
   * recording that it copies in; null without one.
   */
  subject: string | null
  state: JobState
  /** From 0 to 1; null when there is no measure. */
  progress: number | null
  detail: string | null
  error: string | null
  cancellable: boolean
  /** It was told to stop, and does once its work notices. */
  cancelling: boolean
  /** Nobody cancelled it: its Workspace closed. */
  cutShort: boolean
  logLines: number
  /** Milliseconds since the epoch. */
  createdAt: number
  startedAt: number | null
  endedAt: number | null
}

export interface JobSpec {
  kind: string
  title: string
  subject?: string
  /** True when absent. */
  cancellable?: boolean
}

export interface JobContext {
  signal: AbortSignalLike
  /** Without `detail` the last one stays; null clears it. */
  progress(fraction: number | null, detail?: string | null): void
  log(line: string): void
  /** Throws a `JobCancelledError` once the job was cancelled. */
  checkCancelled(): void
}

/** What the pure folders know of an abort signal; the real one fits. */
export interface AbortSignalLike {
  readonly aborted: boolean
  addEventListener(type: 'abort', listener: () => void, options?: { once?: boolean }): void
  removeEventListener(type: 'abort', listener: () => void): void
}

export interface JobRunner {
  start<T>(
    spec: JobSpec,
    work: (context: JobContext) => T | Promise<T>,
  ): { id: string; result: Promise<T> }
  cancel(id: string): boolean
  /** For a Workspace that closes. */
  cancelAll(): void
  list(): Job[]
  get(id: string): Job | null
  logs(id: string): string[]
  activeCount(): number
  clearFinished(): void
  idle(): Promise<void>
  onChange(listener: (jobs: Job[]) => void): () => void
}
