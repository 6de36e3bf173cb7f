import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import { inGroups } from '../../base/in-groups'
import { mergeWork } from '../merge/merge-work'
import type { ConflictHost } from './conflict-host'
import { ownStart } from './own-start'
import type { SeenVersion, SeenVersions } from './seen-versions'

/** By then a drive has brought a version to everybody who is online. */
const ARRIVED_MS = 10 * 60_000

/** What both sides of a conflict copy started from, or null: then nothing counts as deleted. */
export async function findStart(
  { root, history }: ConflictHost,
  seen: SeenVersions,
  { copy, original }: { copy: string; original: string },
  ...sides: [ours: string, theirs: string]
): Promise<string | null> {
  const own = await ownStart(history, original, ...sides)
  if (own !== null) return own
  const versions = await seen.list(original)
  const texts = await inGroups(versions, ({ hash }) => seen.text(original, hash))
  const others = texts.filter((text) => text !== null && !sides.includes(text)) as string[]
  const { mtimeMs, ctimeMs } = await stat(join(root, copy))
  // A teammate's clock may be ahead, but nobody finished it after it came.
  const finished = Math.min(mtimeMs, ctimeMs)
  const isKnown =
    others.length > 0 &&
    others[0] === texts[0] &&
    hadTime(versions[0]!, finished) &&
    (await mergeWork('related', original, others[0]!, sides[1]))
  return (await mergeWork('commonStart', isKnown ? others : ['', ...others], ...sides)) || null
}

/**
 * Whoever made a copy may never have had the first version that this machine saw:
 * an agent may have written into it right before, or both began the file apart.
 */
const hadTime = ({ at, written = at }: SeenVersion, finished: number): boolean =>
  finished >= at && finished >= written + ARRIVED_MS
