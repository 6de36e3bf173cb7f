import { type Kept, keptAs, keptNames } from '../kept'

const NOTE = 'note '

export const halfNoteName = (owner: string): string => NOTE + owner

/** What is typed in the box for new Notes of a Session or Document: there again when its page is. */
export const halfNote = <T extends { text: string }>(owner: string): Kept<T> =>
  keptAs<T>(halfNoteName(owner))

/** What half-written Notes belong to, as their pages call it. */
export const halfNoteOwners = (): string[] => keptNames(NOTE).map((name) => name.slice(NOTE.length))
