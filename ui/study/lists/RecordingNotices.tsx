/*
 * Two notices about where recordings lie, each with buttons that start work on them. Both draw
 * nothing when they have nothing to tell, and both use useWork, whose busy flag disables their
 * buttons while work runs. Problems go to onError, and DriveRecordings also passes onDone on, so
 * that its owner can refresh the tally.
 */
import { formatBytes } from '../../../core/base/text'
import { freedText, type RecordingTally } from '../../../core/sessions/model/free-up'
import type { LinkedRecordings } from '../../../core/sessions/model/linked-recordings'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { useWork } from '../../kit/use-work'
import { linkedSentences } from './linked-sentences'
import './recording-notices.css'

/** Recordings that teammates can't play, since they lie outside the Workspace. */
export function LinkedNotice({
  linked,
  onError,
}: {
  linked: LinkedRecordings
  onError(problem: unknown): void
}) {
  const [copying, run] = useWork(onError)
  const text = linkedSentences(linked)
  // This return has to stay below useWork, since hooks must run in the same order on every render.
  if (!text) return null
  // Only the recordings in here can be copied. With none, the text stands without a button.
  const count = linked.here.length
  const copy = () => run(() => quillmoor.run('research', 'copyLinkedRecordingsIn'))
  return (
    <div className="qm-notice qm-linked" role="status" aria-label="Linked recordings">
      <span>{text}</span>
      {count > 0 && (
        <Button small disabled={copying} onClick={copy}>
          {copying
            ? 'Copying…'
            : count === 1
              ? 'Copy it into the Workspace'
              : `Copy all ${count} into the Workspace`}
        </Button>
      )}
    </div>
  )
}

/** Where the Study's recordings are, when the Workspace lies in a team drive. */
export function DriveRecordings({
  study,
  tally,
  onError,
  onDone,
}: {
  study: string
  tally: RecordingTally
  onError(problem: unknown): void
  onDone(): void
}) {
  // One flag serves both buttons, so a download and freeing up can't be started side by side from
  // here.
  const [busy, run] = useWork(onError, onDone)
  const { drive, cloud, downloading, here, freeUp } = tally
  // A count of 0 gives false and is filtered out: 3 in the cloud, 0 downloading and 2 here read as
  // "3 in the cloud · 2 on this Mac".
  const facts = [
    cloud.count > 0 && `${cloud.count} in the cloud`,
    downloading > 0 && `${downloading} downloading…`,
    here.count > 0 && `${here.count} on this Mac`,
  ].filter(Boolean)
  if (facts.length === 0) return null

  const downloadAll = () => quillmoor.run('research', 'downloadAllRecordings', study)
  // The command can succeed and still have something to tell: any text that freedText makes of its
  // result is shown through onError.
  const freeUpAll = async () => {
    const left = freedText(await quillmoor.run('research', 'freeUpAllRecordings', study))
    if (left) onError(left)
  }
  // A freeUp that isn't null is text: it disables the second button and takes the place of its
  // title.
  return (
    <fieldset className="qm-drive-recordings" aria-label="Recordings in the drive">
      <span className="qm-quiet-text">{facts.join(' · ')}</span>
      {cloud.count > 0 && (
        <Button small disabled={busy} onClick={() => run(downloadAll)}>
          {`Download all recordings (${formatBytes(cloud.bytes)})`}
        </Button>
      )}
      {here.count > 0 && (
        <Button
          small
          disabled={busy || freeUp !== null}
          title={
            freeUp ?? `Keep them in ${drive} only, and free ${formatBytes(here.bytes)} on this Mac`
          }
          onClick={() => run(freeUpAll)}
        >
          {`Free up space for all recordings (${formatBytes(here.bytes)})`}
        </Button>
      )}
    </fieldset>
  )
}
