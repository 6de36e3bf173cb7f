import type { Dirent, Stats } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { type AtomicOptions, writeFileAtomic } from '../system/atomic-file'
import { mkdir, rm } from '../system/quick-files'
import { quickEntries, quickLstat, quickStat } from '../system/quick-stat'
import { readFile } from '../system/read-file'
import { entryOf, landingOf, placeOf } from './workspace-path'

/**
 * The door to a Workspace's files, for whoever has its folder and a Workspace path. A folder from
 * somebody else may hold links to anywhere on this machine, and they survive a ZIP file and a clone:
 * one that leads out is refused, whoever made it.
 */

/** A folder may become a link, but hardly while its files are read. */
const KNOWN_MS = 1000
let known = new Map<string, Promise<string>>()
let knownSince = 0

/** Looked up once for all files of a folder, or opening a Workspace would take twice as long. */
function folderInside(root: string, folder: string): Promise<string> {
  const now = performance.now()
  if (now - knownSince > KNOWN_MS) {
    known = new Map()
    knownSince = now
  }
  const key = `${root}\0${folder}`
  const found = known.get(key) ?? landingOf(root, folder).then(({ absolute }) => absolute)
  known.set(key, found)
  return found
}

/** Where a path leads, for who only reads there. Fails for one that leads out. */
export async function pathInside(root: string, path: string): Promise<string> {
  const place = placeOf(root, path)
  if (!place.path) return place.absolute
  const entry = join(await folderInside(root, dirname(place.absolute)), basename(place.absolute))
  const isLink = (await quickLstat(entry))?.isSymbolicLink()
  return isLink ? (await landingOf(root, path)).absolute : entry
}

export function readInside(root: string, path: string): Promise<Buffer>
export function readInside(root: string, path: string, encoding: BufferEncoding): Promise<string>
export async function readInside(root: string, path: string, encoding?: BufferEncoding) {
  const file = await pathInside(root, path)
  return encoding ? readFile(file, encoding) : readFile(file)
}

/** Null when nothing can be reached there, or only by leaving the Workspace. */
export const lookInside = (root: string, path: string): Promise<Stats | null> =>
  pathInside(root, path).then(quickStat, () => null)

export const entriesInside = async (root: string, folder: string): Promise<Dirent[]> =>
  quickEntries(await pathInside(root, folder))

/** Writes past History, with the folders that are missing. Gives where the file lies. */
export async function writeInside(
  root: string,
  path: string,
  content: string | Uint8Array,
  options?: AtomicOptions,
): Promise<string> {
  const { absolute } = await landingOf(root, path)
  await mkdir(dirname(absolute), { recursive: true })
  await writeFileAtomic(absolute, content, options)
  return absolute
}

/** Removes a file past History, and of a link only the link. */
export async function removeInside(root: string, path: string): Promise<void> {
  await rm((await entryOf(root, path)).absolute, { force: true })
}
