/*
 * Runs the built app as a whole process and checks what shows only from outside: exit codes,
 * printed lines, files on disk and what survives a restart. Tests that end or restart the app
 * start their own, while the others take one from the shared opener. The last two tests look at
 * the bridge to the page, first with dropped files and then by comparing the lists of channels and
 * events with the members the page really has.
 */
import { spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { channels, events } from '../app/bridge/channels'
import { dropFiles, type StartOptions, sharedApp, startApp } from './harness'

const open = sharedApp()

/**
 * Starts an app of its own and has it quit when the test finishes. It returns once the page agrees
 * with the options: with files a Workspace has to be open, without them none may be.
 */
async function start(options: StartOptions = {}) {
  const app = await startApp(options)
  onTestFinished(app.quit)
  await app.page.waitForFunction(
    async (wanted) => ((await quillmoor.workspace.current()) !== null) === wanted,
    {},
    Boolean(options.files),
  )
  return app
}

test('what the page saves as it closes is on disk when the app has ended', async () => {
  const app = await start({ files: { 'notes.md': 'First thoughts' } })
  await app.page.evaluate(() => {
    // Nobody waits for this edit, as the page is going away while it is sent. The words reach the
    // disk only if the app finishes the write before it ends.
    addEventListener('pagehide', () => {
      void quillmoor.workspace.editFile('notes.md', 'The last words', null)
    })
  })
  // The exit code is awaited before the file is read, so a write that came after the end could not
  // count.
  expect(await app.closeWindow()).toBe(0)
  expect(await app.read('notes.md')).toBe('The last words')
  expect(app.output()).toBe('')
})

test('ending the app from outside lets the page save as well', async () => {
  const app = await start({ files: { 'notes.md': 'First thoughts' } })
  await app.page.evaluate(() => {
    addEventListener('pagehide', () => {
      void quillmoor.workspace.editFile('notes.md', 'The last words', null)
    })
  })
  expect(await app.end()).toBe(0)
  expect(await app.read('notes.md')).toBe('The last words')
})

test('preferences and the last Workspace are there again after a restart', async () => {
  const first = await start({ files: { 'notes.md': 'kept' } })
  await first.page.evaluate(() => localStorage.setItem('layout', 'wide'))
  await first.closeWindow()
  // Only the home folder is handed on, so the Workspace has to be remembered from there. The
  // helper above would not do: without files it waits for no Workspace to be open.
  const second = await startApp({ home: first.home })
  onTestFinished(second.quit)
  await second.page.waitForFunction(async () => (await quillmoor.workspace.current()) !== null)
  expect(
    await second.page.evaluate(async () => [
      localStorage.getItem('layout'),
      (await quillmoor.workspace.recent()).map(({ name }) => name),
      document.title,
      await quillmoor.workspace.readFile('notes.md'),
    ]),
  ).toEqual(['wide', ['Research'], 'Research · Quillmoor', 'kept'])
})

test('a second start shows the first one’s window and leaves', async () => {
  const app = await open({ 'notes.md': '' })
  // The same environment makes the second process meet the first one's data, which is how it can
  // find that the app is running.
  const again = spawn(process.execPath, ['dist/main.js'], { env: app.env })
  let said = ''
  again.stdout.on('data', (piece) => {
    said += piece
  })
  const [code] = await once(again, 'exit')
  expect([code, said]).toEqual([0, 'Quillmoor is already running: its window is in front now.\n'])
  // The first app still has to answer after the second has left.
  expect(await app.page.evaluate(() => quillmoor.app.version())).toBeTruthy()
})

test('without a display one line names what works', async () => {
  const { PATH = '', HOME = '' } = process.env
  // Only PATH and HOME are passed on, so a display named in the environment of the tests doesn't
  // reach the app.
  const child = spawn(process.execPath, ['dist/main.js'], { env: { PATH, HOME } })
  let said = ''
  child.stderr.on('data', (piece) => {
    said += piece
  })
  const [code] = await once(child, 'exit')
  expect(code).toBe(1)
  // A dot matches no line break, so the pattern allows exactly one line.
  expect(said).toMatch(/^There is no display.*QUILLMOOR_SCREENSHOT.*\n$/)
})

test('a data folder that can’t be used is told in one line', async () => {
  // /dev/null is no folder, so nothing can be created below it, whoever runs the test.
  const env = { ...process.env, QUILLMOOR_HEADLESS: '1', QUILLMOOR_DATA: '/dev/null/data' }
  const { status, stderr } = spawnSync(process.execPath, ['dist/main.js'], { env })
  expect([status, stderr.toString()]).toEqual([
    1,
    'Quillmoor can’t keep its data in /dev/null/data. Make that folder writable, or name another one in QUILLMOOR_DATA.\n',
  ])
})

test('dropped files and folders tell where they lie', async () => {
  const app = await open({ 'dropped.md': '', 'interviews/ana.md': '' })
  const paths = [join(app.root, 'dropped.md'), join(app.root, 'interviews')]
  await app.page.evaluate(() => {
    // Before the window's own handling of what is dropped.
    addEventListener(
      'drop',
      (event) => {
        // Listening in the capture phase, this runs before handlers further down and keeps the
        // event from them; preventing the default stops the browser from opening the files itself.
        event.stopPropagation()
        event.preventDefault()
        // The paths are asked for while the event is still being handled, since the browser
        // empties its list of files afterwards. The result goes on the global object, where the
        // test waits for it.
        void Promise.all([...(event.dataTransfer?.files ?? [])].map(quillmoor.media.pathOf)).then(
          (found) => Object.assign(globalThis, { found }),
        )
      },
      true,
    )
    // A browser sends a drop only where the dragover before it was prevented.
    addEventListener('dragover', (event) => event.preventDefault(), true)
  })
  await dropFiles(app.page, ...paths)
  const found = await app.page.waitForFunction(() => (globalThis as { found?: string[] }).found)
  expect(await found.jsonValue()).toEqual(paths)
})

test('every channel and event has its member in the page', async () => {
  const app = await open({ 'notes.md': '' })
  const listener = (operation: string) => `on${operation[0]?.toUpperCase()}${operation.slice(1)}`
  const members = [
    ...Object.keys(channels).map((name) => name.split(':')),
    ...Object.keys(events).map((name) => {
      // An event called menu:command would become menu.onCommand, which the table below then turns
      // into onMenuCommand.
      const [group = '', operation = ''] = name.split(':')
      return [group, listener(operation)]
    }),
  ].map((member) => member.join('.'))
  // Members that stand elsewhere in the page than their channel or event suggests; without an
  // entry here they would be reported as missing.
  const odd: Record<string, string> = {
    'module.run': 'run',
    'menu.onCommand': 'onMenuCommand',
    'app.onNavigate': 'onNavigate',
    'git.onSync': 'git.onSyncView',
  }
  const missing = await app.page.evaluate(
    (names) =>
      names.filter((name) => {
        // Walks from quillmoor down the parts of the name. A group that isn't there gives
        // undefined, so its members end up in the list instead of stopping the check.
        const found = name
          .split('.')
          .reduce<unknown>((part, key) => (part as Record<string, unknown>)?.[key], quillmoor)
        return typeof found !== 'function'
      }),
    members.map((name) => odd[name] ?? name),
  )
  expect(missing).toEqual([])
})
