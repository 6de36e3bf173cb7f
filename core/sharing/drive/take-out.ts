import { join } from 'node:path'
import { basename } from '../../base/text'
import { OvertakenError } from '../../kernel/model/errors'
import { mergeWork } from '../merge/merge-work'
import type { ConflictHost } from './conflict-host'
import { hasNewCopy } from './find-copy'
import { heldTexts } from './held-texts'
import type { SeenVersions } from './seen-versions'
import { readSmallText } from './small-text'

/** A copy that is gone. Several machines may merge it at once. */
export interface MergedCopy {
  /** When it was first there. */
  since: number
  /** Any text that comes before may be another machine's merge of it. */
  until: number
  /** Another machine merged it just now. */
  isNew: boolean
}

/**
 * Takes out of files what was deleted here and a drive brought back: a teammate's Mac that merges a
 * copy can't know of that. `merged` are the files whose copy is gone since a short while.
 */
export async function takeOutDeleted(
  host: ConflictHost,
  seen: SeenVersions,
  paths: readonly string[],
  merged: ReadonlyMap<string, MergedCopy>,
): Promise<void> {
  const entries = paths.length > 0 ? await host.history.list().catch(() => []) : []
  const changedHere = new Set(entries.flatMap(({ files }) => files.map(({ path }) => path)))
  for (const path of paths)
    if (changedHere.has(path)) await takeOutOf(host, seen, path, merged.get(path))
}

async function takeOutOf(
  { root, history, ...host }: ConflictHost,
  seen: SeenVersions,
  path: string,
  copy: MergedCopy | undefined,
): Promise<void> {
  const text = await readSmallText(join(root, path))
  const held = await heldTexts({ history, ...host }, seen, path)
  const place = held.findLastIndex(({ by }) => by !== 'copy')
  const newest = held[place]
  // What a program here put back, somebody wants.
  const isBrought = newest?.by === 'drive' || (copy?.isNew && newest?.by === 'unknown')
  if (text === null || newest?.text !== text || !isBrought) return
  const before = held.slice(0, place)
  const left = copy
    ? await mergeWork('withoutReturned', path, before, text, copy.since)
    : await mergeWork('withoutDeleted', path, before, text, newest.at)
  // A merge of what waits there knows more than this.
  if (left === null || (await hasNewCopy({ root, ...host }, seen, path))) return
  const label = `Take out again what was deleted in ${basename(path)}`
  await history
    .action({ actor: 'you', label, owner: 'teammate' }, () =>
      host.writeFile(path, left, { over: text }),
    )
    .catch((problem) => {
      if (!(problem instanceof OvertakenError)) throw problem // the change brings a new look
    })
}
