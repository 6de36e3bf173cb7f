import type { Dirent, Stats } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { type AtomicOptions, writeFileAtomic } from '../system/atomic-file'
import { mkdir, rm } from '../system/quick-files'
import { quickEntries, quickLstat, quickStat } from '../system/quick-stat'
import { contentOf } from '../system/read-file'
import { LeadsOutError } from './model/errors'
import { isInside, isThere, landingOf, placeOf, realPlace } from './workspace-path'

/**
 * The door to a Workspace's files, for whoever has its folder and a Workspace path. A folder from
 * somebody else may hold links to anywhere on this machine, and they survive a ZIP file and a clone:
 * one that leads out is refused, whoever made it. A test finds who goes past it.
 */

/** What stands at a path, once its links are followed; `found` is null for nothing. */
export interface Seen {
  file: string
  found: Stats | null
}

/** A folder may become a link, but hardly while its files are read. */
const KNOWN_MS = 1000
let known = new Map<string, Promise<string>>()
let knownSince = 0

/**
 * A folder by its absolute path. Looked up once for all that is in it, or reading a Workspace would
 * take twice as long.
 */
function folderInside(root: string, folder: string): Promise<string> {
  const now = performance.now()
  if (now - knownSince > KNOWN_MS) {
    known = new Map()
    knownSince = now
  }
  const key = `${root}\0${folder}`
  const before = known.get(key)
  if (before) return before
  const found = whereFolderLeads(root, folder)
  known.set(key, found)
  found.catch(() => known.delete(key)) // a drive may be back at the next look
  return found
}

const whereFolderLeads = async (root: string, folder: string): Promise<string> =>
  folder === root ? (await landingOf(root, '')).absolute : pathInside(root, folder)

/** Looks at a file that is about to be read. */
export async function seenInside(root: string, path: string): Promise<Seen> {
  const file = await entryInside(root, path)
  const found = await quickLstat(file)
  if (!found?.isSymbolicLink()) return { file, found }
  const landing = await landingOf(root, path)
  return { file: landing.absolute, found: await quickStat(landing.absolute) }
}

/** Where a path leads, for other programs and for who needs more than is here. */
export const pathInside = async (root: string, path: string): Promise<string> =>
  (await seenInside(root, path)).file

/** Null when nothing can be reached there without leaving the Workspace. */
export async function lookInside(root: string, path: string): Promise<Stats | null> {
  const place = placeOf(root, path) // who names a place outside is told so
  return seenInside(root, place.path).then(
    ({ found }) => found,
    () => null,
  )
}

export function readInside(root: string, path: string): Promise<Buffer>
export function readInside(root: string, path: string, encoding: BufferEncoding): Promise<string>
export async function readInside(root: string, path: string, encoding?: BufferEncoding) {
  const { file, found } = await seenInside(root, path)
  const content = await contentOf(file, found)
  return encoding ? content.toString(encoding) : content
}

export const entriesInside = async (root: string, folder: string): Promise<Dirent[]> =>
  quickEntries(await pathInside(root, folder))

/** Where the entry itself stands, be it a link that leads anywhere. */
export async function entryInside(root: string, path: string): Promise<string> {
  const { absolute } = placeOf(root, path)
  if (absolute === root) return folderInside(root, root)
  return join(await folderInside(root, dirname(absolute)), basename(absolute))
}

/** Whether anything has the name. Behind a link that leads out none is free. */
export const isTakenInside = (root: string, path: string): Promise<boolean> =>
  entryInside(root, path).then(isThere, (problem) => {
    if (problem instanceof LeadsOutError) return true
    throw problem
  })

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

/** What may be saved anywhere passes the door where that is in the Workspace. */
export async function placeToSave(root: string, file: string): Promise<string> {
  const real = join(await realPlace(dirname(file)), basename(file))
  const inside = [file, real].find((each) => isInside(root, each))
  return inside === undefined ? file : pathInside(root, inside)
}

/** Removes a file past History, and of a link only the link. */
export const removeInside = async (root: string, path: string): Promise<void> =>
  rm(await entryInside(root, path), { force: true })
