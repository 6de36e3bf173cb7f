import { useState } from 'react'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { Icon } from '../../kit/icons/Icon'
import { Notice } from '../../kit/states'
import { useUpdates } from './use-updates'

/** Says once that a newer version only waits for a restart. */
export function UpdateNotice() {
  const state = useUpdates()?.state
  const [later, setLater] = useState<string | null>(null)
  if (state?.status !== 'ready' || state.version === later) return null
  return (
    <Notice>
      <Icon name="info" />
      <span>Quillmoor {state.version} is ready. Restart to update.</span>
      <Button kind="primary" small onClick={() => quillmoor.updates.restart().catch(() => {})}>
        Restart now
      </Button>
      <Button
        kind="quiet"
        small
        title="It installs when you next quit Quillmoor"
        onClick={() => setLater(state.version)}
      >
        Later
      </Button>
    </Notice>
  )
}
