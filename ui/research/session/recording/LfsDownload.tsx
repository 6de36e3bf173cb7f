/*
 * Has the bridge download the target's recording through useWork, which is handed onError and
 * onDone and whose busy flag disables the button while a download runs.
 */
import { quillmoor } from '../../../bridge/quillmoor'
import { Button } from '../../../kit/Button'
import { useWork } from '../../../kit/use-work'

/** Brings a recording that git LFS keeps on the team's host. */
export function LfsDownload({
  target,
  onDone,
  onError,
}: {
  target: string
  onDone(): unknown
  onError(problem: unknown): void
}) {
  const [busy, run] = useWork(onError, onDone)
  return (
    <Button
      kind="primary"
      disabled={busy}
      onClick={() => run(() => quillmoor.run('research', 'downloadRecording', target))}
    >
      {busy ? 'Downloading…' : 'Download'}
    </Button>
  )
}
