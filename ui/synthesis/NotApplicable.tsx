/*
 * Draws a toggle for each Session and reports the id of the one pressed; the parent holds the
 * chosen list. Only the first Chip is a Tab stop, so hundreds of Sessions don't have to be tabbed
 * through.
 */
import { memo } from 'react'
import { Chip } from '../kit/Chip'
import { walkChoice } from '../kit/walk-buttons'
import { EditorRow } from './EditorRow'

/** The Sessions that a Finding isn't counted in; a Study may have hundreds. */
export const NotApplicable = memo(function NotApplicable({
  sessions,
  chosen,
  onToggle,
}: {
  sessions: readonly string[]
  chosen: readonly string[]
  /**
   * Gets the id alone, whether it was chosen or not: adding or removing is up to the parent. The
   * memo helps only if this function keeps its identity.
   */
  onToggle(id: string): void
}) {
  return (
    <EditorRow
      label="Not applicable"
      title="Sessions where this didn't come up: left out of M"
      className="qm-finding-sessions"
      onKeyDown={walkChoice}
    >
      {sessions.map((id, at) => (
        <Chip
          key={id}
          look="tag"
          tabIndex={at === 0 ? 0 : -1}
          aria-pressed={chosen.includes(id)}
          onClick={() => onToggle(id)}
        >
          {id}
        </Chip>
      ))}
    </EditorRow>
  )
})
