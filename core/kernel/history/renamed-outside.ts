import { inGroups } from '../../base/in-groups'
import { isWithin } from '../../base/moved-path'
import { dirname } from '../../base/text'
import { filesBelow } from '../file-tree'
import { isTakenInside, lookInside } from '../inside'
import type { HistoryStore } from './history-store'
import type { Standing, Timeline } from './timeline'

/** An entry's event is noted after its file was written; a long command notes it later. */
const NOTED_MS = 60_000
/** File systems tell times less exactly than the clock. */
const CLOCK_MS = 2000

/**
 * Tells the timeline which folders somebody renamed or moved in the Finder, with the app open or not: what
 * entries left in them is the same, and as old, under another name.
 */
export async function followRenames(history: HistoryStore, timeline: Timeline): Promise<void> {
  const { standing } = timeline
  const gone = await goneFolders(history.root, standing)
  if (gone.length === 0) return
  const files = await filesBelow(history.root)
  for (const from of gone) {
    const inside = standing.filter(({ path }) => isWithin(from, path))
    const to = await newNameOf(history, timeline, from, inside, files)
    if (to !== null) timeline.wasMoved({ from, to })
  }
}

/** The uppermost folders of those files that aren't there any more. */
async function goneFolders(root: string, standing: readonly Standing[]): Promise<string[]> {
  const folders = [...new Set(standing.map(({ path }) => dirname(path)))].filter(Boolean)
  const gone = await inGroups(folders, async (folder) => {
    let uppermost: string[] = []
    for (let each = folder; each && !(await isTakenInside(root, each)); each = dirname(each))
      uppermost = [each]
    return uppermost
  })
  return [...new Set(gone.flat())]
}

async function newNameOf(
  history: HistoryStore,
  timeline: Timeline,
  folder: string,
  inside: readonly Standing[],
  files: readonly string[],
): Promise<string | null> {
  for (const { path, version, at } of inside) {
    const rest = path.slice(folder.length)
    for (const file of files) {
      if (!file.endsWith(rest)) continue
      // Others may have begun with the same words.
      const isKnown = timeline.foundThere(file, version)
      if (isKnown ?? (await isAsOld(history, file, at, version))) return file.slice(0, -rest.length)
    }
  }
  return null
}

async function isAsOld(history: HistoryStore, file: string, at: string, version: string) {
  const found = await lookInside(history.root, file)
  const age = Date.parse(at) - (found?.mtimeMs ?? 0)
  return age > -CLOCK_MS && age < NOTED_MS && (await history.hashOf(file)) === version
}
