/*
 * Tells the user who else is at work in a Study and leaves the choice to them. When `pull` is set
 * a sync can come first, and one that succeeds goes straight on to `onRun` without a second press.
 * One that fails keeps the dialog open with its message, so running anyway or cancelling stays
 * possible.
 */
import { useState } from 'react'
import { errorText } from '../../../core/base/errors'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { Dialog, DialogButtons } from '../../kit/Dialog'
import type { StudyWarning } from './study-warning'

interface TeamWarningProps {
  /** The skill's title. */
  skill: string
  warning: StudyWarning
  onRun(): void
  onCancel(): void
}

/** Asks before a skill works on a whole Study in which teammates are at work too. */
export function TeamWarningDialog({ skill, warning, onRun, onCancel }: TeamWarningProps) {
  // `pull` also decides which button is marked for focus: “Sync first” when there is something to
  // pull, otherwise “Cancel”. “Run anyway” is not marked in either case.
  const { who, people, lines, pull } = warning
  const [syncing, setSyncing] = useState(false)
  const [problem, setProblem] = useState<string | null>(null)

  // A rejected call is turned into the same `ok` and `message` shape as a sync that reports
  // failure. That way `setSyncing(false)` is reached in both cases and the disabled buttons come
  // back.
  const sync = async () => {
    setSyncing(true)
    setProblem(null)
    const { ok, message } = await quillmoor.git
      .sync()
      .catch((failure) => ({ ok: false, message: errorText(failure) }))
    setSyncing(false)
    if (ok) onRun()
    else setProblem(message)
  }

  return (
    <Dialog
      label="Run anyway?"
      heading={`${who} ${people > 1 ? 'are' : 'is'} working on this Study`}
      alert
      onClose={onCancel}
    >
      <ul className="qm-team-lines">
        {lines.map((line) => (
          <li key={line}>{line}</li>
        ))}
      </ul>
      <p>
        {pull
          ? `Sync first to run “${skill}” on their changes too, or run it anyway on what is on this Mac.`
          : `If both agents work on it at once, one may write over the other’s changes. Check with ${who} first, or run “${skill}” anyway.`}
      </p>
      {problem && (
        <p className="qm-field-error" role="alert">
          {problem}
        </p>
      )}
      <DialogButtons>
        <Button kind="quiet" data-autofocus={pull ? undefined : true} onClick={onCancel}>
          Cancel
        </Button>
        <Button kind={pull ? 'filled' : 'primary'} disabled={syncing} onClick={onRun}>
          Run anyway
        </Button>
        {pull && (
          <Button kind="primary" data-autofocus disabled={syncing} onClick={sync}>
            {syncing ? 'Syncing…' : 'Sync first'}
          </Button>
        )}
      </DialogButtons>
    </Dialog>
  )
}
