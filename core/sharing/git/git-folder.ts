import { lstat, rm, stat } from 'node:fs/promises'
import { uptime } from 'node:os'
import { dirname, join, resolve } from 'node:path'
import { readFile } from '../../system/read-file'
import { enclosingRepository } from './run-git'

/** Where git keeps its own files for a folder: a second work tree only has a file that says so. */
export async function gitFolder(root: string): Promise<string | null> {
  const { top } = await enclosingRepository(root)
  if (!top) return null
  return gitFolderAt(join(top, '.git'))
}

export async function gitFolderAt(entry: string): Promise<string | null> {
  if ((await stat(entry)).isDirectory()) return entry
  const [, path] = /^gitdir: (.+)/.exec(await readFile(entry, 'utf8')) ?? []
  return path ? resolve(dirname(entry), path.trimEnd()) : null
}

/** A file system tells times by its own clock, which lags a little behind. */
const LAG_MS = 50

/** Nothing that ran before this machine was started still does. */
const startedAt = () => Date.now() - uptime() * 1000

/**
 * Removes what keeps other git programs out of the list of files when whoever put it there was
 * stopped: with the machine, or since `began`.
 */
export async function removeLock(root: string, began = Number.POSITIVE_INFINITY): Promise<void> {
  const folder = await gitFolder(root)
  if (!folder) return
  const lock = join(folder, 'index.lock')
  const made = (await lstat(lock).catch(() => null))?.mtimeMs
  if (made !== undefined && (made >= began - LAG_MS || made < startedAt()))
    await rm(lock, { force: true })
}
