import { useState } from 'react'
import { errorText, isKind } from '../../../core/base/errors'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'

interface InstallHavenProps {
  /** Where R keeps the researcher's own packages, if it says so. */
  library: string | null
  installing: boolean
  onInstalling(installing: boolean): void
  onInstalled(): void
  /** Null takes an earlier message away. */
  onError(message: string | null): void
}

/** Offers the R package that reads SPSS files. */
export function InstallHaven({
  library,
  installing,
  onInstalling,
  onInstalled,
  onError,
}: InstallHavenProps) {
  const [confirming, setConfirming] = useState(false)
  const install = async () => {
    setConfirming(false)
    onInstalling(true)
    onError(null)
    try {
      await quillmoor.run('research', 'installRPackages', ['haven'])
      onInstalled()
    } catch (problem) {
      // Somebody may have stopped it among the jobs.
      if (!isKind(problem, 'cancelled')) onError(errorText(problem))
    }
    onInstalling(false)
  }
  if (!confirming)
    return (
      <Button className="qm-survey-haven" disabled={installing} onClick={() => setConfirming(true)}>
        {installing ? 'Installing haven…' : 'Install haven…'}
      </Button>
    )
  return (
    <div className="qm-survey-install">
      <p>
        Install haven into your R library{library && ` (${library})`}? R downloads it from CRAN,
        which can take a few minutes. Nothing else changes.
      </p>
      <Button kind="quiet" onClick={() => setConfirming(false)}>
        Cancel
      </Button>
      <Button kind="primary" onClick={install}>
        Install
      </Button>
    </div>
  )
}
