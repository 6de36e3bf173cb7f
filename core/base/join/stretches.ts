import { matchLines, mostAlike } from './lcs'
import { inOutline } from './outline'
import { likenessOf } from './sentences'

type Range = [from: number, to: number]

/** What stands between two lines that all three texts share. */
export interface Stretch {
  before: string[]
  ours: Range
  theirs: Range
  /** Our place of the shared line behind it; null at the end. */
  shared: number | null
}

/** Lines up what two people made of some lines; `old` is null when nobody knows those. */
export function stretches(
  old: string[] | null,
  ours: string[],
  theirs: string[],
  isProse = false,
): Stretch[] {
  const linedUp = (lines: string[]) =>
    [lines, new Map(matchLines(lines, ours)), new Map(matchLines(lines, theirs))] as const
  let [before, inOurs, inTheirs] = linedUp(commonGround(old ?? [], ours, theirs))
  if (isProse) {
    // One that both wrote, each on another side of some other line, was taken out by nobody. Prose has
    // its repeats taken out later; code may have a line twice.
    const isOld = new Set(old)
    const known = before.filter(
      (line, at) => isOld.has(line) || (inOurs.has(at) && inTheirs.has(at)),
    )
    if (known.length < before.length) [before, inOurs, inTheirs] = linedUp(known)
  }
  const found: Stretch[] = []
  let [atOld, atOurs, atTheirs] = [0, 0, 0]
  for (let stable = 0; stable <= before.length; stable++) {
    const isEnd = stable === before.length
    // The rest of all three counts as what stands before a line after the last.
    const endOurs = isEnd ? ours.length : inOurs.get(stable)
    const endTheirs = isEnd ? theirs.length : inTheirs.get(stable)
    if (endOurs === undefined || endTheirs === undefined) continue
    // Between two that changed, an empty line says nothing: another may have come before it.
    if (isProse && !isEnd && !before[stable]!.trim()) continue
    found.push({
      before: before.slice(atOld, stable),
      ours: [atOurs, endOurs],
      theirs: [atTheirs, endTheirs],
      shared: isEnd ? null : endOurs,
    })
    ;[atOld, atOurs, atTheirs] = [stable + 1, endOurs + 1, endTheirs + 1]
  }
  return found
}

/**
 * The old lines and, among them, what both sides have written since. Without
 * these, two long texts would hang together by their empty lines only, and what
 * both wrote would stand twice.
 */
function commonGround(old: string[], ours: string[], theirs: string[]): string[] {
  const kept = new Map(matchLines(old, ours))
  const places = new Map([...kept].map(([place, at]) => [at, place]))
  const inTheirs = new Map(matchLines(old, theirs))
  const shared = new Map(matchLines(inOutline(ours), inOutline(theirs)))
  // One that somebody moved isn't new, and empty lines say nothing.
  const isOld = new Set([...old, ''])
  let versions: ReadonlyMap<number, number> | undefined
  const changed = () => (versions ??= changedLines(old, ours, kept))
  const ground: string[] = []
  let next = 0
  const addUntil = (place: number) => {
    while (next < place) ground.push(old[next++]!)
  }
  for (const [at, line] of ours.entries()) {
    const place = places.get(at)
    const inOther = shared.get(at)
    if (place !== undefined) {
      addUntil(place + 1)
    } else if (inOther !== undefined && !isOld.has(line)) {
      // What only ours took out stands on the side of the new line where theirs has it, and what both
      // changed where ours has its words. All that was above one of those still is.
      let above = next
      for (let place = next; place < old.length && !kept.has(place); place++) {
        const isAbove = inTheirs.has(place)
          ? inTheirs.get(place)! < inOther
          : (changed().get(place) ?? -1) <= at
        if (isAbove) above = place + 1
        else if (inTheirs.has(place)) break
      }
      addUntil(above)
      ground.push(line)
    }
  }
  addUntil(old.length)
  return ground
}

/** Where lines are now that some words of theirs are left of, between those that stayed. */
function changedLines(old: string[], now: string[], kept: ReadonlyMap<number, number>) {
  const changed = new Map<number, number>()
  let [from, start] = [0, 0]
  for (const [to, end] of [...kept, [old.length, now.length] as const]) {
    const [atOld, atNow] = [from, start]
    const likeness = (a: number, b: number) => likenessOf(old[atOld + a]!, now[atNow + b]!)
    for (const [a, b] of mostAlike(to - from, end - start, likeness))
      changed.set(atOld + a, atNow + b)
    ;[from, start] = [to + 1, end + 1]
  }
  return changed
}
