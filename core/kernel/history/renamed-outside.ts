import { inGroups } from '../../base/in-groups'
import { dirname } from '../../base/text'
import { filesBelow } from '../file-tree'
import { isTakenInside, lookInside } from '../inside'
import type { HistoryStore } from './history-store'
import { inodeOf } from './inode'
import type { Timeline } from './timeline'

/**
 * Tells the timeline which records somebody renamed or moved in the Finder, with the app open or not: on
 * the disk, a folder stays what it is.
 */
export async function followRenames(history: HistoryStore, timeline: Timeline): Promise<void> {
  let folders: Map<string, string> | undefined
  const looked = new Set<string>()
  // The outer ones first: what lies in them comes along.
  for (const { path, inode, time } of timeline.met.toSorted((a, b) => depth(a) - depth(b))) {
    const { place, trashed } = timeline.trailOf(path, time)
    if (trashed !== null || looked.has(place)) continue
    looked.add(place)
    if (await isTakenInside(history.root, place)) continue
    folders ??= await foldersIn(history.root)
    const now = folders.get(inode)
    if (now !== undefined) timeline.wasMoved({ from: place, to: now })
  }
}

const depth = ({ path }: { path: string }): number => path.split('/').length

/** All that hold something, by what they are on the disk. */
async function foldersIn(root: string): Promise<Map<string, string>> {
  const folders = new Set<string>()
  for (const file of await filesBelow(root))
    for (let each = dirname(file); each && !folders.has(each); each = dirname(each))
      folders.add(each)
  const found = await inGroups([...folders], async (folder) => {
    const info = await lookInside(root, folder)
    return info ? [[inodeOf(info), folder] as const] : []
  })
  return new Map(found.flat())
}
