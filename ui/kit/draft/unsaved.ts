import { useEffect } from 'react'
import { giveUp } from '../given-up'
import { type Kept, keptAs, keptNames } from '../kept'
import { useLatest } from '../use-latest'
import type { Edited } from './edited'

const NOT_KEPT: Kept<never> = { read: () => undefined, keep() {}, forget() {} }

const EDIT = 'edit '

/** What was typed into something and isn't saved: also after its editor went, or the app died. */
export const unsavedEdits = <T>(id: string | null): Kept<Edited<T>> =>
  id === null ? NOT_KEPT : keptAs<Edited<T>>(EDIT + id)

/** Of what such edits are kept. */
export const unsavedIds = (): string[] => keptNames(EDIT).map((name) => name.slice(EDIT.length))

const underWay = new Map<string | null, Promise<void>>()

/** While it is being saved, it isn't kept. Gives how to end that. */
export function saving(id: string | null): () => void {
  let end = () => {}
  const ended = new Promise<void>((done) => {
    end = done
  })
  underWay.set(id, ended)
  return () => {
    if (underWay.get(id) === ended) underWay.delete(id)
    end()
  }
}

/** When an earlier editor of the same has saved what was typed there, or kept it. */
export const earlierSave = (id: string | null): Promise<void> | undefined =>
  id === null ? undefined : underWay.get(id)

export const isUnsaved = (id: string): boolean =>
  underWay.has(id) || unsavedEdits(id).read() !== undefined

const openers = new Set<(id: string) => void>()

/** What was typed into something is given up: Undo keeps it again, and has its editor opened. */
export function giveUpEdits<T>(id: string, edited: Edited<T>): void {
  const store = unsavedEdits<T>(id)
  giveUp({
    isLeft: () => store.read() === undefined,
    bringBack() {
      store.keep(edited)
      for (const open of openers) open(id)
    },
  })
}

/** `open` hears of what it was that Undo brought back words of. */
export function useBroughtBack(open: (id: string) => void): void {
  const latest = useLatest(open)
  useEffect(() => {
    const tell = (id: string) => latest.current(id)
    openers.add(tell)
    return () => void openers.delete(tell)
  }, [latest])
}
