import { lcs } from './match-lines'

type Range = [from: number, to: number]

/** What stands between two lines that all three texts share. */
export interface Stretch {
  old: Range
  ours: Range
  theirs: Range
  /** Our shared line behind it; null at the end. */
  shared: number | null
}

/** Lines up three versions; without a known `old`, what both sides share stands for it. */
export function stretches(old: string[] | null, ours: string[], theirs: string[]): Stretch[] {
  const before = old ?? lcs(ours, theirs).map(([at]) => ours[at]!)
  const inOurs = new Map(lcs(before, ours))
  const inTheirs = new Map(lcs(before, theirs))
  const found: Stretch[] = []
  let [atOld, atOurs, atTheirs] = [0, 0, 0]
  for (let stable = 0; stable <= before.length; stable++) {
    const isEnd = stable === before.length
    // The rest of all three counts as what stands before a line after the last.
    const endOurs = isEnd ? ours.length : inOurs.get(stable)
    const endTheirs = isEnd ? theirs.length : inTheirs.get(stable)
    if (endOurs === undefined || endTheirs === undefined) continue
    found.push({
      old: [atOld, stable],
      ours: [atOurs, endOurs],
      theirs: [atTheirs, endTheirs],
      shared: isEnd ? null : endOurs,
    })
    ;[atOld, atOurs, atTheirs] = [stable + 1, endOurs + 1, endTheirs + 1]
  }
  return found
}
