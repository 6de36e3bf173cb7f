import { useSyncExternalStore } from 'react'
import { keptAs } from '../kept'
import { fieldsIn, withoutWords } from './edited'
import { unsavedEdits } from './unsaved'

/** Words that an editor couldn't save when it was taken away. */

const NONE: readonly string[] = []
const drawn = new Set<() => void>()
const clashed = new Set<() => void>()
const orphaned = new Set<(ref: string) => void>()
type OnDiscard = (words: string, ids: readonly (string | null)[]) => void
const discarded = new Set<OnDiscard>()

const here = () => keptAs<readonly string[]>('left words')
/** By the words: what they were typed into, where they come up again. */
const editors = () => keptAs<Record<string, (string | null)[]>>('editors of left words')

function put(store: ReturnType<typeof here>, words: readonly string[]): void {
  if (words.length > 0) store.keep(words)
  else store.forget()
  for (const draw of drawn) draw()
}

/** Takes words that nobody would see again in their place; they stay with the Workspace open now. */
export function wordTaker(): (text: string, id?: string | null) => void {
  const [store, ids] = [here(), editors()]
  return (text, id) => {
    const known = ids.read() ?? {}
    if (id !== undefined) ids.keep({ ...known, [text]: [...new Set([...(known[text] ?? []), id])] })
    put(store, [...new Set([...(store.read() ?? NONE), text])])
  }
}

/** Gives whether they still stood there. */
export function forgetWords(text: string): boolean {
  const words = here().read() ?? NONE
  const { [text]: found, ...others } = editors().read() ?? {}
  if (found) editors().keep(others)
  put(
    here(),
    words.filter((each) => each !== text),
  )
  return words.includes(text)
}

/** Whoever would still save them, or show them again, drops them. */
export function discardWords(text: string): void {
  const ids = editors().read()?.[text] ?? []
  for (const id of ids) {
    const store = unsavedEdits<Record<string, unknown>>(id)
    const left = withoutWords(store.read() ?? {}, text)
    if (fieldsIn(left).length > 0) store.keep(left)
    else store.forget()
  }
  for (const tell of discarded) tell(text, ids)
  forgetWords(text)
}

export function onDiscard(tell: OnDiscard): () => void {
  discarded.add(tell)
  return () => void discarded.delete(tell)
}

export const useLeftWords = (): readonly string[] =>
  useSyncExternalStore(
    (draw) => {
      drawn.add(draw)
      return () => void drawn.delete(draw)
    },
    () => here().read() ?? NONE,
  )

/** A record is gone, and its pages are about to close: what is half written there would be out of sight. */
export const tellOfGoneRecord = (ref: string): void => {
  for (const tell of orphaned) tell(ref)
}

export function onGoneRecord(tell: (ref: string) => void): () => void {
  orphaned.add(tell)
  return () => void orphaned.delete(tell)
}

/** An editor asks what stays: it may be out of sight by now. */
export const tellOfQuestion = (): void => {
  for (const tell of clashed) tell()
}

export function onQuestion(tell: () => void): () => void {
  clashed.add(tell)
  return () => void clashed.delete(tell)
}
