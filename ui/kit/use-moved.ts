import { useMemo, useRef, useState } from 'react'
import { createChain } from '../../core/base/chain'

/**
 * A list in the order that the researcher gives it: what is moved stands in its new place at once,
 * and the next move starts from there. `send` writes one move and settles when the list was read
 * again.
 */
export function useMoved<T extends { id: string }>(
  list: readonly T[],
  send: (id: string, position: number) => Promise<unknown>,
): [shown: readonly T[], move: (id: string, position: number) => void] {
  const [order, setOrder] = useState<readonly string[] | null>(null)
  const newest = useRef(order)
  const [sending] = useState(createChain)
  const shown = useMemo(() => {
    if (!order) return list
    const places = new Map(order.map((id, at) => [id, at]))
    const placeOf = ({ id }: T) => places.get(id) ?? order.length
    return list.toSorted((a, b) => placeOf(a) - placeOf(b))
  }, [list, order])

  const show = (next: readonly string[] | null) => {
    newest.current = next
    setOrder(next)
  }
  const move = async (id: string, position: number) => {
    const others = (newest.current ?? list.map((each) => each.id)).filter((each) => each !== id)
    const next = others.toSpliced(position, 0, id)
    show(next)
    try {
      await sending.run(() => send(id, position))
    } finally {
      if (newest.current === next) show(null)
    }
  }
  return [shown, move]
}
