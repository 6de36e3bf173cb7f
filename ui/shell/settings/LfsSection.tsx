import { useCallback, useEffect, useState } from 'react'
import type { LfsView } from '../../../core/sharing/model/git-sync'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { ErrorLine } from '../../kit/fields'
import { useSubmit } from '../../kit/use-submit'
import { ViewSection } from '../../kit/ViewPage'

const LFS_SITE = 'git-lfs.com'

/** Whether recordings travel with the repository; only for a Workspace shared via git. */
export function LfsSection({ visible }: { visible: boolean }) {
  const [lfs, setLfs] = useState<LfsView | null>(null)
  const { busy, error, submit } = useSubmit(async () => setLfs(await quillmoor.git.turnOnLfs()))

  const look = useCallback(
    () =>
      quillmoor.git
        .lfs()
        .catch(() => null)
        .then(setLfs),
    [],
  )
  useEffect(() => {
    if (visible) look()
  }, [visible, look])
  if (!lfs) return null

  const cost =
    lfs.host === 'github.com'
      ? "GitHub counts it against the account's Git LFS storage and bandwidth quota, and charges beyond it."
      : 'most hosts count it apart from the repository, with a free quota and a charge beyond it.'

  return (
    <ViewSection label="Recordings in git (LFS)" id="settings-lfs">
      <p>
        Recordings stay out of git unless this is on: teammates get each Session, its transcript and
        Notes, and the recording stays on the Mac it was made on. With git LFS, each Sync sends
        recordings to the repository's host for the whole team to play. LFS storage is the host's
        and may cost: {cost}
      </p>
      {lfs.on ? (
        <p role="status">
          On: each Sync sends new recordings through git LFS
          {!lfs.installed &&
            `, once git LFS is on this Mac (from ${LFS_SITE}, or brew install git-lfs)`}
          . Recordings already sent stay in LFS.
        </p>
      ) : lfs.installed ? (
        <Button kind="primary" disabled={busy} onClick={() => submit()}>
          {busy ? 'Turning on…' : 'Turn on'}
        </Button>
      ) : (
        <>
          <p>
            It needs git LFS, which isn't on this Mac: install it from {LFS_SITE}, or with Homebrew
            (<code className="qm-selectable">brew install git-lfs</code> in the terminal).
          </p>
          <Button onClick={look}>Check again</Button>
        </>
      )}
      <ErrorLine>{error}</ErrorLine>
    </ViewSection>
  )
}
