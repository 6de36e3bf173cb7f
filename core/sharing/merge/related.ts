import { lcs } from '../../base/join/lcs'
import { isMapping, readYaml } from '../../base/yaml'
import { frontMap, splitSummary } from '../../records/files/front-matter'
import { mergeKind } from './merge-kind'

/**
 * Whether a copy's text `b` belongs to the original's text `a`: a new file whose
 * name only looks like a copy's must not be merged away. Where the name is
 * certain, two records still stay two: a file that was just begun shares next to
 * nothing with what a teammate made of it.
 */
export function related(path: string, a: string, b: string, isCertain = false): boolean {
  const [one, other] = mergeKind(path) === 'yaml' ? [readYaml(a), readYaml(b)] : []
  if (one !== undefined && other !== undefined) return relatedData(one, other, isCertain)
  if (isCertain) return true
  const [lines, others] = [filledLines(a), filledLines(b)]
  return isShare(lcs(lines, others).length, [lines.length, others.length], 1 / 3)
}

/** How much of two texts is the same, up to 1; 0 where they aren't related. */
export function likeness(path: string, a: string, b: string): number {
  const [id, otherId] = [a, b].map((text) => topId(frontMap(splitSummary(text).front)))
  // Two Findings have the same keys, and may have the same evidence.
  if (id !== otherId) return 0
  const [lines, others] = [filledLines(a), filledLines(b)]
  if (lines.length === 0 || others.length === 0 || !related(path, a, b)) return 0
  return (2 * lcs(lines, others).length) / (lines.length + others.length)
}

function relatedData(a: unknown, b: unknown, isCertain: boolean): boolean {
  const [top, otherTop] = [topId(a), topId(b)]
  if (top !== null || otherTop !== null) return top === otherTop
  if (isCertain) return true
  const [ids, otherIds] = [new Set(idsIn(a)), new Set(idsIn(b))]
  if (ids.size > 0 && otherIds.size > 0) return sharesOf(ids, otherIds, 1 / 3)
  return sharesOf(keysOf(a), keysOf(b), 1 / 2)
}

const sharesOf = (a: Set<string>, b: Set<string>, share: number) =>
  isShare([...a].filter((each) => b.has(each)).length, [a.size, b.size], share)

/** Where one side holds nothing, nothing speaks against it. */
function isShare(shared: number, sizes: [number, number], share: number): boolean {
  const smaller = Math.min(...sizes)
  return smaller === 0 || shared >= smaller * share
}

const topId = (value: unknown): string | null =>
  isMapping(value) && Object.hasOwn(value, 'id') ? String(value.id) : null

function idsIn(value: unknown): string[] {
  if (Array.isArray(value)) return value.flatMap(idsIn)
  if (!isMapping(value)) return []
  const { id } = value
  const own = typeof id === 'string' || typeof id === 'number' ? [String(id)] : []
  return [...own, ...Object.values(value).flatMap(idsIn)]
}

const keysOf = (value: unknown): Set<string> =>
  new Set(typeof value === 'object' && value !== null ? Object.keys(value) : [])

const filledLines = (text: string): string[] => text.split('\n').filter((line) => line.trim())
