import { useSyncExternalStore } from 'react'
import { keptAs } from '../kept'

/** Words that an editor couldn't save when it was taken away. */

const NONE: readonly string[] = []
const drawn = new Set<() => void>()
const clashed = new Set<() => void>()

const store = () => keptAs<readonly string[]>('left words')
const read = () => store().read() ?? NONE

function put(words: readonly string[]): void {
  if (words.length > 0) store().keep(words)
  else store().forget()
  for (const draw of drawn) draw()
}

/** No other editor would show them again. */
export const leaveWords = (text: string): void => put([...new Set([...read(), text])])

export const forgetWords = (text: string): void => put(read().filter((each) => each !== text))

export const useLeftWords = (): readonly string[] =>
  useSyncExternalStore((draw) => {
    drawn.add(draw)
    return () => void drawn.delete(draw)
  }, read)

/** An editor asks what stays: it may be out of sight by now. */
export const tellOfQuestion = (): void => {
  for (const tell of clashed) tell()
}

export function onQuestion(tell: () => void): () => void {
  clashed.add(tell)
  return () => void clashed.delete(tell)
}
