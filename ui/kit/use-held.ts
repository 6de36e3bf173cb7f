import { useLayoutEffect, useRef } from 'react'

/**
 * A list with the record that is open in it, which stays in its place when somebody else deletes it:
 * the researcher may be writing in it.
 */
export const useHeld = <T extends { id: string }>(
  list: readonly T[],
  open: string | null,
): readonly T[] => useHeldBy(idOf, list, open)

const idOf = ({ id }: { id: string }) => id

/** The same for records that go by something else than their `id`. */
export function useHeldBy<T, Id>(
  idOf: (item: T) => Id,
  list: readonly T[],
  open: Id | null,
): readonly T[] {
  const held = useRef<{ item: T; at: number } | null>(null)
  const at = open === null ? -1 : list.findIndex((item) => idOf(item) === open)
  useLayoutEffect(() => {
    if (at >= 0) held.current = { item: list[at]!, at }
    // Opened once more later, it may only not have been read yet.
    else if (open === null) held.current = null
  })
  const last = held.current
  return at < 0 && last && idOf(last.item) === open ? list.toSpliced(last.at, 0, last.item) : list
}
