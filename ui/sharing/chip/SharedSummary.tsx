/*
 * Provides what the sharing popover says about a Workspace, on its own or shared, and the label
 * that the chip has in common with it. For a shared one it counts the recordings that are merely
 * linked from this Mac and offers to copy them in. The count is taken on mounting and again after
 * each copying, and the row with the button exists only while it is above zero. What was copied is
 * kept apart from the count, so that message stays when the row goes.
 */
import { type ReactNode, useCallback, useEffect, useState } from 'react'
import { plural } from '../../../core/base/text'
import { type Sharing, sharedWhere } from '../../../core/sharing/model/sharing'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { ErrorLine } from '../../kit/fields'
import { useSubmit } from '../../kit/use-submit'
import { elsewhereText } from '../DriveGuide'
import { GitTools } from '../machine/GitTools'

/** On the chip, and above what it opens. */
export const sharedLabel = (sharing: Sharing): string =>
  `Shared ${sharedWhere(sharing)}${sharing.via === 'git' && sharing.host ? ` · ${sharing.host}` : ''}`

export const SoloSummary = ({ onShare }: { onShare(): void }) => (
  <>
    <h3>Not shared</h3>
    <p>
      This Workspace is a folder on this Mac only. To work on it with your team, share it through
      OneDrive or SharePoint, Google Drive or Dropbox, or a git repository such as GitHub.
    </p>
    <Button kind="primary" onClick={onShare}>
      Share this Workspace…
    </Button>
  </>
)

/** What teammates see of this Workspace, and what never leaves this Mac. */
export function SharedSummary({
  sharing,
  onInvite,
  children,
}: {
  sharing: Sharing
  onInvite(): void
  /**
   * Put between the heading and the explanation; the chip passes the controls for Sync, or the
   * question that blocks it, this way.
   */
  children?: ReactNode
}) {
  // Zero until the first answer and after a failed one, so the row stays hidden rather than
  // showing a number that isn't known.
  const [linked, setLinked] = useState(0)
  const [result, setResult] = useState<{ copied: unknown[]; elsewhere: unknown[] } | null>(null)
  // The empty dependency list keeps this function the same between renders, so the effect below
  // runs on mounting and not after each render. The second handler turns a failed request into
  // zero; if it rejected instead, the `finally` in the submit would replace the error of the
  // copying with that of the counting.
  const count = useCallback(
    () =>
      quillmoor.run('research', 'linkedRecordings').then(
        ({ here }) => setLinked(here.length),
        () => setLinked(0),
      ),
    [],
  )
  useEffect(() => {
    count()
  }, [count])
  const { busy, error, submit } = useSubmit(async () => {
    try {
      setResult(await quillmoor.run('research', 'copyLinkedRecordingsIn'))
    } finally {
      // Counted again after a failure too, as some recordings may have been copied before it. It
      // is awaited, so the submit ends with the new number in place.
      await count()
    }
  })
  const git = sharing.via === 'git'

  return (
    <>
      <h3>{sharedLabel(sharing)}</h3>
      {git && !sharing.git && <GitTools />}
      {children}
      <p>
        {git
          ? 'Your team sees what is committed to the repository: the Studies, Notes, Analyses and reports.'
          : 'Your team sees what is in this folder: the Studies, Notes, Analyses, reports and the recordings copied in.'}
      </p>
      <div>
        <p className="qm-quiet-text">On this Mac only:</p>
        <ul className="qm-stays-here">
          <li>Real names and the columns kept private (the private store)</li>
          <li>History</li>
          {git && <li>The files kept out of git (.gitignore)</li>}
          {linked > 0 && (
            <li>
              <span>
                {linked === 1
                  ? "One recording linked from this Mac, so your team can't play it"
                  : `${linked} recordings linked from this Mac, so your team can't play them`}
              </span>
              <Button small disabled={busy} onClick={() => submit()}>
                {busy ? 'Copying…' : 'Copy in'}
              </Button>
            </li>
          )}
        </ul>
      </div>
      {result && result.copied.length > 0 && (
        <p>Copied {plural(result.copied.length, 'recording')} into the Workspace.</p>
      )}
      {result && result.elsewhere.length > 0 && <p>{elsewhereText(result.elsewhere.length)}</p>}
      <ErrorLine>{error}</ErrorLine>
      <Button small onClick={onInvite}>
        How to invite…
      </Button>
    </>
  )
}
