/*
 * Puts the conflicts of an undo to the user as questions, each with the paths it is about.
 * `undoQuestions` groups them and is handed the wording for files that changed since. The dialog
 * undoes nothing itself: Cancel and closing end in `onClose`, and only "Undo anyway" calls
 * `onForce`.
 */
import { Fragment } from 'react'
import type { HistoryEntry, UndoConflict } from '../../../core/kernel/model/history'
import { changeName, undoQuestions } from '../../../core/kernel/model/undo-words'
import { Button } from '../../kit/Button'
import { Dialog, DialogButtons } from '../../kit/Dialog'

/** A Study that would go may hold hundreds of files. */
const MOST_SHOWN = 10

/**
 * A conflict with a `reason` gets no addition. Otherwise the later entries are named, as in
 * "changed by “Edit a”, “Tag”", and an empty `by` means that no entry accounts for the change.
 */
const changedBy = ({ by, reason }: UndoConflict) => {
  if (reason) return null
  return by.length > 0
    ? ` · changed by ${by.map((label) => `“${label}”`).join(', ')}`
    : ' · changed outside the app'
}

/** Asks before an undo takes later changes with it, or what is nowhere else. */
export const UndoConflictDialog = ({
  entry,
  conflicts,
  onClose,
  onForce,
}: {
  entry: HistoryEntry
  /**
   * Each question lists at most ten of its own: with 13 it shows ten paths and "and 3 more".
   */
  conflicts: readonly UndoConflict[]
  onClose(): void
  onForce(): void
}) => (
  <Dialog alert label="Undo anyway?" heading={`Undo “${changeName(entry)}”?`} onClose={onClose}>
    {undoQuestions(conflicts, (changed) =>
      [
        `${changed === 1 ? 'This file has' : 'These files have'} changed since. Undoing puts`,
        `back the version from before “${changeName(entry)}” and loses those later changes.`,
      ].join(' '),
    ).map(({ text, about }) => (
      <Fragment key={text}>
        <p>{text}</p>
        <ul className="qm-quiet-text qm-selectable">
          {about.slice(0, MOST_SHOWN).map((conflict) => (
            <li key={conflict.path}>
              <code>{conflict.path}</code>
              {changedBy(conflict)}
            </li>
          ))}
          {about.length > MOST_SHOWN && <li>and {about.length - MOST_SHOWN} more</li>}
        </ul>
      </Fragment>
    ))}
    <DialogButtons>
      <Button data-autofocus onClick={onClose}>
        Cancel
      </Button>
      <Button kind="primary" onClick={onForce}>
        Undo anyway
      </Button>
    </DialogButtons>
  </Dialog>
)
