import { breaks } from '../../base/join/breaks'
import { isProse } from '../../base/join/join-text'
import { extensionOf, lineBreakOf, linesFor } from '../../base/text'
import type { MergeConflict } from '../../kernel/model/team'
import { splitSummary } from '../../records/files/front-matter'
import { Clashes, type Picks } from './clashes'
import { mergeJson } from './merge-json'
import { mergeKind } from './merge-kind'
import { mergeEntries, mergeLines, mergeTable } from './merge-lines'
import { mergeYaml } from './merge-yaml'
import type { OneOf } from './one-of'

export interface MergeResult {
  /** Always complete: a clash nobody picked for holds ours. */
  text: string
  conflicts: MergeConflict[]
  /** Clashes without a pick. */
  open: number
}

/**
 * Merges what two people made of one text. `old`, where both started, is null when unknown.
 * It comes out the same whoever merges: else two machines would put their texts in each
 * other's order for ever.
 */
export function mergeText(
  file: string,
  old: string | null,
  ours: string,
  theirs: string,
  picks: Picks = {},
  onlyOne: OneOf = [],
): MergeResult {
  const texts = [old, ours, theirs] as const
  const breaks = new Set(
    texts.filter((text) => text?.includes('\n')).map((text) => lineBreakOf(text!)),
  )
  // An editor that ends lines in its own way has changed nothing.
  if (breaks.size > 1) {
    const plain = texts.map((text) => text?.replaceAll('\r\n', '\n') ?? null)
    const merged = mergeText(file, ...(plain as [string | null, string, string]), picks, onlyOne)
    return { ...merged, text: old ? linesFor(old, merged.text) : merged.text }
  }
  const isSwapped = theirs < ours
  const sides = isSwapped ? ([theirs, ours] as const) : ([ours, theirs] as const)
  const clashes = new Clashes(picks, isSwapped, onlyOne)
  const text = /(^|\/)\.git(ignore|attributes)$/.test(file)
    ? mergeEntries(old, ...sides)
    : mergeReadably(file, clashes, old, ...sides)
  return { text, conflicts: clashes.met, open: clashes.open }
}

const OUTPUT = /(?:^|\/)analyses\/[^/]+\/outputs\//

/** In the order that is the same on every machine. */
type Sides = [clashes: Clashes, old: string | null, first: string, second: string]

function mergeReadably(file: string, ...sides: Sides): string {
  const [clashes, , first, second] = sides
  const text = merge(file, ...sides)
  if (!breaks(file, text, first, second)) return text
  clashes.met.length = 0
  return wholeFile(clashes, first, second)
}

/** One of the two as it is. */
function wholeFile(clashes: Clashes, ...sides: [first: string, second: string]): string {
  const pick = clashes.add(['output'], { label: 'the file', sides, prose: false })
  return clashes.ours(...((pick === 'theirs' ? sides.toReversed() : sides) as typeof sides))
}

function merge(file: string, ...sides: Sides): string {
  const [clashes, old, first, second] = sides
  // Before any parsing, so that it holds for broken files too.
  if (first === second || old === second) return first
  if (old === first) return second
  // Half of what one run saved and half of another's would be nobody's result.
  if (OUTPUT.test(file)) return wholeFile(clashes, first, second)
  const kind = mergeKind(file)
  if (extensionOf(file) === '.csv' && old) return mergeTable(clashes, old, first, second)
  const whole = kind === 'markdown' ? mergeMarkdown(...sides) : null
  const settings = extensionOf(file) === '.json' ? mergeJson(old, first, second) : null
  return (
    (kind === 'yaml' ? mergeYaml(...sides) : (whole ?? settings)) ??
    mergeLines(...sides, { prose: isProse(file) })
  )
}

/** Front matter by key, the rest by line. Null when a front matter doesn't parse. */
function mergeMarkdown(...[clashes, old, first, second]: Sides): string | null {
  const sides = [splitSummary(first), splitSummary(second)] as const
  if (sides.every(({ front }) => front === null)) return null
  const before = old === null ? null : splitSummary(old)
  const fronts = [sides[0].front ?? '', sides[1].front ?? ''] as const
  const front = mergeYaml(clashes, before && (before.front ?? ''), ...fronts)
  if (front === null) return null
  const bodies = [sides[0].body, sides[1].body] as const
  const body = mergeLines(clashes, before ? before.body : null, ...bodies, { prose: true })
  if (!front.trim()) return body
  const like = sides[0].front === null ? second : first
  const mark = like.startsWith('\ufeff') ? '\ufeff' : ''
  return mark + linesFor(like, `---\n${front.replace(/\r?\n$/, '')}\n---\n`) + body
}
