export interface DiffLine {
  /** `removed` lines are only in the first text, `added` ones only in the second. */
  kind: 'same' | 'removed' | 'added'
  text: string
}

/** The table of line pairs would take more memory than the page has. */
const MOST_PAIRS = 4_000_000

const asKind = (kind: DiffLine['kind'], lines: readonly string[]): DiffLine[] =>
  lines.map((text) => ({ kind, text }))

/** How two texts differ, line by line. */
export function lineDiff(before: string, after: string): DiffLine[] {
  const a = before.split('\n')
  const b = after.split('\n')
  const shorter = Math.min(a.length, b.length)
  let start = 0
  while (start < shorter && a[start] === b[start]) start++
  let end = 0
  while (end < shorter - start && a.at(-1 - end) === b.at(-1 - end)) end++
  return [
    ...asKind('same', a.slice(0, start)),
    ...middle(a.slice(start, a.length - end), b.slice(start, b.length - end)),
    ...asKind('same', a.slice(a.length - end)),
  ]
}

function middle(x: readonly string[], y: readonly string[]): DiffLine[] {
  if (x.length * y.length > MOST_PAIRS) return [...asKind('removed', x), ...asKind('added', y)]
  /** The most lines in common from `i` and `j` on. */
  const width = y.length + 1
  const common = new Uint32Array((x.length + 1) * width)
  const at = (i: number, j: number) => common[i * width + j] ?? 0
  for (let i = x.length - 1; i >= 0; i--)
    for (let j = y.length - 1; j >= 0; j--)
      common[i * width + j] =
        x[i] === y[j] ? at(i + 1, j + 1) + 1 : Math.max(at(i + 1, j), at(i, j + 1))

  const lines: DiffLine[] = []
  let [i, j] = [0, 0]
  while (i < x.length || j < y.length) {
    if (i < x.length && x[i] === y[j]) {
      lines.push({ kind: 'same', text: x[i]! })
      i++
      j++
    } else if (i < x.length && (j === y.length || at(i + 1, j) >= at(i, j + 1)))
      lines.push({ kind: 'removed', text: x[i++]! })
    else lines.push({ kind: 'added', text: y[j++]! })
  }
  return lines
}
