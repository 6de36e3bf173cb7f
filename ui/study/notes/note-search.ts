import { searchKey } from '../../../core/base/text'
import type { Note } from '../../../core/records/model/records'

type Words = Pick<Note, 'text' | 'quote'>

/** Thousands are searched at each key. */
const keys = new WeakMap<Words, string>()

/** Whether a Note's text and quote hold every word of a search. */
export function found(note: Words, search: string): boolean {
  const text = keys.get(note) ?? searchKey(`${note.text} ${note.quote}`)
  keys.set(note, text)
  return searchKey(search)
    .split(/\s+/)
    .every((word) => text.includes(word))
}
