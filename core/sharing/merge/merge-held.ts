import type { Picks } from './clashes'
import { withoutReturned } from './deleted-here'
import { knownStart } from './known-start'
import { type MergeResult, mergeText } from './merge-text'
import type { HeldText } from './pasts'

export interface HeldMerge extends MergeResult {
  /** Another machine may know better: what was deleted, or which side is but an earlier version. */
  isUnsure: boolean
}

/** Merges two texts of a file by all that it held on this machine, the oldest first. */
export function mergeHeld(
  file: string,
  held: readonly HeldText[],
  ours: string,
  theirs: string,
  picks: Picks = {},
): HeldMerge {
  const start = knownStart(file, held, ours, theirs)
  const merged = mergeText(file, start, ours, theirs, picks)
  const isUnsure = !held.some((each) => each.text === theirs)
  if (merged.conflicts.length > 0)
    return { ...merged, isUnsure: isUnsure || mayBeLater(file, held, ours, theirs) }
  // The file as a drive brought it may hold what was deleted here, and so may the copy.
  const place = held.findLastIndex(({ text }) => text === ours)
  const before = held[place]?.by === 'drive' ? held.slice(0, place) : held
  const text = withoutReturned(file, before, merged.text, ours) ?? merged.text
  return { ...merged, text, isUnsure }
}

const MOST_TRIED = 10

/** Whether nobody would have to be asked if both had had some text that this machine knows of. */
function mayBeLater(
  file: string,
  held: readonly HeldText[],
  ...sides: [ours: string, theirs: string]
): boolean {
  const others = held.filter(({ text }) => !sides.includes(text)).slice(-MOST_TRIED)
  return (
    others.length === 0 || others.some(({ text }) => mergeText(file, text, ...sides).open === 0)
  )
}
