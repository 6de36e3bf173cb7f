import { mkdir, rm, stat, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { nullIfMissing } from './null-if-missing'

/** Locks are held for milliseconds: one this old was left by a program that was killed. */
const LEFT_BEHIND_MS = 5_000
const AGAIN_MS = 4

/** Runs `work` while no other program of ours holds the lock, a file that stands as long. */
export async function whileLocked<T>(lock: string, work: () => Promise<T>): Promise<T> {
  await mkdir(dirname(lock), { recursive: true })
  while (!(await take(lock))) await wait(AGAIN_MS)
  try {
    return await work()
  } finally {
    await rm(lock, { force: true })
  }
}

async function take(lock: string): Promise<boolean> {
  try {
    await writeFile(lock, '', { flag: 'wx' })
    return true
  } catch (problem) {
    if ((problem as NodeJS.ErrnoException).code !== 'EEXIST') throw problem
    const held = await stat(lock).catch(nullIfMissing)
    if (held && Date.now() - held.mtimeMs > LEFT_BEHIND_MS) await rm(lock, { force: true })
    return false
  }
}
