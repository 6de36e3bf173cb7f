import { inOneForm, sameText } from '../../base/text'
import type { Note } from './records'

/** How the agent's Notes are filtered and grouped, whoever asked for them. */
export const AGENT_AUTHOR = 'agent'

export const authorOf = (note: Pick<Note, 'source' | 'author'>): string =>
  note.source === 'agent' ? AGENT_AUTHOR : inOneForm(note.author ?? '')

export interface NoteFilter {
  tag?: string
  author?: string
  /** The id or folder of a Session or Document. */
  session?: string
}

export const matchesNote = (
  note: Pick<Note, 'tags' | 'source' | 'author'>,
  owner: { id: string; folder: string },
  { tag, author, session }: NoteFilter,
): boolean =>
  (!tag || note.tags.includes(tag)) &&
  (!author || authorOf(note) === inOneForm(author)) &&
  (!session || sameText(session, owner.folder) || session === owner.id)
