import { copyFile, lstat, rename, rm, utimes } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { writeFileAtomic } from '../../system/atomic-file'
import { isRunning } from '../../system/is-running'
import { nullIfMissing } from '../../system/null-if-missing'
import { readFile } from '../../system/read-file'
import { gitFolder, removeLock } from './git-folder'
import type { Repository } from './repository'
import { type GitResult, LOCK_TRIES, LOCK_WAIT_MS, lockedBy } from './run-git'

/** A file of git's own for this folder, such as `MERGE_HEAD`. */
export async function gitStateFile({ root }: Repository, name: string): Promise<string> {
  const folder = await gitFolder(root)
  if (!folder) throw new Error(`${root} is in no git repository`)
  return join(folder, name)
}

export const writeGitState = async (repo: Repository, name: string, line: string): Promise<void> =>
  writeFileAtomic(await gitStateFile(repo, name), line === '' ? '' : `${line}\n`)

const copyOf = (index: string) => `${index}.quillmoor`
const lockOf = (index: string) => `${index}.lock`
/** Tells the app's lock from git's, and whose it is. */
const OWN_LOCK = /^quillmoor (\d+)$/

/** Lists that this very program is at. */
const underWay = new Set<string>()

/** Whether the program that left something behind is still at it: two Workspaces may share a repository. */
export const isAtWork = async (repo: Repository, pid: number): Promise<boolean> =>
  pid === process.pid ? underWay.has(await gitStateFile(repo, 'index')) : isRunning(pid)

/**
 * Copies git's list of files with its time. Git looks again into files that were saved in the second
 * in which the list was written, or later: beside a younger list, a correction of the same length
 * would pass for what was there before.
 */
export async function copyIndex(index: string, copy: string): Promise<void> {
  const found = await lstat(index).catch(nullIfMissing)
  if (!found) return
  await rm(copy, { force: true }) // a link would lead the copy elsewhere
  await copyFile(index, copy)
  const written = Math.floor(found.mtimeMs / 1000)
  await utimes(copy, written, written)
}

/** What is done on a copy of git's list of files. */
export interface ListSteps {
  steps(run: Repository['git']): Promise<GitResult>
  /** What makes it count, right before the copy takes the list's place. */
  last?(): Promise<GitResult>
}

/**
 * Runs steps on a copy of git's index, which takes its place once they worked: a step that fails
 * leaves the index as it was. No other git program changes the index meanwhile, as git has it.
 */
export async function onIndexCopy(
  repo: Repository,
  { steps, last }: ListSteps,
): Promise<GitResult> {
  const index = await gitStateFile(repo, 'index')
  const copy = copyOf(index)
  if (!(await lock(index))) return { code: 1, out: '', err: lockedBy(lockOf(index)) }
  underWay.add(index)
  try {
    await rm(`${copy}.lock`, { force: true }) // of a git program that was stopped
    await copyIndex(index, copy)
    const result = await steps((args, { env, ...options } = {}) =>
      repo.git(args, { timeoutMs: null, ...options, env: { ...env, GIT_INDEX_FILE: copy } }),
    )
    const ended = result.code === 0 && last ? await last() : result
    if (ended.code === 0) await rename(copy, index)
    return ended
  } finally {
    await rm(copy, { force: true })
    underWay.delete(index) // before the next one may begin
    await rm(lockOf(index), { force: true })
  }
}

async function lock(index: string): Promise<boolean> {
  for (let tries = 1; ; tries++) {
    try {
      await writeFileAtomic(lockOf(index), `quillmoor ${process.pid}`, { exclusive: true })
      return true
    } catch (problem) {
      if ((problem as NodeJS.ErrnoException).code !== 'EEXIST') throw problem
      if (tries === LOCK_TRIES) return false
      await wait(LOCK_WAIT_MS)
    }
  }
}

/**
 * Ends what a program of ours that was cut short had done on a copy of the index: `isDone` when
 * only its last step was missing.
 */
export async function endIndexCopy(repo: Repository, isDone: boolean): Promise<void> {
  await removeLock(repo.root)
  const index = await gitStateFile(repo, 'index')
  const held = await readFile(lockOf(index), 'utf8').catch(nullIfMissing)
  const holder = OWN_LOCK.exec(held ?? '')?.[1]
  if (holder && (await isAtWork(repo, Number(holder)))) return
  if (isDone) await rename(copyOf(index), index).catch(nullIfMissing)
  else await rm(copyOf(index), { force: true })
  if (holder) await rm(lockOf(index), { force: true })
}
