/*
 * Runs the clearing of `SeenVersions` on a real temporary folder while only the date is faked, and
 * counts what is left under `seen`, one folder a path.
 */
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { temporaryFolder } from '../../../test/temporary-workspace'
import { SeenVersions } from './seen-versions'

const DAY_MS = 24 * 60 * 60_000

test('a text goes a month after its file, also when nobody saw that go', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const state = await temporaryFolder()
  const seen = new SeenVersions(async () => state)
  const there = ['a.md', 'freed.md', 'renamed.md']
  // Two paths share one text, so the first clearing drops `old.md` at once: six folders become
  // five.
  for (const path of [...there, 'old.md', 'told.md', 'untold.md'])
    await seen.note(path, `Words of ${path === 'renamed.md' ? 'old.md' : path}`, [])
  await seen.noteGone('told.md')
  // The second name counts as `freed.md`, whose folder therefore stays.
  const files = ['a.md', '.freed.md.icloud', 'renamed.md']
  const left = async (days: number) => {
    vi.setSystemTime(Date.now() + days * DAY_MS)
    await seen.clearAway(files)
    return (await readdir(join(state, 'seen'))).length
  }
  // One that was renamed has all of it at its new place.
  expect(await left(0)).toBe(5)
  expect(await left(29)).toBe(5)
  // The days add up to 31, past the 30 kept: `told.md` and `untold.md`, both marked gone on day 0,
  // go.
  expect(await left(2)).toBe(3)
  expect(await seen.has('a.md', 'Words of a.md')).toBe(true)
  vi.useRealTimers()
})
