/** Places of numbers that never decrease, chosen so that their weights add up to the most. */
export function heaviestOrder(numbers: readonly number[], weights: readonly number[]): Set<number> {
  const ranks = new Map([...new Set(numbers)].sort((a, b) => a - b).map((n, rank) => [n, rank + 1]))
  const sums: number[] = []
  const before: number[] = []
  /** A Fenwick tree: the place at which the heaviest order up to some number ends. */
  const ends: number[] = new Array(ranks.size + 1).fill(-1)
  const heavier = (a: number, b: number) => ((sums[a] ?? 0) > (sums[b] ?? 0) ? a : b)
  for (const [place, n] of numbers.entries()) {
    let end = -1
    for (let rank = ranks.get(n)!; rank > 0; rank -= rank & -rank) end = heavier(end, ends[rank]!)
    before.push(end)
    sums.push((sums[end] ?? 0) + weights[place]!)
    for (let rank = ranks.get(n)!; rank < ends.length; rank += rank & -rank)
      ends[rank] = heavier(ends[rank]!, place)
  }
  const order = new Set<number>()
  for (let place = ends.reduce(heavier, -1); place >= 0; place = before[place]!) order.add(place)
  return order
}
