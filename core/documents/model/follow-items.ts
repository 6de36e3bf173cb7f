import { lcs } from '../../base/join/lcs'
import { isAlike } from '../../base/join/sentences'

/**
 * Where each item of a text is once somebody changed the text, found by what the items are called:
 * one that has other words now is still the same. -1 for those that are gone.
 */
export function followItems(before: readonly string[], after: readonly string[]): number[] {
  const places = before.map(() => -1)
  const free = new Set(after.keys())
  const pair = (old: number, now: number) => {
    places[old] = now
    free.delete(now)
  }
  const shared = lcs(before, after)
  for (const [old, now] of shared) pair(old, now)
  const left = () => [...before.keys()].filter((old) => places[old] === -1)
  for (const old of left()) {
    const moved = [...free].filter((now) => after[now] === before[old])
    if (moved.length === 1) pair(old, moved[0]!)
  }
  // Reworded ones stand between the same neighbours.
  let [fromOld, fromNow] = [0, 0]
  for (const [toOld, toNow] of [...shared, [before.length, after.length]] as const) {
    const isHere = (at: number, from: number, to: number) => at >= from && at < to
    const gone = () => left().filter((old) => isHere(old, fromOld, toOld))
    const come = () => [...free].filter((now) => isHere(now, fromNow, toNow))
    const isOpen = toOld > fromOld && toNow > fromNow
    for (const old of isOpen ? gone() : []) {
      const alike = come().find((now) => isAlike(before[old]!, after[now]!))
      if (alike !== undefined) pair(old, alike)
    }
    const rest = isOpen ? come() : []
    if (rest.length > 0 && gone().length === rest.length)
      for (const [at, old] of gone().entries()) pair(old, rest[at]!)
    ;[fromOld, fromNow] = [toOld + 1, toNow + 1]
  }
  return places
}
