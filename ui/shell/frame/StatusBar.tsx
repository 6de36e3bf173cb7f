/*
 * Shows the agent's status, the Workspace's path, one piece of news, the jobs and the number of
 * terminals. The news has a single place: a notice takes it, and a waiting arrival shows only
 * while there is no notice. A notice ends by itself after a while, whereas an arrival has no time
 * limit here and leaves when the `arrival` prop does.
 */
import { useEffect, useRef } from 'react'
import { plural } from '../../../core/base/text'
import type { Arrival } from '../../../core/kernel/model/files'
import { quillmoor } from '../../bridge/quillmoor'
import { passAway } from '../../kit/pass-away'
import { useJobs } from '../../kit/use-jobs'
import type { Shell } from '../commands/shell'
import { JobStatus } from '../jobs/JobStatus'
import { homePath } from '../short-path'
import type { WindowNotice } from '../state/use-notices'
import './status-bar.css'

/** The window's last row: the agent, what is new, and what is under way. */
export function StatusBar({
  shell,
  notice,
  arrival,
}: {
  shell: Shell
  notice: WindowNotice | null
  /** The first file that waits to be sorted. */
  arrival: Arrival | undefined
}) {
  const { workspace, desk, notices } = shell
  const jobs = useJobs()
  return (
    <footer className="qm-status-bar">
      {desk.status}
      {workspace && (
        <span className="qm-mono qm-cut" title={workspace.root}>
          {homePath(workspace.root)}
        </span>
      )}
      {notice ? (
        <News notice={notice} onEnd={notices.end} />
      ) : (
        arrival && <ArrivalOffer key={arrival.path} shell={shell} arrival={arrival} />
      )}
      <span className="qm-status-end">
        {workspace && <JobStatus jobs={jobs} onError={notices.failed} />}
        <span>{plural(desk.terminals, 'terminal')}</span>
      </span>
    </footer>
  )
}

const SHOWN_MS = 6_000
/**
 * Longer, as there is a button to reach before the notice goes.
 */
const SHOWN_WITH_ACTION_MS = 10_000

function News({ notice, onEnd }: { notice: WindowNotice; onEnd(): void }) {
  const { text, kind, show } = notice
  const box = useRef<HTMLSpanElement>(null)
  // What `passAway` returns is the effect's cleanup, so it runs before the next notice starts its
  // own time. `onEnd` has to stay the same function from render to render, or each render would
  // start the time anew.
  useEffect(
    () => passAway(() => box.current, notice.show ? SHOWN_WITH_ACTION_MS : SHOWN_MS, onEnd),
    [notice, onEnd],
  )
  return (
    <span
      ref={box}
      className={`qm-news qm-news-${kind}`}
      role={kind === 'error' ? 'alert' : undefined}
    >
      <span className="qm-cut" title={text}>
        {text}
      </span>
      {show && (
        <span>
          {' · '}
          <button type="button" onClick={show}>
            Show
          </button>
        </span>
      )}
    </span>
  )
}

/**
 * Only a folder tells how many files came: ‘Interviews’ with 3 files reads "New folder
 * ‘Interviews’ in your Workspace, 3 files".
 */
const arrivalText = ({ name, folder, files }: Omit<Arrival, 'path'>): string =>
  folder
    ? `New folder ‘${name}’ in your Workspace, ${plural(files, 'file')}`
    : `New file ‘${name}’ in your Workspace`

/**
 * The status bar keys it by path, so the next arrival mounts a new offer instead of changing the
 * text of this one. Nothing is hidden here on a press: the offer stays until the bar is given
 * another arrival or none. A dismissal that fails is reported through the notices.
 */
const ArrivalOffer = ({ shell, arrival }: { shell: Shell; arrival: Arrival }) => (
  <span className="qm-news" role="status">
    <span className="qm-cut" title={arrivalText(arrival)}>
      {arrivalText(arrival)}
    </span>
    <span>
      {' · '}
      <button type="button" onClick={() => shell.imports.sortArrival(arrival.path)}>
        Sort into a Study…
      </button>
      {' · '}
      <button
        type="button"
        title="Don’t offer this again"
        onClick={() => quillmoor.workspace.dismissArrival(arrival.path).catch(shell.notices.failed)}
      >
        Dismiss
      </button>
    </span>
  </span>
)
