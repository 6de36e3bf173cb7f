/*
 * Tests the update service, its status line and the dialogs with a scripted updater in place of a
 * real one. The script answers each check with prepared events or an error and logs the calls that
 * matter, so a test can compare the log with the view, the pushed events or the boxes shown. Tests
 * that start a whole packaged app find one `check` in the log before they do anything, because the
 * app looks for updates as it starts.
 */
import { expect, test } from 'vitest'
import { appWithoutWindow, folderWith } from '../../test/app-without-window'
import { updateStatusText } from '../bridge/channels/update-status'
import { openAsWorkspace } from '../open-workspace'
import type { Updater, UpdaterEvent } from '../platform/platform'
import { UpdateService } from './update-service'

/** Answers each check with the events given, and keeps what it was asked. */
function scriptedUpdater(...answers: (UpdaterEvent[] | Error)[]) {
  const asked: string[] = []
  // Does nothing until the service registers its listener, which happens in its constructor.
  let tell: (event: UpdaterEvent) => void = () => undefined
  const updater: Updater = {
    setFeed: (url) => void asked.push(url),
    onEvent(listener) {
      tell = listener
    },
    async check() {
      asked.push('check')
      // Answers are used up in order. After the last one a check ends without an event, which
      // leaves the state as it was.
      const answer = answers.shift() ?? []
      if (answer instanceof Error) throw answer
      for (const event of answer) tell(event)
    },
    server: () => null,
    cameUp: () => undefined,
    installNow: () => void asked.push('installNow'),
    inApplications: () => false,
    async moveToApplications() {
      asked.push('moveToApplications')
      // Moving fails each time, which leads to the box that explains how to do it by hand.
      throw new Error('The disk is full.')
    },
  }
  // The wrapper looks up `tell` when it is called. Returning the variable itself would hand out
  // the empty function from before the listener was registered.
  return { updater, asked, tell: (event: UpdaterEvent) => tell(event) }
}

const available = { type: 'available', version: '1.2.0' } as const
const downloaded = { type: 'downloaded', version: '1.2.0' } as const
const progress = (percent: number) => ({ type: 'progress', percent }) as const
/**
 * Without a code the property is undefined, and `updateErrorText` then goes by the message alone.
 */
const failed = (message: string, code?: string) =>
  ({ type: 'error', error: Object.assign(new Error(message), { code }) }) as const

test.each<[UpdaterEvent[], string]>([
  [[], 'Not checked yet.'],
  [[{ type: 'checking' }], 'Checking for updates…'],
  [[available], 'Quillmoor 1.2.0 is available. Downloading…'],
  [[available, progress(57.9)], 'Downloading 1.2.0 57%…'],
  [[progress(130)], 'Downloading 100%…'],
  [[progress(-5)], 'Downloading 0%…'],
  [
    [downloaded, failed('net::ERR_FAILED'), { type: 'checking' }],
    'Ready: restart to update to 1.2.0.',
  ],
  [[downloaded, { ...downloaded, version: '1.3.0' }], 'Ready: restart to update to 1.3.0.'],
  [
    [failed('getaddrinfo', 'ENOTFOUND')],
    'Couldn’t reach the update server. Check that this Mac is online.',
  ],
  [[failed('No latest-mac.yml')], 'The update server has no update information right now.'],
  [
    [failed('SHA512 checksum mismatch')],
    'The update downloaded but couldn’t be verified, so it wasn’t installed.',
  ],
  [[failed('write', 'ENOSPC')], 'There isn’t enough disk space to download the update.'],
  [[failed('What?')], 'Couldn’t check for updates.'],
])('after %j the line reads “%s”', (events, line) => {
  const { updater, tell } = scriptedUpdater()
  const updates = new UpdateService({ current: '1.0.0', updater })
  // No check is made: the events alone decide what the line says.
  for (const event of events) tell(event)
  expect(updateStatusText(updates.view())).toBe(line)
})

