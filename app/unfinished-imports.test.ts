/*
 * Runs the app without a window to see whom it tells about imports that were cut short.
 * importUntil brings a copy to the point where it is under way and ends it there in a given way;
 * told then reads the messages that the scripted platform was asked to show. A second start with
 * the same data folder stands for the next run of the app, which learns of the first one's copies
 * from the file there.
 */
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { importSession } from '../core/sessions/import/import-recording'
import { runFfmpeg } from '../core/sessions/media/ffmpeg'
import { appWithoutWindow, folderWith } from '../test/app-without-window'
import type { App } from './app'
import { openAsWorkspace } from './open-workspace'
import { type ScriptedPlatform, scriptedPlatform } from './platform/scripted'
import { startApp } from './start'

/** Imports a recording into a new Workspace, and does something once the copy is under way. */
async function importUntil(app: App, source: string, end: () => unknown): Promise<void> {
  await openAsWorkspace(app, await folderWith({ 'studies/a/study.yaml': 'name: A\n' }))
  const workspace = app.workspace!
  const { absolutePath } = workspace
  // The import's next request for a path is the moment to act. The method puts the original back
  // before anything else, so end runs once, and the paths that it or the import asks for later are
  // answered as usual.
  workspace.absolutePath = async (path) => {
    workspace.absolutePath = absolutePath
    await end()
    return absolutePath(path)
  }
  const importing = importSession(workspace, { study: 'studies/a', source, mode: 'copy' })
  await expect(importing).rejects.toThrow('Cancelled')
}

const told = ({ calls }: ScriptedPlatform) =>
  calls.flatMap(([name, box]) => (name === 'ask' ? [(box as { message: string }).message] : []))

test('an import that ends with its Workspace or the app is told once, a cancelled one never', async () => {
  const { app, platform, home, dataFolder } = await appWithoutWindow()
  const source = join(home, 'Ana.m4a')
  await runFfmpeg(['-y', '-f', 'lavfi', '-i', 'sine=duration=1', source])
  await importUntil(app, source, () => app.workspace?.jobs.cancel('job-1'))
  // Changing the Workspace would tell of a copy still under way, as the next step shows; the
  // cancelled one must not count as such.
  await openAsWorkspace(app, await folderWith({}))
  expect(told(platform)).toEqual([])

  const message = 'The import of Ana.m4a was cut short'
  await importUntil(app, source, async () => openAsWorkspace(app, await folderWith({})))
  expect(told(platform)).toEqual([message])

  await importUntil(app, source, platform.end)
  const next = scriptedPlatform(home)
  await startApp(next, dataFolder, { QUILLMOOR_WORKSPACE: '' })
  // The message may come after startApp has resolved, hence the polling.
  await expect.poll(() => told(next)).toEqual([message])
  await next.end()
  // Once the message is answered nothing is left to tell, and the file is removed rather than kept
  // empty. Otherwise each later start would tell it again.
  expect(await readdir(dataFolder)).not.toContain('unfinished-imports.json')
  expect(told(platform)).toEqual([message])
})

test('of many files that were dropped, those whose turn didn’t come are told, too', async () => {
  const { app, platform, window, home, dataFolder } = await appWithoutWindow()
  await openAsWorkspace(app, await folderWith({}))
  await window.request('media:awaited', [['/card/1.mp4', '/card/2.mp4', '/card/3.mp4']])
  // Each list replaces the one before. The first file's turn has come by now, so two are left when
  // the app ends.
  await window.request('media:awaited', [['/card/2.mp4', '/card/3.mp4']])
  await platform.end()
  const next = scriptedPlatform(home)
  const { unfinishedImports } = await startApp(next, dataFolder, { QUILLMOOR_WORKSPACE: '' })
  await expect.poll(() => told(next)).toEqual(['The import of 2 files was cut short'])
  // The list shrinks to nothing before the Workspace closes, so closing has nothing to tell and
  // the count stays at one.
  unfinishedImports.setAwaited(['/card/3.mp4'])
  unfinishedImports.setAwaited([])
  unfinishedImports.closed()
  expect(told(next)).toHaveLength(1)
  await next.end()
})
