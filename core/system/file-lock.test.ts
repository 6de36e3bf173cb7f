/*
 * Tries the lock with real links and files in a temporary folder: twenty callers at once over a
 * dead holder's lock, then empty locks that only their age can give away.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { readdir, symlink, utimes, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { temporaryFolder } from '../../test/temporary-workspace'
import { whileLocked } from './file-lock'

const pidOfTheDead = async () => {
  const program = spawn(process.execPath, ['-e', ''])
  await once(program, 'exit')
  return program.pid!
}

test('one holds it at a time, also when a killed program left it behind', async () => {
  const folder = await temporaryFolder()
  const lock = join(folder, 'a')
  // The number before the dash belongs to a program that has ended, so the lock counts as left
  // behind whatever its age. Only `Date` is faked below, as the waits between attempts need real
  // timers.
  await symlink(`${await pidOfTheDead()}-0`, lock)
  // Where no time passes, nothing counts as left behind for its age.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  let inside = 0
  const most: number[] = []
  const work = async () => {
    most.push(++inside)
    await new Promise((done) => setTimeout(done, 2))
    inside--
  }
  await Promise.all(Array.from({ length: 20 }, () => whileLocked(lock, work)))
  expect(Math.max(...most)).toBe(1)
  expect(await readdir(folder)).toEqual([])
})

// Both are further than 5,000 ms from now, one behind and one ahead, and the distance counts in
// either direction.
test.each([
  ['of an earlier version', -10_000],
  ['made before the clock was set back', 3_600_000],
])('a nameless lock goes by its age: %s', async (_, since) => {
  const lock = join(await temporaryFolder(), 'a')
  await writeFile(lock, '')
  const then = new Date(Date.now() + since)
  await utimes(lock, then, then)
  expect(await whileLocked(lock, async () => 'done')).toBe('done')
})
