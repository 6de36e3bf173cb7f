import { matchLines } from './lcs'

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
export function stretches(old: string[] | null, ours: string[], theirs: string[]): Stretch[] {
  const before = commonGround(old ?? [], ours, theirs)
  const inOurs = new Map(matchLines(before, ours))
  const inTheirs = new Map(matchLines(before, theirs))
  const found: Stretch[] = []
  let [atOld, atOurs, atTheirs] = [0, 0, 0]
  for (let stable = 0; stable <= before.length; stable++) {
    const isEnd = stable === before.length
    // The rest of all three counts as what stands before a line after the last.
    const endOurs = isEnd ? ours.length : inOurs.get(stable)
    const endTheirs = isEnd ? theirs.length : inTheirs.get(stable)
    if (endOurs === undefined || endTheirs === undefined) continue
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
  const shared = new Set(matchLines(ours, theirs).map(([at]) => at))
  const places = new Map(matchLines(old, ours).map(([place, at]) => [at, place]))
  const kept = new Set(places.values())
  // One that somebody moved isn't new, and empty lines say nothing.
  const isOld = new Set([...old, ''])
  const ground: string[] = []
  let next = 0
  const addGone = () => {
    while (next < old.length && !kept.has(next)) ground.push(old[next++]!)
  }
  addGone()
  for (const [at, line] of ours.entries()) {
    if (places.has(at)) {
      ground.push(line)
      next++
      addGone()
    } else if (shared.has(at) && !isOld.has(line)) ground.push(line)
  }
  return ground
}
