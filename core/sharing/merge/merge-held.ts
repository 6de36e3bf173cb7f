import type { Picks } from './clashes'
import { type HeldText, knownStart } from './known-start'
import { type MergeResult, mergeText } from './merge-text'
import type { OneOf } from './one-of'

export interface HeldMerge extends MergeResult {
  /** Somebody who knows more of where both began may say so any moment. */
  isUnsure: boolean
}

/** Merges two texts of a file by all that is known here of where they came from. */
export function mergeHeld(
  file: string,
  held: readonly HeldText[],
  ours: string,
  theirs: string,
  picks: Picks = {},
  onlyOne: OneOf = [],
): HeldMerge {
  const start = knownStart(file, held, ours, theirs)
  return {
    ...mergeText(file, start.text, ours, theirs, picks, onlyOne),
    isUnsure: !start.isCertain,
  }
}