test('checks never overlap, never fail, and tell when they ended', async () => {
  const { updater, asked, tell } = scriptedUpdater(
    [{ type: 'checking' }],
    new Error('ECONNREFUSED'),
  )
  const now = () => new Date('2026-03-14T09:05:00Z')
  const updates = new UpdateService({ current: '1.0.0', updater, now })
  const heard: string[] = []
  const stop = updates.onChange(({ state }) => heard.push(state.status))
  // The first answer stops at `checking`, so the round stays open and has no time yet.
  expect(await updates.check()).toMatchObject({ state: { status: 'checking' }, checkedAt: null })
  await updates.check()
  // The second call returned the view without reaching the updater.
  expect(asked).toEqual(['check'])
  tell({ type: 'not-available' })
  expect(updates.view().checkedAt).toBe('2026-03-14T09:05:00.000Z')
  // The updater throws this time, but the service's `check` still resolves, with the error in its
  // state.
  expect((await updates.check()).state.status).toBe('error')
  // Both round down to 5 percent, so `downloading` is heard once.
  for (const event of [progress(5), progress(5.5)]) tell(event)
  expect(heard).toEqual(['checking', 'up-to-date', 'error', 'downloading'])
  stop()
  tell(downloaded)
  await updates.check()
  // After `stop` the download changes the state unheard, so four remain. The check that follows
  // finds an update ready and doesn't ask, so the updater was asked twice in all.
  expect([asked.length, heard.length]).toEqual([2, 4])
})

test('a packaged app looks for updates as it starts, at the address it is told', async () => {
  const feed = 'https://updates.test/'
  const { updater, asked } = scriptedUpdater([available], [])
  const { window } = await appWithoutWindow({
    packaged: true,
    updater,
    env: { QUILLMOOR_UPDATE_URL: feed },
  })
  // The order matters: the address has to be set before the first check.
  expect(asked).toEqual([feed, 'check'])
  expect(await window.request('updates:view')).toMatchObject({
    enabled: true,
    state: { status: 'available' },
  })

  for (const situation of [
    { packaged: false },
    { packaged: true, env: { QUILLMOOR_NO_UPDATES: '1' } },
  ]) {
    const off = scriptedUpdater()
    const other = await appWithoutWindow({ ...situation, updater: off.updater })
    expect(await other.window.request('updates:check')).toMatchObject({ enabled: false })
    // With updates off, neither the start nor the request reaches the updater.
    expect(off.asked).toEqual([])
  }
})

test('from its disk image the app offers to move before it restarts', async () => {
  const { updater, asked, tell } = scriptedUpdater()
  const { platform, window } = await appWithoutWindow({
    packaged: true,
    updater,
    executable: '/Volumes/Quillmoor/Quillmoor.app/Contents/MacOS/node',
  })
  const boxes = () => platform.calls.filter(([name]) => name === 'ask').map(([, box]) => box)
  await window.request('updates:restart')
  // Nothing is ready yet, so asking for a restart shows no box.
  expect(boxes()).toEqual([])
  tell(downloaded)
  await window.request('updates:restart')
  // The offer was shown but not accepted, so the log holds just the check made at the start.
  expect(asked).toEqual(['check'])
  platform.script.ask.push('Move to Applications')
  await window.request('updates:restart')
  expect(asked).toEqual(['check', 'moveToApplications'])
  // One offer for each restart, and then the box for the move that failed, which ends with the
  // error's own message.
  expect(boxes()).toMatchObject([
    { message: 'Move Quillmoor to Applications to update' },
    { message: 'Move Quillmoor to Applications to update' },
    { detail: expect.stringMatching(/choose Restart now\.\n\nThe disk is full\.$/) },
  ])
})

test('elsewhere it restarts at once', async () => {
  const { updater, asked, tell } = scriptedUpdater()
  const { window } = await appWithoutWindow({ packaged: true, updater })
  tell(downloaded)
  await window.request('updates:restart')
  // `inApplications` answers false here too, so the place the app runs from is what lets it
  // restart without a question.
  expect(asked).toEqual(['check', 'installNow'])
})

test('the menu’s check is answered in Settings, or in a box while no Workspace is open', async () => {
  // The empty answer goes to the check at the start, the second to the menu's first check. The
  // last check finds none left.
  const { updater, asked } = scriptedUpdater([], [{ type: 'not-available' }])
  const { app, platform, window } = await appWithoutWindow({ packaged: true, updater })
  // The menu has to be complete before something can be chosen from it.
  await expect.poll(() => platform.menuBar.length).toBe(7)
  await platform.choose('Quillmoor', 'Check for Updates…')
  expect(platform.calls.at(-1)?.[1]).toMatchObject({
    message: 'Updates',
    detail: 'Quillmoor 1.0.0. You’re up to date.',
  })
  await openAsWorkspace(app, await folderWith({}))
  await platform.choose('Quillmoor', 'Check for Updates…')
  // With a Workspace open the menu sends the page to Settings instead of showing a box.
  expect(window.events('menu:command')).toEqual([['updates.open']])
  expect(asked).toEqual(['check', 'check', 'check'])
})
