import { randomBytes } from 'node:crypto'
import { mkdir } from 'node:fs/promises'
import { dirname } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { isRunning } from './is-running'
import { nullIfMissing } from './null-if-missing'
import { lstat, readlink, rm, symlink } from './quick-files'

/**
 * One this old was left behind, though some program has its number by now. What
 * locks guard is checked again before it is written, so a slow holder does no harm.
 */
const LEFT_BEHIND_MS = 5_000
const AGAIN_MS = 3

/** Runs `work` while no other program of ours holds the lock, which names its holder. */
export async function whileLocked<T>(lock: string, work: () => Promise<T>): Promise<T> {
  const letGo = await hold(lock)
  try {
    return await work()
  } finally {
    await letGo()
  }
}

/**
 * Waits for the lock and gives the way to let go of it. That never fails: the work is done, and on
 * some full disks nothing can even be removed.
 */
export async function hold(lock: string): Promise<() => Promise<void>> {
  const holder = `${process.pid}-${randomBytes(4).toString('hex')}`
  while (!(await take(lock, holder))) await wait(AGAIN_MS)
  return () => letGoOf(lock, holder).catch(() => undefined)
}

/** A link has its text from the start: nobody ever sees a lock without a name. */
async function take(lock: string, holder: string): Promise<boolean> {
  try {
    await symlink(holder, lock)
    return true
  } catch (problem) {
    const { code } = problem as NodeJS.ErrnoException
    if (code === 'ENOENT') await mkdir(dirname(lock), { recursive: true })
    else if (code === 'EEXIST') await clear(lock)
    else throw problem
    return false
  }
}

/** Takes away a lock that was left behind. */
async function clear(lock: string): Promise<void> {
  const holder = await holderOf(lock)
  if (holder === null || !(await isLeftBehind(lock, holder))) return
  // Two that find it at once would remove each other's new lock.
  await whileLocked(`${lock}.left`, () => letGoOf(lock, holder))
}

async function letGoOf(lock: string, holder: string): Promise<void> {
  if ((await holderOf(lock)) === holder) await rm(lock, { force: true })
}

/** Earlier versions held an empty file, whose holder has no name. */
const holderOf = (lock: string): Promise<string | null> =>
  readlink(lock).catch((problem: NodeJS.ErrnoException) =>
    problem.code === 'EINVAL' ? '' : nullIfMissing(problem),
  )

async function isLeftBehind(lock: string, holder: string): Promise<boolean> {
  if (holder && !isRunning(Number.parseInt(holder, 10))) return true
  const held = await lstat(lock).catch(nullIfMissing)
  // One from the future was left before the clock was set back.
  return held !== null && Math.abs(Date.now() - held.mtimeMs) > LEFT_BEHIND_MS
}
