import { isActive, type Job } from '../../kernel/model/jobs'
import type { Workspace } from '../../kernel/model/workspace'
import type { SessionJob } from '../model/session'

/** A Session as its jobs know it: one that is imported next may get the number of one that was taken back. */
export interface HeardSession {
  ref: string
  imported?: string
}

const keyOf = ({ ref, imported = '' }: HeardSession): string => `${ref} ${imported}`

/** The last job started for each Session, by `keyOf`. */
export interface JobTable {
  transcription: Map<string, string>
  speakers: Map<string, string>
}

const tables = new WeakMap<Workspace, JobTable>()

function jobTable(workspace: Workspace): JobTable {
  const table = tables.get(workspace) ?? { transcription: new Map(), speakers: new Map() }
  tables.set(workspace, table)
  return table
}

export const lastJob = (
  workspace: Workspace,
  kind: keyof JobTable,
  session: HeardSession,
): Job | null => {
  const id = jobTable(workspace)[kind].get(keyOf(session))
  return id === undefined ? null : workspace.jobs.get(id)
}

export const noteJob = (
  workspace: Workspace,
  kind: keyof JobTable,
  session: HeardSession,
  id: string,
): void => void jobTable(workspace)[kind].set(keyOf(session), id)

const statusOf = ({ id, state, progress, detail, error }: Job): SessionJob => ({
  state,
  jobId: id,
  progress,
  detail,
  error,
})

const withoutJob = (state: SessionJob['state']): SessionJob => ({
  state,
  jobId: null,
  progress: null,
  detail: null,
  error: null,
})

export function transcriptionStatus(
  workspace: Workspace,
  session: HeardSession,
  hasTranscript: boolean,
): SessionJob {
  const job = lastJob(workspace, 'transcription', session)
  if (!job) return withoutJob(hasTranscript ? 'done' : 'none')
  // A failed second transcription shows, although the older transcript is there.
  return hasTranscript && !isActive(job) && job.state !== 'failed'
    ? withoutJob('done')
    : statusOf(job)
}

export function speakersStatus(workspace: Workspace, session: HeardSession): SessionJob | null {
  const job = lastJob(workspace, 'speakers', session)
  return job && (isActive(job) || job.state === 'failed') ? statusOf(job) : null
}
