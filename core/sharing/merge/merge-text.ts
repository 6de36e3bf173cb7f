import { isProse } from '../../base/join/join-text'
import { lineBreakOf, linesFor } from '../../base/text'
import type { MergeConflict } from '../../kernel/model/team'
import { splitSummary } from '../../records/files/front-matter'
import { Clashes, type Picks } from './clashes'
import { mergeKind } from './merge-kind'
import { mergeEntries, mergeLines } from './merge-lines'
import { mergeYaml } from './merge-yaml'

export interface MergeResult {
  /** Always complete: a clash nobody picked for holds ours. */
  text: string
  conflicts: MergeConflict[]
  /** Clashes without a pick. */
  open: number
}

/**
 * Merges what two people made of one text. `base`, where both started, is null when unknown.
 * It comes out the same whoever merges: else two machines would put their texts in each
 * other's order for ever.
 */
export function mergeText(
  file: string,
  base: string | null,
  ours: string,
  theirs: string,
  picks: Picks = {},
): MergeResult {
  const texts = [base, ours, theirs] as const
  const breaks = new Set(
    texts.filter((text) => text?.includes('\n')).map((text) => lineBreakOf(text!)),
  )
  // An editor that ends lines in its own way has changed nothing.
  if (breaks.size > 1) {
    const [old, mine, yours] = texts.map((text) => text?.replaceAll('\r\n', '\n'))
    const merged = mergeText(file, old ?? null, mine!, yours!, picks)
    return { ...merged, text: base ? linesFor(base, merged.text) : merged.text }
  }
  const isSwapped = theirs < ours
  const sides = isSwapped ? ([theirs, ours] as const) : ([ours, theirs] as const)
  const clashes = new Clashes(picks, isSwapped)
  const text = /(^|\/)\.git(ignore|attributes)$/.test(file)
    ? mergeEntries(base, ...sides)
    : merge(file, clashes, base, ...sides)
  return { text, conflicts: clashes.met, open: clashes.open }
}

type Sides = [clashes: Clashes, base: string | null, one: string, other: string]

function merge(file: string, ...sides: Sides): string {
  const [, base, one, other] = sides
  // Before any parsing, so that it holds for broken files too.
  if (one === other || base === other) return one
  if (base === one) return other
  const kind = mergeKind(file)
  const whole = kind === 'markdown' ? mergeMarkdown(...sides) : null
  return (
    (kind === 'yaml' ? mergeYaml(...sides) : whole) ??
    mergeLines(...sides, { prose: isProse(file) })
  )
}

/** Front matter by key, the rest by line. Null when a front matter doesn't parse. */
function mergeMarkdown(...[clashes, base, one, other]: Sides): string | null {
  const mine = splitSummary(one)
  const yours = splitSummary(other)
  if (mine.front === null && yours.front === null) return null
  const old = base === null ? null : splitSummary(base)
  const front = mergeYaml(clashes, old && (old.front ?? ''), mine.front ?? '', yours.front ?? '')
  if (front === null) return null
  const body = mergeLines(clashes, old ? old.body : null, mine.body, yours.body, { prose: true })
  if (!front.trim()) return body
  const like = mine.front === null ? other : one
  const mark = like.startsWith('\ufeff') ? '\ufeff' : ''
  return mark + linesFor(like, `---\n${front.replace(/\r?\n$/, '')}\n---\n`) + body
}
