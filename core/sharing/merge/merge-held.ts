import type { MergeConflict } from '../../kernel/model/team'
import type { Picks } from './clashes'
import { withoutReturned } from './deleted-here'
import { knownStart } from './known-start'
import { type MergeResult, mergeText } from './merge-text'
import type { HeldText } from './pasts'
import { REMOVED } from './shown'

export interface HeldMerge extends MergeResult {
  /** Another machine may know better: what was deleted, or which side is but an earlier version. */
  isUnsure: boolean
}

/**
 * Merges two texts of a file by all that it held on this machine, the oldest first. A drive has
 * usually brought a text to the others `syncedAfter` that time: this decides only who is asked when.
 */
export function mergeHeld(
  file: string,
  held: readonly HeldText[],
  ours: string,
  theirs: string,
  picks: Picks = {},
  syncedAfter = 0,
): HeldMerge {
  const start = knownStart(file, held, ours, theirs)
  const merge = (given: Picks) => mergeText(file, start, ours, theirs, given)
  const isUnsure = !held.some(({ text }) => text === theirs)
  let merged = merge(picks)
  if (merged.open > 0 && (isUnsure || mayBeLater(file, held, syncedAfter, ours, theirs))) {
    // What may have been deleted stays: whoever did so takes it out again.
    const kept = Object.fromEntries(merged.conflicts.flatMap((each) => staying(each) ?? []))
    merged = merge({ ...kept, ...picks })
    const conflicts = merged.conflicts.filter(({ key }) => !Object.hasOwn(kept, key))
    if (conflicts.length > 0) return { ...merged, conflicts, isUnsure: true }
  } else if (merged.conflicts.length > 0) return { ...merged, isUnsure: false }
  // The file as a drive brought it may hold what was deleted here, and so may the copy.
  const since = held.findLast(({ text }) => text === theirs)?.at
  const text = withoutReturned(file, held, merged.text, since) ?? merged.text
  return { text, conflicts: [], open: 0, isUnsure }
}

function staying({ key, ours, theirs }: MergeConflict): [string, 'ours' | 'theirs'][] | null {
  const isGone = (side: string) => side === REMOVED || side.trim() === ''
  if (isGone(ours)) return [[key, 'theirs']]
  return isGone(theirs) ? [[key, 'ours']] : null
}

const MOST_TRIED = 10

/** Whether nobody would have to be asked if both had had some text that this machine knows of. */
function mayBeLater(
  file: string,
  held: readonly HeldText[],
  syncedAfter: number,
  ...sides: [ours: string, theirs: string]
): boolean {
  const others = held.filter(({ text }) => !sides.includes(text))
  const came = held.findLast(({ text }) => text === sides[0])?.at ?? Number.POSITIVE_INFINITY
  const sent = others.filter(({ at = 0 }) => at + syncedAfter <= came).slice(-MOST_TRIED)
  return others.length === 0 || sent.some(({ text }) => mergeText(file, text, ...sides).open === 0)
}
