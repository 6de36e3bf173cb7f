/*
 * Handles a file and its copy when either is too large to merge by content: the pair becomes a
 * single conflict over the whole file, settled by one pick.
 */
import { lookInside } from '../../kernel/inside'
import type { MergePick } from '../../kernel/model/team'
import type { HeldMerge } from '../merge/merge-held'
import type { ConflictHost } from './conflict-host'
import { isTooLarge } from './small-text'

export const isLargeCopy = async ({ root }: ConflictHost, original: string, copy: string) =>
  (await isTooLarge(root, original)) || (await isTooLarge(root, copy))

/** Nobody reads through megabytes: the researcher keeps the file or its copy. These are their hashes. */
export async function pickOne(
  { root }: ConflictHost,
  files: { original: string; path: string },
  [ours, theirs]: readonly [string, string],
  picks: Record<string, MergePick>,
): Promise<HeldMerge> {
  const size = async (file: string) =>
    `${(((await lookInside(root, file))?.size ?? 0) / 1e6).toFixed(1)} MB`
  // Made from both hashes, so a pick counts for these two contents only: when either file changes,
  // the question is open again.
  const key = `${ours.slice(0, 8)}${theirs.slice(0, 8)}`
  const sides = { ours: await size(files.original), theirs: await size(files.path) }
  // `text` carries the chosen hash, not content. Without a pick it is that of `ours`, with `open`
  // at 1.
  return {
    text: picks[key] === 'theirs' ? theirs : ours,
    conflicts: [{ key, label: 'The whole file', ...sides, prose: false }],
    open: picks[key] ? 0 : 1,
    isUnsure: false,
  }
}
