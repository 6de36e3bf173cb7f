import type { Dirent, Stats } from 'node:fs'
import { dirname as folderOf, join, sep } from 'node:path'
import { basename, dirname } from '../base/text'
import { type AtomicOptions, writeFileAtomic } from '../system/atomic-file'
import { mkdir, rm } from '../system/quick-files'
import { quickEntries, quickLstat, quickStat } from '../system/quick-stat'
import { contentOf } from '../system/read-file'
import { isIgnored } from './ignored-paths'
import { LeadsOutError } from './model/errors'
import { tellIfOutside } from './unreadable-files'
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
/**
 * Where folders lead, by their plain paths. Looked up once for all that is in them, or reading a
 * Workspace would take twice as long.
 */
const known = new Map<string, Map<string, string>>()
let knownSince = 0

function knownFolders(root: string): Map<string, string> {
  const now = performance.now()
  if (now - knownSince > KNOWN_MS) {
    known.clear()
    knownSince = now
  }
  const folders = known.get(root) ?? new Map<string, string>()
  known.set(root, folders)
  return folders
}

async function folderInside(root: string, folder: string): Promise<string> {
  const found = folder ? await pathInside(root, folder) : (await landingOf(root, '')).absolute
  knownFolders(root).set(folder, found)
  return found
}

const PLAIN_NAME = /^(?!\.{1,2}$)[\x20-\x7e]+$/

/** Null when it has to be looked up. */
function knownEntry(root: string, path: string): string | null {
  const name = basename(path)
  const folder = path.startsWith('/') ? undefined : knownFolders(root).get(dirname(path))
  return folder !== undefined && PLAIN_NAME.test(name) ? folder + sep + name : null
}

/** Where the entry itself stands, be it a link that leads anywhere. */
export async function entryInside(root: string, path: string): Promise<string> {
  const entry = knownEntry(root, path)
  if (entry) return entry
  const place = placeOf(root, path)
  if (!place.path) return folderInside(root, '')
  const inside = dirname(place.path)
  const above = knownFolders(root).get(inside) ?? (await folderInside(root, inside))
  return join(above, basename(place.path))
}

/** Looks at a file that is about to be read. */
export async function seenInside(root: string, path: string): Promise<Seen> {
  const file = knownEntry(root, path) ?? (await entryInside(root, path))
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
    (problem) => {
      tellIfOutside(problem)
      return null
    },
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

/** What a listing of the folder leaves out, since nobody follows it: links that lead out. */
export async function linksOutIn(root: string, folder: string): Promise<string[]> {
  const entries = await entriesInside(root, folder).catch(() => [])
  const links = entries.filter((entry) => entry.isSymbolicLink() && !isIgnored(entry.name))
  const found = links.map(async ({ name }) => {
    const path = folder ? `${folder}/${name}` : name
    const leadsOut = await seenInside(root, path).then(
      () => false,
      (problem) => problem instanceof LeadsOutError,
    )
    return leadsOut ? [path] : []
  })
  return (await Promise.all(found)).flat()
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
  await mkdir(folderOf(absolute), { recursive: true })
  await writeFileAtomic(absolute, content, options)
  return absolute
}

/** What may be saved anywhere passes the door where that is in the Workspace. */
export async function placeToSave(root: string, file: string): Promise<string> {
  const real = join(await realPlace(folderOf(file)), basename(file))
  const inside = [file, real].find((each) => isInside(root, each))
  return inside === undefined ? file : pathInside(root, inside)
}

/** Removes a file past History, and of a link only the link. */
export const removeInside = async (root: string, path: string): Promise<void> =>
  rm(await entryInside(root, path), { force: true })
