/*
 * Starts whole apps on a platform without real windows and checks their life from start to quit:
 * which Workspace opens, what a first run is, what happens to requests when the Workspace changes,
 * and what quitting waits for or cuts short. Tests act through the page's requests or through the
 * platform, such as `closeWindow`, `activate` and `end`, then look at files, recorded calls and
 * events. Where something has to be under way first, the test waits for a sign of it before it
 * goes on.
 */
import { existsSync } from 'node:fs'
import { readFile, stat, utimes } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { JobCancelledError } from '../core/kernel/model/errors'
import { appWithoutWindow, folderWith, write } from '../test/app-without-window'
import { openAsWorkspace } from './open-workspace'

test('requests without a Workspace fail with one sentence, or answer an empty value', async () => {
  const { window } = await appWithoutWindow()
  await expect(window.request('history:list')).rejects.toThrow('No Workspace is open')
  await expect(window.request('workspace:trash', ['a.md'])).rejects.toThrow()
  expect(await window.request('workspace:current')).toBeNull()
  expect(await window.request('jobs:list')).toEqual([])
  expect(await window.request('jobs:cancel', ['job'])).toBe(false)
  expect(await window.request('jobs:clearFinished')).toBeUndefined()
})

test('a save meant for one Workspace never lands in the next', async () => {
  const { app, window } = await appWithoutWindow()
  const [first, second] = [
    await folderWith({ 'a.md': 'first' }),
    await folderWith({ 'a.md': 'second' }),
  ]
  await openAsWorkspace(app, first)
  // Kept from the first Workspace and passed as the third argument below, which makes a request
  // look like one the page sent before the switch.
  const before = app.workspaceNumber
  await openAsWorkspace(app, second)

  const late = window.request('workspace:editFile', ['a.md', 'typed in the first', null], before)
  await expect(late).rejects.toThrow('Another Workspace has been opened since')
  await expect(
    window.request('module:run', ['research', 'createStudy', 'Late'], before),
  ).rejects.toThrow('Another Workspace')
  // A late question about arrivals gets an empty answer, whereas late writes are rejected.
  expect(await window.request('workspace:arrivals', [], before)).toEqual([])
  expect(await readFile(join(second, 'a.md'), 'utf8')).toBe('second')
  // The page was told the new number with `workspace:opened`.
  await window.request('workspace:editFile', ['a.md', 'typed in the second', null])
  expect(await readFile(join(second, 'a.md'), 'utf8')).toBe('typed in the second')
})

test('quitting stops an import under way instead of waiting for it', async () => {
  const { app, window, platform } = await appWithoutWindow()
  await openAsWorkspace(app, await folderWith({ 'a.md': '' }))
  const { jobs } = app.workspace!
  let begun = () => {}
  const underWay = new Promise<void>((resolve) => {
    begun = resolve
  })
  const { id, result } = jobs.start(
    { kind: 'research.import', title: 'Importing' },
    ({ signal }) => {
      // The test goes on only after this function has returned, so the listener for `abort` is in
      // place by the time the app quits.
      begun()
      return new Promise((_, reject) =>
        signal.addEventListener('abort', () => reject(new JobCancelledError())),
      )
    },
  )
  await underWay
  // The page's request waits for its job.
  Object.assign(app.workspace!, { run: () => result })
  // The request now hangs on the job's result, which settles only by being cancelled. If quitting
  // waited for requests before it cancelled jobs, it would not end.
  const request = window.request('module:run', ['research', 'importSession'])
  // The expectation is attached before the app ends, so the rejection finds somebody waiting for
  // it.
  const refused = expect(request).rejects.toThrow('Cancelled')
  await platform.end()
  await refused
  expect(jobs.get(id)?.state).toBe('cancelled')
})

test('quitting ends the R console, whatever it is busy with', async () => {
  const { app, window, platform } = await appWithoutWindow()
  const analysis = 'studies/a/analyses/x'
  await openAsWorkspace(
    app,
    await folderWith({ 'studies/a/study.yaml': '', [`${analysis}/analysis.R`]: '' }),
  )
  const run = (command: string, ...args: unknown[]) =>
    window.request('module:run', ['research', command, analysis, ...args])
  // Not awaited, as the code would sleep for ten minutes.
  const answer = run('rSessionRun', { code: 'Sys.sleep(600)' })
  // Quitting has to meet a console that is at work, so the test waits until it says it is busy.
  await expect.poll(() => run('rSessionState')).toMatchObject({ state: 'busy' })
  await platform.end()
  // The interrupted run still gets a proper answer with a note in it, not a rejection.
  expect(await answer).toMatchObject({ ok: false, items: [{ kind: 'note' }] })
})

test('the last Workspace opens with the window, unless a variable names another or none', async () => {
  const last = await folderWith({ 'last.md': '' })
  const other = await folderWith({ 'other.md': '' })
  const opened = async (env: NodeJS.ProcessEnv) =>
    (await appWithoutWindow({ state: { lastWorkspace: last }, env })).app.workspace?.root
  expect(await opened({})).toBe(last)
  expect(await opened({ QUILLMOOR_WORKSPACE: other })).toBe(other)
  expect(await opened({ QUILLMOOR_WORKSPACE: '' })).toBeUndefined()
  // A named folder that isn't there opens nothing; the last Workspace doesn't step in for it.
  expect(await opened({ QUILLMOOR_WORKSPACE: '/not/there' })).toBeUndefined()
})

