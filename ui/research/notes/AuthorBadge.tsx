/*
 * Draws a small labelled badge beside a Note, choosing between the agent's glyph and a person's
 * initial by the Note's source.
 */
import type { Note } from '../../../core/records/model/records'
import { AgentGlyph } from '../../kit/AgentGlyph'
import './notes.css'

/** Who wrote a Note: the agent's mark, or the first letter of a name. */
export function AuthorBadge({ note }: { note: Note }) {
  if (note.source === 'agent') {
    const how = note.skill ? ` (${note.skill})` : ''
    return (
      <span
        className="qm-author"
        role="img"
        aria-label="by the agent"
        title={`Added by the agent${how}`}
      >
        <AgentGlyph />
      </span>
    )
  }
  // A name of blanks only becomes empty here and counts as no author, shown as a dot. Spreading
  // the name below keeps a first character made of a surrogate pair whole.
  const author = note.author?.trim()
  return (
    <span
      className="qm-author qm-author-person"
      role="img"
      aria-label={author ? `by ${author}` : 'No author'}
      title={author || 'No author'}
    >
      {author ? [...author][0]?.toUpperCase() : '·'}
    </span>
  )
}
