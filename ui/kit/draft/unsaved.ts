import { type Kept, keptAs } from '../kept'
import type { Edited } from './edited'

const NOT_KEPT: Kept<never> = { read: () => undefined, keep() {}, forget() {} }

/** What was typed into something and isn't saved: also after its editor went, or the app died. */
export const unsavedEdits = <T>(id: string | null): Kept<Edited<T>> =>
  id === null ? NOT_KEPT : keptAs<Edited<T>>(`edit ${id}`)

const underWay = new Set<string | null>()

/** While it is being saved, it isn't kept. Gives how to end that. */
export function saving(id: string | null): () => void {
  underWay.add(id)
  return () => void underWay.delete(id)
}

export const isUnsaved = (id: string): boolean =>
  underWay.has(id) || unsavedEdits(id).read() !== undefined
