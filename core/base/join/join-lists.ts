import type { Sides } from './join-sentences'

/**
 * One list from what two people made of it: what either added is there, what either took away is
 * gone, unless the other changed it. Of an item that both changed, ours stays.
 */
export function joinLists<T>(
  old: readonly T[],
  ours: readonly T[],
  theirs: readonly T[],
  keyOf: (item: T) => string,
): T[] {
  const [oldItems, ourItems, theirItems] = [old, ours, theirs].map(
    (list) => new Map(list.map((item) => [keyOf(item), item])),
  ) as Sides<Map<string, T>>
  const isUntouched = (item: T, key: string) =>
    oldItems.has(key) && JSON.stringify(item) === JSON.stringify(oldItems.get(key))
  const keys = joinOrder([...oldItems.keys()], [...ourItems.keys()], [...theirItems.keys()])
  return keys.flatMap((key) => {
    const [our, their] = [ourItems.get(key), theirItems.get(key)]
    if (our === undefined) return their === undefined || isUntouched(their, key) ? [] : [their]
    if (their === undefined) return isUntouched(our, key) ? [] : [our]
    return [isUntouched(our, key) ? their : our]
  })
}

/** Every key of both: in the order of whoever moved something, else in ours. */
export function joinOrder(
  old: readonly string[],
  ours: readonly string[],
  theirs: readonly string[],
): string[] {
  const [first, other] =
    isSorted(ours, old) && !isSorted(theirs, old) ? [theirs, ours] : [ours, theirs]
  const order = [...first]
  const known = new Set(order)
  // What the other put above all that both have stands there.
  const top = other.find((key) => known.has(key))
  let above: string | undefined
  for (const key of other) {
    if (!known.has(key)) {
      const place = above === undefined ? order.indexOf(top ?? '') : order.indexOf(above) + 1
      order.splice(place < 0 ? order.length : place, 0, key)
      known.add(key)
    }
    above = key
  }
  return order
}

/** Whether nobody moved the keys that were there before. */
function isSorted(keys: readonly string[], before: readonly string[]): boolean {
  const [now, then] = [new Set(keys), new Set(before)]
  const stayed = before.filter((key) => now.has(key))
  return keys.filter((key) => then.has(key)).every((key, at) => key === stayed[at])
}
