import { cp, mkdir, readFile, realpath, rename, rm } from 'node:fs/promises'
import { homedir } from 'node:os'
import { dirname, join } from 'node:path'
import { writeFileAtomic } from '../system/atomic-file'
import { shortHash } from '../system/hash'
import type { Manifest } from './model/workspace'
import { APP_FOLDER, isThere, LOCAL_FOLDERS, MANIFEST } from './workspace-path'

export const DATA_ENV = 'QUILLMOOR_DATA'
const WORKSPACES_FOLDER = 'workspaces'
/** Names the Workspace folder that a state folder belongs to. */
const ROOT_FILE = 'root'

/** Where this machine keeps the app's data. */
export const defaultDataRoot = (env: NodeJS.ProcessEnv = process.env): string =>
  env[DATA_ENV] || join(homedir(), 'Library', 'Application Support', 'Quillmoor')

/** Null when the folder was never set up as a Workspace. */
export async function readManifest(root: string): Promise<Manifest | null> {
  try {
    const manifest = JSON.parse(await readFile(join(root, MANIFEST), 'utf8'))
    return isFolderName(manifest?.id) ? manifest : null
  } catch {
    return null
  }
}

/** The id names folders on this machine, so it mustn't lead anywhere else. */
const isFolderName = (id: unknown): boolean =>
  typeof id === 'string' && id !== '' && id !== '.' && id !== '..' && !/[/\\\0]/.test(id)

/** The folder for what this machine keeps about a Workspace; null without a manifest. */
export async function stateDirFor(root: string, dataRoot: string): Promise<string | null> {
  const manifest = await readManifest(root)
  if (!manifest) return null
  const here = await realpath(root).catch(() => root)
  const base = join(dataRoot, WORKSPACES_FOLDER, manifest.id)
  const copy = `${base}~${shortHash(here)}`
  if (await isThere(copy)) return copy
  const owner = (await readFile(join(base, ROOT_FILE), 'utf8').catch(() => '')).trim()
  if (owner === here) return base
  // A duplicated or second cloned folder mustn't share the first one's History.
  if (owner && (await readManifest(owner))?.id === manifest.id) return copy
  await mkdir(base, { recursive: true })
  await writeFileAtomic(join(base, ROOT_FILE), `${here}\n`)
  return base
}

/** Moves out what earlier versions kept inside the Workspace. Never fails. */
export async function moveLocalState(root: string, stateDir: string): Promise<void> {
  for (const name of LOCAL_FOLDERS) {
    const old = join(root, APP_FOLDER, name)
    const target = join(stateDir, name)
    try {
      if (!(await isThere(old))) continue
      if (!(await isThere(target))) await moveFolder(old, target)
      await rm(old, { recursive: true, force: true })
    } catch {
      // It stays where it is; the next opening tries again.
    }
  }
}

async function moveFolder(from: string, to: string): Promise<void> {
  await mkdir(dirname(to), { recursive: true })
  try {
    await rename(from, to)
  } catch {
    // On another volume. A copy cut short mustn't pass for the whole.
    const partial = `${to}.${process.pid}.part`
    try {
      await cp(from, partial, { recursive: true })
      await rename(partial, to)
    } finally {
      await rm(partial, { recursive: true, force: true })
    }
  }
}
