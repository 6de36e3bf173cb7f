/*
 * Sends dialog requests through the window of a test app and compares the calls its platform
 * recorded. The picker calls are checked first, then the suggested locations, then what opening a
 * picked team folder returns.
 */
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { appWithoutWindow, write } from '../test/app-without-window'

test('a team starts and joins in the drive it shares', async () => {
  const { home, platform, window } = await appWithoutWindow()
  // Made before the first request, since the expected start folder and drive name both come from
  // this path.
  const own = join(home, 'Library/CloudStorage/GoogleDrive-ana@example.com/My Drive')
  await mkdir(own, { recursive: true })
  await window.request('workspace:openDialog', ['team'])
  await window.request('workspace:createDialog', ['team'])
  // A word other than `team` gives the ordinary dialog, which suggests Documents.
  await window.request('workspace:createDialog', ['elsewhere'])
  expect(platform.calls.filter(([name]) => name.startsWith('pick'))).toMatchObject([
    ['pickFolder', { title: 'Join your team’s Workspace', button: 'Join', start: own }],
    [
      'pickSavePath',
      { message: expect.stringContaining('Keep it in a folder'), path: join(own, 'Research') },
    ],
    ['pickSavePath', { title: 'New Workspace', path: join(home, 'Documents/Research') }],
  ])
  expect(await window.request('workspace:locations')).toEqual({
    documents: join(home, 'Documents'),
    team: { folder: own, drive: 'Google Drive' },
  })
  await write(join(own, 'Team/a.md'), '')
  // Queued as the answer to the next folder picker, so the request below opens this folder.
  platform.script.pickFolder.push(join(own, 'Team'))
  expect(await window.request('workspace:openDialog', ['team'])).toMatchObject({
    name: 'Team',
    shared: { via: 'drive', drive: 'Google Drive' },
  })
})
