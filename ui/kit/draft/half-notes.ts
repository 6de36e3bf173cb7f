import { type Kept, keptAs, keptNames } from '../kept'
import { forgetWords, wordTaker } from './left-words'

const NOTE = 'note '

export const halfNoteName = (owner: string): string => NOTE + owner

/** What is typed in the box for new Notes of a Session or Document: there again when its page is. */
export const halfNote = <T extends { text: string }>(owner: string): Kept<T> =>
  keptAs<T>(halfNoteName(owner))

/** What half-written Notes belong to, as their pages call it. */
export const halfNoteOwners = (): string[] => keptNames(NOTE).map((name) => name.slice(NOTE.length))

interface HalfNote {
  text: string
}

/** Those whose words stand above the views, by what they belong to. */
const leftNotes = () => keptAs<Record<string, HalfNote>>('left notes')

export const leftNoteOwners = (): string[] => Object.keys(leftNotes().read() ?? {})

/** Takes a half-written Note whose page is gone: its words come up above the views. */
export function noteTaker(): <T extends HalfNote>(owner: string, note: T) => void {
  const [takeWords, left] = [wordTaker(), leftNotes()]
  return (owner, note) => {
    const text = note.text.trim()
    if (!text) return
    takeWords(text)
    left.keep({ ...left.read(), [owner]: note })
  }
}

/** Its page is back, and is called `now`: the Note is half written there again, unless somebody dropped it. */
export function returnNote(owner: string, now: string): void {
  const { [owner]: note, ...others } = leftNotes().read() ?? {}
  const box = halfNote(now)
  if (!note || box.read()) return
  leftNotes().keep(others)
  if (forgetWords(note.text.trim())) box.keep(note)
}