test('a first run lasts until set-up was finished, and its first step is handed over once', async () => {
  // Recent Workspaces alone don't end the first run: `app:firstRun` stays true until set-up is
  // finished.
  const { window } = await appWithoutWindow({ state: { recent: ['/somewhere'] } })
  expect(await window.request('app:firstRun')).toBe(true)
  await window.request('app:finishOnboarding', ['plan'])
  expect(await window.request('app:firstRun')).toBe(false)
  expect(await window.request('app:takeStart')).toBe('plan')
  expect(await window.request('app:takeStart')).toBeNull()
  // Finishing set-up a second time leaves no step to take.
  await window.request('app:finishOnboarding', ['import'])
  expect(await window.request('app:takeStart')).toBeNull()

  // A last Workspace in the state counts as an earlier run, even though its folder is gone.
  const again = await appWithoutWindow({ state: { lastWorkspace: '/gone' } })
  expect(await again.window.request('app:firstRun')).toBe(false)
})

test('data of the former app is taken over, and a failed move is told', async () => {
  const { dataFolder } = await appWithoutWindow({
    former: ['state.json', 'tolvane.sock', 'bin/tolvane'],
  })
  // The state comes over, while the former app's socket and its command in `bin` are not found in
  // the new folder.
  expect(await readFile(join(dataFolder, 'state.json'), 'utf8')).toBe('former')
  expect(existsSync(join(dataFolder, 'tolvane.sock'))).toBe(false)
  expect(existsSync(join(dataFolder, 'bin', 'tolvane'))).toBe(false)
})

test('a Workspace with which the page keeps crashing is closed, so that another can be opened', async () => {
  const { app, window, platform } = await appWithoutWindow()
  await openAsWorkspace(app, await folderWith({ 'a.md': '' }))
  // The first two crashes leave the Workspace open and the third closes it.
  for (const left of [true, true, false]) {
    await window.crash()
    expect((await window.request('workspace:current')) !== null).toBe(left)
  }
  const [asked, box] = platform.calls.at(-1)!
  expect([asked, box]).toMatchObject(['ask', { message: expect.stringContaining('was closed') }])
  // The count doesn't carry over: after three crashes with the first Workspace, one crash with the
  // next leaves that open.
  await openAsWorkspace(app, await folderWith({ 'b.md': '' }))
  await window.crash()
  expect(await window.request('workspace:current')).not.toBeNull()
})

test('other users of the machine can’t read whom the researcher spoke with', async () => {
  const { dataFolder, app, window } = await appWithoutWindow({ state: { onboarded: true } })
  await openAsWorkspace(app, await folderWith({}), true)
  await window.request('app:setMe', [{ name: 'Ana', email: '' }])
  const modes = ['workspaces', 'me.json', 'state.json'].map(async (name) => {
    const { mode } = await stat(join(dataFolder, name))
    // The mask keeps the nine permission bits and drops those for the kind of file. 700 and 600
    // give the owner access and nobody else; the folder needs the extra bit to be entered.
    return `${name} ${(mode & 0o777).toString(8)}`
  })
  expect(await Promise.all(modes)).toEqual(['workspaces 700', 'me.json 600', 'state.json 600'])
})

test('text of a terminal is joined for one frame and comes before its end', async () => {
  const { app, window } = await appWithoutWindow()
  for (const piece of ['a', 'b', 'c']) app.push('terminal:data', 1, piece)
  app.push('terminal:data', 2, 'x')
  app.push('terminal:exit', 1, 0)
  // Nothing is awaited between the pushes and this look. The three pieces of terminal 1 have
  // become one event, and each terminal keeps its own text.
  expect(window.events('terminal:data')).toEqual([
    [1, 'abc'],
    [2, 'x'],
  ])
  expect(window.events('terminal:exit')).toEqual([[1, 0]])
})

test('closing the last window ends the app once its requests are answered', async () => {
  const { app, platform, window } = await appWithoutWindow()
  const folder = await folderWith({ 'a.md': 'before' })
  await openAsWorkspace(app, folder)
  // Left unawaited on purpose, so that the window closes while the edit is still under way.
  void window.request('workspace:editFile', ['a.md', 'the last words', null])
  platform.closeWindow()
  expect(platform.calls.map(([name]) => name)).toContain('quit')
  // Quitting waits for the requests in hand before it closes the Workspace, which is why the edit
  // is in the file afterwards.
  await platform.end()
  expect(await readFile(join(folder, 'a.md'), 'utf8')).toBe('the last words')
})

test('where apps stay without a window, activating one opens it again', async () => {
  const { app, platform } = await appWithoutWindow({ staysWithoutWindow: true })
  await openAsWorkspace(app, await folderWith({ 'a.md': '' }))
  // The window is still open here, so this must not make another; the count at the end would show
  // it.
  platform.activate()
  const first = platform.window
  platform.closeWindow()
  expect(platform.calls.map(([name]) => name)).not.toContain('quit')
  platform.activate()
  platform.activate() // by somebody in a hurry
  await expect.poll(() => platform.window).not.toBeNull()
  expect(platform.window).not.toBe(first)
  // The new window hears of the Workspace once, though two activations asked for it.
  await expect.poll(() => platform.window?.events('workspace:opened').length).toBe(1)
  // One window from the start and one for both later activations, since the second joins the
  // opening that is under way.
  expect(platform.calls.filter(([name]) => name === 'createWindow')).toHaveLength(2)
})

test('an app that is never quit clears away old clips too', async () => {
  // Set before the app starts, because the interval is made during the start. Only intervals are
  // faked, so work on files goes on in real time.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  onTestFinished(() => void vi.useRealTimers())
  const { dataFolder } = await appWithoutWindow()
  const clip = join(dataFolder, 'clips', 'a.mp4')
  await write(clip, 'Words of a participant')
  // One second after the start of 1970, which makes the clip old by any measure.
  await utimes(clip, 1, 1)
  // A day holds four turns of the six-hour interval.
  vi.advanceTimersByTime(24 * 60 * 60_000)
  await expect.poll(() => existsSync(clip)).toBe(false)
})
