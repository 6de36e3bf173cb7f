import { appendFile, mkdir, readdir, readFile, rename, utimes, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { onTestFinished } from 'vitest'
import { isThere } from '../core/kernel/workspace-path'
import { sha256 } from '../core/system/hash'
import { openWorkspace } from '../core/workspaces'
import { PATIENCE_MS } from './patience'
import { type TemporaryWorkspace, temporaryFolder, temporaryWorkspace } from './temporary-workspace'
import { whenSeen } from './when-seen'

export const NOTES = 'studies/a/notes.yaml'
export const BENS = "studies/a/notes (Ben's conflicted copy 2026-05-01).yaml"
export const notes = (...texts: string[]) =>
  `notes:\n${texts.map((text) => `  - id: note-${text.split(' ')[0]}\n    text: ${text}\n`).join('')}`

export const SHARED = {
  watch: true,
  merge: true,
  mergeWaitMs: 0,
  // However busy the machine: what is told was merged first.
  toldWithinMs: PATIENCE_MS,
  batchMs: 5,
  drive: 'Dropbox',
}

export const DAY_MS = 86_400_000
export const yesterday = () => new Date(Date.now() - DAY_MS)

/** A Workspace that lay in a drive for a day; `arrive` is what the drive's own program writes. */
export async function inDrive(files: Record<string, string | Uint8Array>, options = {}) {
  const opened = await temporaryWorkspace({ ...SHARED, files, written: yesterday(), ...options })
  await opened.workspace.indexIdle()
  return { ...opened, ...changes(opened) }
}

/** The same Workspace, opened once more with other options. */
export async function inDriveAgain(before: TemporaryWorkspace, options = {}) {
  const { root, dataRoot } = before
  await before.workspace.close()
  const workspace = await openWorkspace(root, { ...SHARED, dataRoot, ...options })
  onTestFinished(() => workspace.close())
  await workspace.indexIdle()
  const opened = { ...before, workspace }
  return { ...opened, ...changes(opened) }
}

const changes = ({ workspace, root, write }: TemporaryWorkspace) => ({
  isThere: (path: string) => isThere(join(root, path)),
  /** `over` is what the teammate's Mac says that it was written over. */
  async arrive(path: string, text: string | Uint8Array, over?: string) {
    if (over !== undefined) await say(root, `${text}`, over)
    await whenSeen(workspace, path, () => write(path, text))
  },
  save: (path: string, text: string) =>
    whenSeen(workspace, path, () => workspace.writeFile(path, text)),
})

/** As a teammate's Mac does of a version of theirs. */
export async function say(root: string, text: string, ...over: string[]): Promise<void> {
  const day = new Date().toISOString().slice(0, 10)
  const line = [text, ...over].map((each) => sha256(each).slice(0, 16)).join(' ')
  await mkdir(join(root, '.quillmoor/origins'), { recursive: true })
  const file = join(root, `.quillmoor/origins/be0000000000-${day}.txt`)
  await appendFile(file, `${Date.now().toString(36)} ${line}\n`)
}

/** What the Workspace's Macs said of their versions. */
export async function record(root: string): Promise<string> {
  const folder = join(root, '.quillmoor/origins')
  const files = await readdir(folder).catch(() => [])
  return (await Promise.all(files.map((file) => readFile(join(folder, file), 'utf8')))).join('')
}

export const PLAN = 'Aims\nMethod\nPeople\n'

/** As a drive does with what was written elsewhere, so many hours ago. */
export async function bring(
  root: string,
  path: string,
  text: string,
  hours: number,
  over?: string,
): Promise<void> {
  if (over !== undefined) await say(root, text, over)
  const file = join(await temporaryFolder(), 'brought')
  const written = new Date(Date.now() - hours * 3_600_000)
  await writeFile(file, text)
  await utimes(file, written, written)
  await rename(file, join(root, path))
}
