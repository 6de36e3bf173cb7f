import { inGroups } from '../../base/in-groups'
import { dirname } from '../../base/text'
import { filesBelow } from '../file-tree'
import { isTakenInside, lookInside } from '../inside'
import type { HistoryStore } from './history-store'
import { inodeOf } from './inode'
import { ownIdIn, recordsAbove } from './record-places'
import type { Timeline } from './timeline'

/**
 * Tells the timeline which records somebody renamed or moved in the Finder, with the app open or not: on
 * the disk, a folder stays what it is. Where a teammate did it, git and some drives make it anew: then its
 * id tells.
 */
export async function followRenames(
  history: HistoryStore,
  timeline: Timeline,
  entry: string,
): Promise<void> {
  let files: string[] | undefined
  let folders: Map<string, string> | undefined
  let records: Map<string, string> | undefined
  const there = new Map<string, boolean>()
  // The outer ones first: what lies in them comes along.
  const met = timeline.metSince(entry).sort((a, b) => depth(a) - depth(b))
  for (const { path, inode, id, time } of met) {
    const { place, trashed } = timeline.trailOf(path, time)
    if (trashed !== null) continue
    const isThere = there.get(place) ?? (await isTakenInside(history.root, place))
    there.set(place, isThere)
    if (isThere) continue
    files ??= await filesBelow(history.root)
    folders ??= await foldersOf(history.root, files)
    let now = folders.get(inode)
    if (now === undefined && id !== undefined) {
      records ??= await recordsIn(history, files)
      now = records.get(id)
    }
    if (now !== undefined) timeline.wasMoved({ from: place, to: now })
  }
}

const depth = ({ path }: { path: string }): number => path.split('/').length

/** All that hold something, by what they are on the disk. */
async function foldersOf(root: string, files: readonly string[]): Promise<Map<string, string>> {
  const folders = new Set<string>()
  for (const file of files)
    for (let each = dirname(file); each && !folders.has(each); each = dirname(each))
      folders.add(each)
  const found = await inGroups([...folders], async (folder) => {
    const info = await lookInside(root, folder)
    return info ? [[inodeOf(info), folder] as const] : []
  })
  return new Map(found.flat())
}

/** Their folders by their ids, but for those that several have: one is a copy. */
async function recordsIn(
  { root, recordFiles }: HistoryStore,
  files: readonly string[],
): Promise<Map<string, string>> {
  const own = files.filter((path) =>
    recordsAbove(path, recordFiles).some(({ file }) => file === path),
  )
  const ids = await inGroups(own, (file) => ownIdIn(root, file))
  const found = new Map<string, string>()
  const copied = new Set<string>()
  for (const [at, file] of own.entries()) {
    const id = ids[at]
    if (id === undefined) continue
    if (found.has(id)) copied.add(id)
    found.set(id, dirname(file))
  }
  for (const id of copied) found.delete(id)
  return found
}
