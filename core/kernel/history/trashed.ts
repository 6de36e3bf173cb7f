import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { inGroups } from '../../base/in-groups'
import { movedPath } from '../../base/moved-path'
import { dirname, extensionOf } from '../../base/text'
import { writeFileAtomic } from '../../system/atomic-file'
import { nullIfMissing } from '../../system/null-if-missing'
import { readFile } from '../../system/read-file'
import { listFolder } from '../file-tree'
import { lookInside, readInside } from '../inside'
import { newEventTime } from './entry-id'
import type { HistoryStore } from './history-store'
import { inodeOf } from './inode'
import { MAX_AGE_MS } from './prune'
import { followRenames } from './renamed-outside'
import { Timeline } from './timeline'
import { hasKeptVersions } from './versions'

/** What went to the Trash, and how it is known there from another of its name. */
export interface Trashed {
  /** Where it stood. */
  path: string
  /** ISO time, in the order of the entries' events. */
  at: string
  /** Its place on the disk, which the Trash doesn't change. */
  inode: string
  /** Itself, or a file in it that holds an id: a drive or a backup makes it anew. */
  text?: { path: string; hash: string }
}

const TRASHED = 'trashed.json'
const TEXTS = new Set(['.yaml', '.md'])
const OWN_ID = /^id:/m

/** Also what was put back since: nobody tells of that. */
async function trashedIn(dir: string): Promise<Trashed[]> {
  const text = await readFile(join(dir, TRASHED), 'utf8').catch(nullIfMissing)
  try {
    return JSON.parse(text ?? '[]') as Trashed[]
  } catch {
    return [] // a power cut may have emptied it: undo goes on
  }
}

/** Looks at what is about to go to the Trash, and gives the step that notes it; null where nothing is. */
export async function trashing(
  history: HistoryStore,
  path: string,
): Promise<(() => Promise<void>) | null> {
  const [dir, found] = await Promise.all([history.dir(), lookInside(history.root, path)])
  if (!dir || !found) return null
  // Hours of recording would have to be read first.
  const own = hasKeptVersions(path, found.size) ? path : null
  const file = found.isFile() ? own : await recordIn(history.root, path)
  const hash = file && (await history.hashOf(file))
  const thing = { path, inode: inodeOf(found), ...(hash && { text: { path: file, hash } }) }
  return async () => {
    const oldest = new Date(Date.now() - MAX_AGE_MS).toISOString()
    const known = (await trashedIn(dir)).filter(({ at }) => at > oldest)
    await mkdir(dir, { recursive: true, mode: 0o700 })
    const text = `${JSON.stringify([...known, { ...thing, at: newEventTime() }])}\n`
    await writeFileAtomic(join(dir, TRASHED), text, { mode: 0o600 })
  }
}

async function recordIn(root: string, folder: string): Promise<string | null> {
  const entries = await listFolder(root, folder)
  const filesFirst = entries.toSorted((a, b) => +(a.kind === 'dir') - +(b.kind === 'dir'))
  for (const { kind, path } of filesFirst) {
    const isRecord = async () =>
      TEXTS.has(extensionOf(path)) &&
      OWN_ID.test(await readInside(root, path, 'utf8').catch(() => ''))
    const found = kind === 'dir' ? await recordIn(root, path) : (await isRecord()) && path
    if (found) return found
  }
  return null
}

/** What entries did since one began, and what is in the Trash of that. */
export async function timelineSince(history: HistoryStore, entry: string): Promise<Timeline> {
  const trashed = await trashedIn((await history.dir())!)
  const timeline = new Timeline(await history.logsSince(entry), trashed)
  await findAgain(history, timeline)
  await followRenames(history, timeline, entry)
  return timeline
}

/**
 * Tells the timeline what is back from there. The last to go comes first: it may have had the name of one
 * that went before.
 */
async function findAgain(history: HistoryStore, timeline: Timeline): Promise<void> {
  const folders = new Map<string, Promise<Map<string, string>>>()
  for (const thing of timeline.trashed) {
    const ways = timeline.waysBack(thing)
    const isIt = await Promise.all(ways.map(({ place }) => isAt(history, timeline, thing, place)))
    const way = ways[isIt.indexOf(true)]
    if (way) {
      timeline.cameBack(thing, way.after)
      continue
    }
    // Where its name was taken, the system gave it another.
    const { place, after } = ways.at(-1)!
    const folder = dirname(place)
    const beside = folders.get(folder) ?? inodesIn(history.root, folder)
    folders.set(folder, beside)
    const other = (await beside).get(thing.inode)
    if (other !== undefined) timeline.cameBack(thing, after, other)
  }
}

async function isAt(history: HistoryStore, timeline: Timeline, thing: Trashed, place: string) {
  const found = await lookInside(history.root, place)
  if (!found || inodeOf(found) === thing.inode) return found !== null
  if (!thing.text) return false
  const { path, hash } = thing.text
  const file = movedPath(path, { from: thing.path, to: place })
  return (await history.hashOf(file)) === hash || timeline.sawAgain(thing, file, hash)
}

async function inodesIn(root: string, folder: string): Promise<Map<string, string>> {
  const found = await inGroups(await listFolder(root, folder), async ({ path }) => {
    const info = await lookInside(root, path)
    return info ? [[inodeOf(info), path] as const] : []
  })
  return new Map(found.flat())
}
