/*
 * Shows background jobs as a button in the status bar that opens a tray with a row for each. The
 * dot is busy while any job is active, and tells of a failure only when none is. The jobs come
 * from the caller; a row keeps nothing but its open log. Cancelling, clearing and opening a log go
 * through quillmoor.jobs and report failures to onError, while an open log that can't be refreshed
 * keeps its last lines.
 */
import { useEffect, useState } from 'react'
import type { Job } from '../../../core/kernel/model/jobs'
import { isActive } from '../../../core/kernel/model/jobs'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { Popover } from '../../kit/Popover'
import { Progress, StateDot } from '../../kit/states'
import { failedJobs, jobsInOrder, statusText } from './job-order'
import './jobs.css'

/** `42%` while it runs with a measure, else the state itself. */
const stateText = ({ state, progress }: Pick<Job, 'state' | 'progress'>): string =>
  state === 'running' && progress !== null ? `${Math.round(progress * 100)}%` : state

/** How much of its bar is filled, from 0 to 1; null for work under way without a measure. */
const barShare = ({ state, progress }: Pick<Job, 'state' | 'progress'>): number | null =>
  state === 'queued' ? 0 : (progress ?? (state === 'running' ? null : 0))

interface JobsProps {
  jobs: readonly Job[]
  onError(problem: unknown): void
}

/** The status bar's word on background work; pressed, it shows all of it. */
export function JobStatus({ jobs, onError }: JobsProps) {
  const [open, setOpen] = useState(false)
  return (
    <Popover
      open={open}
      onClose={() => setOpen(false)}
      label="Jobs"
      className="qm-job-tray"
      trigger={
        <button
          type="button"
          className="qm-status-button"
          aria-expanded={open}
          onClick={() => setOpen(!open)}
        >
          {jobs.some(isActive) ? (
            <StateDot state="busy" />
          ) : (
            failedJobs(jobs).length > 0 && <StateDot state="failed" />
          )}
          {statusText(jobs)}
        </button>
      }
    >
      <JobTray jobs={jobs} onError={onError} />
    </Popover>
  )
}

const JobTray = ({ jobs, onError }: JobsProps) => (
  <>
    <header>
      <h2>Jobs</h2>
      {jobs.some((job) => !isActive(job)) && (
        <Button kind="quiet" small onClick={() => quillmoor.jobs.clearFinished().catch(onError)}>
          Clear finished
        </Button>
      )}
    </header>
    {jobs.length === 0 ? (
      <p className="qm-quiet-text">
        Background work such as transcription and imports shows up here.
      </p>
    ) : (
      <ul>
        {jobsInOrder(jobs).map((job) => (
          <JobRow key={job.id} job={job} onError={onError} />
        ))}
      </ul>
    )}
  </>
)

function JobRow({ job, onError }: { job: Job; onError(problem: unknown): void }) {
  // Null means closed; an empty list is an open log without lines.
  const [log, setLog] = useState<string[] | null>(null)
  const { id, title, state, detail, error, logLines } = job
  const logOpen = log !== null

  // The open log follows the job as it writes.
  useEffect(() => {
    // The effect depends on logOpen and not on the log itself: each read sets a new array, which
    // would start the next read without end. A change in logLines is what makes it read again.
    if (!logOpen || logLines === 0) return
    let gone = false
    quillmoor.jobs
      .logs(id)
      .then((lines) => {
        // An answer that comes after the log was hidden would open it again, and a slow one could
        // replace newer lines.
        if (!gone) setLog(lines)
      })
      .catch(() => {})
    return () => {
      gone = true
    }
  }, [id, logOpen, logLines])

  const cancel = async () => {
    try {
      // A refusal comes back as false and not as an error, so it gets words of its own.
      if (!(await quillmoor.jobs.cancel(id))) onError(`Can't cancel "${title}"`)
    } catch (problem) {
      onError(problem)
    }
  }
  const toggleLog = () => {
    if (logOpen) return setLog(null)
    // The log opens once its lines are here; if they can't be read, it stays closed and the
    // problem is told.
    quillmoor.jobs.logs(id).then(setLog).catch(onError)
  }

  // A job that is done gets a full bar whatever its last progress was; one that failed at 0.4
  // keeps its bar there.
  return (
    <li className={`qm-job qm-job-${state}`}>
      <div className="qm-job-title">
        <span>{title}</span>
        <span className="qm-mono">{stateText(job)}</span>
      </div>
      <Progress share={state === 'done' ? 1 : barShare(job)} done={state === 'done'} />
      {state === 'failed' && error && <p className="qm-field-error">{error}</p>}
      {isActive(job) && detail && <p className="qm-quiet-text">{detail}</p>}
      <div className="qm-job-actions">
        {isActive(job) && job.cancellable && (
          <Button kind="quiet" small disabled={job.cancelling} onClick={cancel}>
            Cancel
          </Button>
        )}
        {logLines > 0 && (
          <Button kind="quiet" small aria-expanded={logOpen} onClick={toggleLog}>
            {logOpen ? 'Hide log' : 'Show log'}
          </Button>
        )}
      </div>
      {log && <pre className="qm-selectable">{log.join('\n')}</pre>}
    </li>
  )
}
