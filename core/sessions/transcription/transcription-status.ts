import { isActive, type Job } from '../../kernel/model/jobs'
import type { Workspace } from '../../kernel/model/workspace'
import type { SessionJob } from '../model/session'

/** The last job started for each Session, by the Session's reference. */
export interface JobTable {
  transcription: Map<string, string>
  speakers: Map<string, string>
}

const tables = new WeakMap<Workspace, JobTable>()

export function jobTable(workspace: Workspace): JobTable {
  const table = tables.get(workspace) ?? { transcription: new Map(), speakers: new Map() }
  tables.set(workspace, table)
  return table
}

const lastJob = (workspace: Workspace, kind: keyof JobTable, ref: string): Job | null => {
  const id = jobTable(workspace)[kind].get(ref)
  return id === undefined ? null : workspace.jobs.get(id)
}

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
  ref: string,
  hasTranscript: boolean,
): SessionJob {
  const job = lastJob(workspace, 'transcription', ref)
  if (!job) return withoutJob(hasTranscript ? 'done' : 'none')
  // A failed second transcription shows, although the older transcript is there.
  return hasTranscript && !isActive(job) && job.state !== 'failed'
    ? withoutJob('done')
    : statusOf(job)
}

export function speakersStatus(workspace: Workspace, ref: string): SessionJob | null {
  const job = lastJob(workspace, 'speakers', ref)
  return job && (isActive(job) || job.state === 'failed') ? statusOf(job) : null
}
