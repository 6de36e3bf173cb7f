/*
 * Offers to copy a linked recording into its Session's folder: a press runs the command with a
 * reference to the Session, and useWork supplies the flag that changes the button while the copy
 * runs.
 */
import { type SessionRecord, sessionRef } from '../../../../core/sessions/model/session'
import { quillmoor } from '../../../bridge/quillmoor'
import { Button } from '../../../kit/Button'
import { useWork } from '../../../kit/use-work'

/** For a recording that is only linked; the page follows the change that the copy makes. */
export function CopyIn({
  session,
  onError,
}: {
  session: SessionRecord
  onError(problem: unknown): void
}) {
  // The flag also disables the button, so a second press can't begin another copy while the first
  // is under way.
  const [copying, run] = useWork(onError)
  return (
    <Button
      kind="quiet"
      small
      disabled={copying}
      title="Copy the recording into this Session's folder, so everyone who opens the Workspace can play it. The original stays where it is."
      onClick={() => run(() => quillmoor.run('research', 'copyRecordingIn', sessionRef(session)))}
    >
      {copying ? 'Copying…' : 'Copy into the Workspace'}
    </Button>
  )
}
