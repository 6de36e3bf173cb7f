/*
 * Checks on a real temporary folder how `AppState` merges, orders and reads back its file, and
 * what it makes of a missing folder or broken text.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../test/temporary-workspace'
import { AppState } from './app-state'

test('ten Workspaces are remembered, newest first, and unknown keys stay', async () => {
  const folder = await temporaryFolder('data')
  await writeFile(join(folder, 'state.json'), '{"recent": ["/1", "/2"], "later": true}')
  const state = new AppState(folder)
  // All at once: none may overwrite another's.
  await Promise.all(
    ['/3', '/4', '/5', '/6', '/7', '/8', '/9', '/10', '/11', '/5'].map((root) =>
      state.remember(root),
    ),
  )
  await state.save({ agent: 'codex' })

  const text = await readFile(join(folder, 'state.json'), 'utf8')
  // With /3 to /11 put before /1 and /2 there are eleven, so the cut at ten drops /2. The second
  // /5 moves to the front instead of counting twice.
  expect(JSON.parse(text)).toEqual({
    recent: ['/5', '/11', '/10', '/9', '/8', '/7', '/6', '/4', '/3', '/1'],
    later: true,
    lastWorkspace: '/5',
    agent: 'codex',
  })
  expect(text.endsWith('}')).toBe(true)
})

test('a folder that is gone is still listed, as missing; a broken file reads as none', async () => {
  const folder = await temporaryFolder('data')
  const state = new AppState(folder)
  // `remember` stores the path without a look at the disk; `recentWorkspaces` is what finds it
  // missing.
  await state.remember(join(folder, 'gone'))
  await mkdir(join(folder, 'here'))
  await state.remember(join(folder, 'here'))
  expect(await state.recentWorkspaces()).toEqual([
    { root: join(folder, 'here'), name: 'here', missing: false },
    { root: join(folder, 'gone'), name: 'gone', missing: true },
  ])
  // Cut off in the middle, so `JSON.parse` throws and `load` falls back to an empty state.
  await writeFile(join(folder, 'state.json'), '{"recent": [')
  expect(await state.load()).toEqual({})
})
