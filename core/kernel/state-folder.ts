import { mkdir, readdir, realpath, rm, stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import { dirname, join } from 'node:path'
import { ReadableError } from '../base/errors'
import { writeFileAtomic } from '../system/atomic-file'
import { shortHash } from '../system/hash'
import { nullIfMissing } from '../system/null-if-missing'
import { readFile } from '../system/read-file'
import { readInside } from './inside'
import type { Manifest } from './model/workspace'
import { isThere, LOCAL_FOLDERS, MANIFEST } from './workspace-path'

export const DATA_ENV = 'QUILLMOOR_DATA'
/** Names of participants are among what lies here: for the researcher's own account only. */
export const WORKSPACES_FOLDER = 'workspaces'
/** Which Workspace each folder of this machine is. */
const FOLDERS = 'folders'
/**
 * As which Workspaces this machine knows each id that a manifest has held. Where two people set up one
 * clone, each keeps an id of their own, and git has only one of them.
 */
const SENT_IDS = 'sent-ids'
/** Names the Workspace folder that a state folder belongs to. */
const ROOT_FILE = 'root'

/** Where this machine keeps the app's data. */
export const defaultDataRoot = (env: NodeJS.ProcessEnv = process.env): string =>
  env[DATA_ENV] || join(homedir(), 'Library', 'Application Support', 'Quillmoor')

/** Null when the folder was never set up as a Workspace. */
export async function readManifest(root: string): Promise<Manifest | null> {
  try {
    const manifest = JSON.parse(await readInside(root, MANIFEST, 'utf8'))
    return isFolderName(manifest?.id) ? manifest : null
  } catch {
    return null
  }
}

/** The id names folders on this machine, so it mustn't lead anywhere else. */
const isFolderName = (id: unknown): boolean =>
  typeof id === 'string' && id !== '' && id !== '.' && id !== '..' && !/[/\\\0]/.test(id)

/** A power cut may leave the note on a folder empty, cut short or full of zeros: it names no id then. */
function wholeNote(text: string | null): string | null {
  const id = text?.endsWith('\n') ? text.trim() : null
  return isFolderName(id) ? id : null
}

/** File systems allow 255 bytes, of which a copy's folder takes 13. */
const MAX_ID_BYTES = 240

/**
 * The id that this machine goes on with for a folder: the one that it had here first. Teammates may
 * send another, by mistake or to get at real names that Sync then no longer knows. A folder that is new
 * here may be an old one on another disk or computer: what its manifest holds tells which.
 */
export async function idHere(root: string, dataRoot: string, sent: string): Promise<string> {
  const note = await noteOn(root, dataRoot)
  const known = wholeNote(await readFile(note, 'utf8').catch(nullIfMissing))
  const id = known ?? (await knownAs(sent, root, dataRoot)) ?? sent
  if (Buffer.byteLength(id) > MAX_ID_BYTES) return id // whoever shortens it goes on with that
  if (known === null) {
    await mkdir(dirname(note), { recursive: true, mode: 0o700 })
    await writeFileAtomic(note, `${id}\n`, { onDiskFirst: true })
  }
  // Only a later move needs it, and each opening tries again.
  const pair = join(dataRoot, SENT_IDS, sent, id)
  await mkdir(pair, { recursive: true, mode: 0o700 }).catch(() => undefined)
  return id
}

/** Where the id of a folder is noted. The name also tells one that has moved on its disk. */
async function noteOn(root: string, dataRoot: string): Promise<string> {
  const { ino, birthtimeMs } = await stat(root)
  return join(dataRoot, FOLDERS, `${ino}-${Math.round(birthtimeMs)}`)
}

/** Of several that a manifest's id stands for, the folder is the one that is missed elsewhere. */
async function knownAs(sent: string, root: string, dataRoot: string): Promise<string | null> {
  const noted = await readdir(join(dataRoot, SENT_IDS, sent), { withFileTypes: true }).catch(
    () => [],
  )
  // macOS adds files of its own, above all where the app's data is copied to another disk.
  const ids = noted.filter((each) => each.isDirectory()).map(({ name }) => name)
  if (ids.length < 2) return ids[0] ?? null
  const here = await realpath(root)
  const isMissed = async (id: string) => {
    const owner = await ownerOf(join(dataRoot, WORKSPACES_FOLDER, id))
    if (owner === here) return true
    const note = noteOn(owner, dataRoot).then((file) => readFile(file, 'utf8'))
    return wholeNote(await note.catch(() => null)) !== id
  }
  for (const id of ids) if (await isMissed(id)) return id
  return ids.includes(sent) ? sent : (ids[0] ?? null)
}

const ownerOf = async (stateDir: string): Promise<string> =>
  (await readFile(join(stateDir, ROOT_FILE), 'utf8').catch(() => '')).trim()

/** The folder for what this machine keeps about a Workspace; null without a manifest. */
export async function stateDirFor(root: string, dataRoot: string): Promise<string | null> {
  const manifest = await readManifest(root)
  if (!manifest) return null
  const id = await idHere(root, dataRoot, manifest.id)
  if (Buffer.byteLength(id) > MAX_ID_BYTES)
    throw new ReadableError(
      `The Workspace's id is too long. Shorten it in ${MANIFEST}, then open the folder again.`,
    )
  const here = await realpath(root).catch(() => root)
  const base = join(dataRoot, WORKSPACES_FOLDER, id)
  const copy = `${base}~${shortHash(here)}`
  if (await isThere(copy)) return copy
  const owner = await ownerOf(base)
  if (owner === here) return base
  // A duplicated or second cloned folder mustn't share the first one's History.
  if (owner && (await isOf(owner, dataRoot, id))) return copy
  await mkdir(dataRoot, { recursive: true })
  await mkdir(base, { recursive: true, mode: 0o700 })
  await writeFileAtomic(join(base, ROOT_FILE), `${here}\n`, { onDiskFirst: true })
  return base
}

async function isOf(root: string, dataRoot: string, id: string): Promise<boolean> {
  const manifest = await readManifest(root)
  return manifest !== null && (await idHere(root, dataRoot, manifest.id)) === id
}

/**
 * Earlier versions took over what lay in a folder, links and all, and any folder may be somebody
 * else's. The app makes none there itself.
 */
export async function removeForeignLinks(stateDir: string): Promise<void> {
  const look = async (folder: string, isWanted = (_name: string) => true): Promise<void> => {
    const entries = await readdir(folder, { withFileTypes: true }).catch(() => [])
    for (const entry of entries) {
      const path = join(folder, entry.name)
      if (!isWanted(entry.name)) continue
      if (entry.isSymbolicLink()) await rm(path)
      else if (entry.isDirectory()) await look(path)
    }
  }
  await look(stateDir, (name) => LOCAL_FOLDERS.some((each) => each === name))
}
