import { linesFor } from '../../base/text'
import type { MergeConflict } from '../../kernel/model/team'
import { splitSummary } from '../../records/files/front-matter'
import { Clashes, type Picks } from './clashes'
import { type MergeKind, mergeKind } from './merge-kind'
import { mergeEntries, mergeLines } from './merge-lines'
import { mergeYaml } from './merge-yaml'

export interface MergeResult {
  /** Always complete: a clash nobody picked for holds ours. */
  text: string
  conflicts: MergeConflict[]
  /** Clashes without a pick. */
  open: number
}

/** Merges what two people made of one text. `base`, where both started, is null when unknown. */
export function mergeText(
  file: string,
  base: string | null,
  ours: string,
  theirs: string,
  picks: Picks = {},
): MergeResult {
  const clashes = new Clashes(picks)
  const text = /(^|\/)\.git(ignore|attributes)$/.test(file)
    ? mergeEntries(base, ours, theirs)
    : merge(mergeKind(file), clashes, base, ours, theirs)
  return { text, conflicts: clashes.met, open: clashes.open }
}

type Sides = [clashes: Clashes, base: string | null, ours: string, theirs: string]

function merge(kind: MergeKind | null, ...sides: Sides): string {
  const [, base, ours, theirs] = sides
  // Before any parsing, so that it holds for broken files too.
  if (ours === theirs || base === theirs) return ours
  if (base === ours) return theirs
  if (kind === 'markdown') return mergeMarkdown(...sides) ?? mergeLines(...sides, { prose: true })
  return (kind === 'yaml' ? mergeYaml(...sides) : null) ?? mergeLines(...sides)
}

/** Front matter by key, the rest by line. Null when a front matter doesn't parse. */
function mergeMarkdown(...[clashes, base, ours, theirs]: Sides): string | null {
  const our = splitSummary(ours)
  const their = splitSummary(theirs)
  if (our.front === null && their.front === null) return null
  const old = base === null ? null : splitSummary(base)
  const front = mergeYaml(clashes, old && (old.front ?? ''), our.front ?? '', their.front ?? '')
  if (front === null) return null
  const body = mergeLines(clashes, old ? old.body : null, our.body, their.body, { prose: true })
  if (!front.trim()) return body
  const like = our.front === null ? theirs : ours
  const mark = like.startsWith('\ufeff') ? '\ufeff' : ''
  return mark + linesFor(like, `---\n${front.replace(/\r?\n$/, '')}\n---\n`) + body
}
