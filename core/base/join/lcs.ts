/** Beyond so many insertions and deletions the differing middle counts as changed as a whole. */
const MAX_EDITS = 4000

export type Pair = [inA: number, inB: number]

/** The lines that two texts share, as pairs of positions that increase in both. */
export function lcs(a: readonly string[], b: readonly string[]): Pair[] {
  const shorter = Math.min(a.length, b.length)
  let start = 0
  while (start < shorter && a[start] === b[start]) start++
  let end = 0
  while (end < shorter - start && a[a.length - 1 - end] === b[b.length - 1 - end]) end++

  const pairs: Pair[] = []
  for (let at = 0; at < start; at++) pairs.push([at, at])
  const numbers = new Map<string, number>()
  const numbered = (lines: readonly string[]) =>
    Int32Array.from(lines.slice(start, lines.length - end), (line) => {
      const number = numbers.get(line) ?? numbers.size
      numbers.set(line, number)
      return number
    })
  const middle = start + end < shorter ? myers(numbered(a), numbered(b)) : []
  for (const [inA, inB] of middle) pairs.push([inA + start, inB + start])
  for (let left = end; left > 0; left--) pairs.push([a.length - left, b.length - left])
  return pairs
}

/** Myers' greedy search: the furthest position on each diagonal, one more edit a pass. */
function myers(a: Int32Array, b: Int32Array): Pair[] {
  const n = a.length
  const m = b.length
  if (n === 0 || m === 0) return []
  const most = Math.min(n + m, MAX_EDITS)
  const centre = most + 1
  const furthest = new Int32Array(2 * most + 4)
  const trace: Int32Array[] = []

  const comesFromAbove = (reached: Int32Array, middle: number, k: number, edits: number) =>
    k === -edits || (k !== edits && reached[middle + k - 1]! < reached[middle + k + 1]!)

  for (let edits = 0; edits <= most; edits++) {
    trace.push(furthest.slice(centre - edits - 1, centre + edits + 2))
    for (let k = -edits; k <= edits; k += 2) {
      const above = comesFromAbove(furthest, centre, k, edits)
      let x = above ? furthest[centre + k + 1]! : furthest[centre + k - 1]! + 1
      while (x < n && x - k < m && a[x] === b[x - k]) x++
      furthest[centre + k] = x
      if (x >= n && x - k >= m) return pairsOf()
    }
  }
  return []

  function pairsOf(): Pair[] {
    const pairs: Pair[] = []
    let x = n
    let y = m
    for (let edits = trace.length - 1; edits >= 0; edits--) {
      const reached = trace[edits]!
      const middle = edits + 1
      const k = x - y
      const previous = comesFromAbove(reached, middle, k, edits) ? k + 1 : k - 1
      const fromX = edits === 0 ? 0 : reached[middle + previous]!
      const fromY = edits === 0 ? 0 : fromX - previous
      while (x > fromX && y > fromY) pairs.push([--x, --y])
      x = fromX
      y = fromY
    }
    return pairs.reverse()
  }
}

/**
 * The lines that two texts share, those first that stand only once in each: by length alone, two
 * texts would rather hang together by their empty lines than by one with words.
 */
export function matchLines(a: readonly string[], b: readonly string[]): Pair[] {
  const [placesA, placesB] = [onlyOnce(a), onlyOnce(b)]
  const shared = [placesA, placesB].map((places) =>
    [...places.keys()].filter((line) => placesA.has(line) && placesB.has(line)),
  ) as [string[], string[]]
  const anchors = lcs(...shared).map(([at]): Pair => {
    const line = shared[0][at]!
    return [placesA.get(line)!, placesB.get(line)!]
  })
  const pairs: Pair[] = []
  let [fromA, fromB] = [0, 0]
  for (const [toA, toB] of [...anchors, [a.length, b.length] as const]) {
    for (const [inA, inB] of lcs(a.slice(fromA, toA), b.slice(fromB, toB)))
      pairs.push([inA + fromA, inB + fromB])
    if (toA < a.length) pairs.push([toA, toB])
    ;[fromA, fromB] = [toA + 1, toB + 1]
  }
  return pairs
}

/** Where the lines with words are that a text has once, in their order. */
function onlyOnce(lines: readonly string[]): Map<string, number> {
  const places = new Map<string, number>()
  const repeated = new Set<string>()
  for (const [place, line] of lines.entries())
    if (places.has(line)) repeated.add(line)
    else if (/[\p{L}\p{N}]/u.test(line)) places.set(line, place)
  for (const line of repeated) places.delete(line)
  return places
}

/** Beyond so many, each is paired with the one in its place. */
const MOST_PAIRS = 40_000

/** The places of two lists, paired in the order of both, that are worth most together. */
export function mostAlike(n: number, m: number, worth: (a: number, b: number) => number): Pair[] {
  if (n * m > MOST_PAIRS) return Array.from({ length: Math.min(n, m) }, (_, at) => [at, at])
  const best = Array.from({ length: n + 1 }, () => new Float64Array(m + 1))
  const paired = Array.from({ length: n }, () => new Float64Array(m))
  for (let a = n - 1; a >= 0; a--)
    for (let b = m - 1; b >= 0; b--) {
      const gain = worth(a, b)
      paired[a]![b] = gain && gain + best[a + 1]![b + 1]!
      best[a]![b] = Math.max(paired[a]![b]!, best[a + 1]![b]!, best[a]![b + 1]!)
    }
  const pairs: Pair[] = []
  for (let a = 0, b = 0; a < n && b < m; ) {
    if (paired[a]![b]! > 0 && paired[a]![b] === best[a]![b]) pairs.push([a++, b++])
    else if (best[a]![b] === best[a]![b + 1]) b++
    else a++
  }
  return pairs
}
