import { useSyncExternalStore } from 'react'
import { keptAs } from '../kept'

/** Words that an editor couldn't save when it was taken away. */

const NONE: readonly string[] = []
const drawn = new Set<() => void>()
const clashed = new Set<() => void>()
/** By the words: whoever would still save them, or show them again, is told to drop them. */
const drops = new Map<string, () => void>()

const here = () => keptAs<readonly string[]>('left words')

function put(store: ReturnType<typeof here>, words: readonly string[]): void {
  if (words.length > 0) store.keep(words)
  else store.forget()
  for (const draw of drawn) draw()
}

/** Takes words that nobody would see again in their place; they stay with the Workspace open now. */
export function wordTaker(): (text: string, drop?: () => void) => void {
  const store = here()
  return (text, drop) => {
    if (drop) drops.set(text, drop)
    put(store, [...new Set([...(store.read() ?? NONE), text])])
  }
}

export function forgetWords(text: string): void {
  drops.delete(text)
  put(
    here(),
    (here().read() ?? NONE).filter((each) => each !== text),
  )
}

export function discardWords(text: string): void {
  drops.get(text)?.()
  forgetWords(text)
}

export const useLeftWords = (): readonly string[] =>
  useSyncExternalStore(
    (draw) => {
      drawn.add(draw)
      return () => void drawn.delete(draw)
    },
    () => here().read() ?? NONE,
  )

/** An editor asks what stays: it may be out of sight by now. */
export const tellOfQuestion = (): void => {
  for (const tell of clashed) tell()
}

export function onQuestion(tell: () => void): () => void {
  clashed.add(tell)
  return () => void clashed.delete(tell)
}
