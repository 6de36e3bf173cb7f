/*
 * Shows a recording's status by its place: a Download button in the cloud, the share done while
 * downloading, and for any other place the size with a button to free the space. Both buttons go
 * through one useWork, which is handed onChanged and onError, so neither can be pressed while work
 * runs.
 */
import { formatBytes } from '../../../../core/base/text'
import type { RecordingState } from '../../../../core/sessions/model/session'
import { quillmoor } from '../../../bridge/quillmoor'
import { Button } from '../../../kit/Button'
import { Icon } from '../../../kit/icons/Icon'
import { Progress } from '../../../kit/states'
import { useWork } from '../../../kit/use-work'
import './recording.css'

interface RecordingPlaceProps {
  recording: RecordingState
  /** The Session. */
  target: string
  playing: boolean
  onChanged(): unknown
  onError(problem: unknown): void
}

/** Where a recording in a team drive is, and the way to bring it here or free its space. */
export function RecordingPlace(props: RecordingPlaceProps) {
  const { recording, target, playing, onChanged, onError } = props
  // Progress is a share of 1: 0.426 shows as 43%. It is compared with null, so 0 still shows a
  // figure and a bar, while null shows neither.
  const { place, progress, drive, freeUp } = recording
  const size = formatBytes(recording.size)
  const [busy, run] = useWork(onError, onChanged)
  // Null allows freeing the space; any text both disables the button and becomes its tip. Playing
  // comes first, even over a reason in freeUp.
  const blocked = playing ? 'It is playing: pause it first.' : freeUp
  return (
    <span className="qm-recording-place" role="status" aria-label="Where the recording is">
      {place === 'cloud' ? (
        <>
          <Icon name="cloud" size={14} /> In the cloud · {size}
          <Button
            small
            disabled={busy}
            onClick={() => run(() => quillmoor.run('research', 'downloadRecording', target))}
          >
            Download
          </Button>
        </>
      ) : place === 'downloading' ? (
        <>
          Downloading…{progress !== null && ` ${Math.round(progress * 100)}%`}
          {progress !== null && <Progress share={progress} />}
        </>
      ) : (
        <>
          On this Mac · {size}
          <Button
            small
            disabled={busy || blocked !== null}
            title={blocked ?? `Keep it in ${drive} only, and free ${size} on this Mac`}
            onClick={() => run(() => quillmoor.run('research', 'freeUpRecording', target))}
          >
            Free up space
          </Button>
        </>
      )}
    </span>
  )
}
