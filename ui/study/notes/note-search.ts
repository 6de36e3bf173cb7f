import type { Note } from '../../../core/records/model/records'

/** Whether a Note's text and quote hold every word of a search. */
export function found(note: Pick<Note, 'text' | 'quote'>, search: string): boolean {
  const text = `${note.text} ${note.quote}`.toLowerCase()
  return search
    .toLowerCase()
    .split(/\s+/)
    .every((word) => text.includes(word))
}
