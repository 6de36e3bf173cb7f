/*
 * Starts the real app through the harness, then breaks one part of it: the page by an endless loop
 * or a crash, the browser by SIGKILL, or the program that started R. What follows checks what must
 * come back, what must be kept and which processes must have ended. Where a page has to reload,
 * the wait for that navigation is created before the trigger, so a quick recovery isn't missed.
 * Calls into a page that is about to hang or crash aren't awaited and their rejections are
 * swallowed, because the answer may never come.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { readlink, rm, symlink } from 'node:fs/promises'
import { type AddressInfo, createServer } from 'node:net'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { isRunning } from '../core/system/is-running'
import { openFromSidebar, pageBehind, startApp } from './harness'

test('a page that hangs keeps neither the app from ending nor the next one from starting', async () => {
  const app = await startApp()
  // The loop runs in a timer and blocks the page from then on. Nothing awaits this call, and the
  // catch keeps a rejection from failing the test when the app goes away.
  app.page
    .evaluate(() =>
      setTimeout(() => {
        for (;;);
      }),
    )
    .catch(() => undefined)
  // The page can no longer run code, so ending must not depend on its answer.
  expect(await app.end()).toBe(0)

  // What a browser leaves that was killed, on a computer that had another name then.
  const lock = join(app.home, 'data', 'window', 'SingletonLock')
  // symlink fails when the name is taken, so a lock left by the first run has to go. With force it
  // is also fine if there is none.
  await rm(lock, { force: true })
  // The target reads as host name, dash, process number: here “another-computer” and 1. It needs
  // no existing file behind it.
  await symlink('another-computer-1', lock)
  const next = await startApp({ home: app.home })
  onTestFinished(next.quit)
  expect(await next.page.evaluate(() => quillmoor.app.version())).toBeTruthy()
})

test('a page that rested and is hung by a key comes back', async () => {
  const { page, quit } = await startApp()
  onTestFinished(quit)
  // This only installs the listener. The page stays responsive through the rest that follows and
  // hangs at the first key.
  await page.evaluate(() =>
    addEventListener('keydown', () => {
      for (;;);
    }),
  )
  await new Promise((done) => setTimeout(done, 4000)) // by now the page is left alone
  const loaded = page.waitForNavigation()
  page.keyboard.press('a').catch(() => undefined)
  await loaded
})

test('a page that crashes comes back, and what ran in its terminals has ended', async () => {
  const { page, quit } = await startApp({ files: { 'notes.md': '' } })
  onTestFinished(quit)
  await page.waitForSelector('.qm-terminal-tab')
  // The shell prints its own process number. The terminal also echoes the typed command, but
  // “pid:$$” has no digits after the colon, so only the real output matches. Output is collected
  // because it may arrive in pieces.
  const shell = await page.evaluate(async () => {
    let said = ''
    const id = await quillmoor.terminal.create({ cols: 80, rows: 24 })
    const prompted = new Promise<string>((resolve) =>
      quillmoor.terminal.onData((from, text) => {
        if (from === id) said += text
        const [, pid] = /pid:(\d+)/.exec(said) ?? []
        if (pid) resolve(pid)
      }),
    )
    quillmoor.terminal.write(id, 'echo pid:$$\r')
    return Number(await prompted)
  })
  // Without this, a shell that never ran would pass the check after the crash.
  expect(isRunning(shell)).toBe(true)
  const loaded = page.waitForNavigation()
  const devtools = await page.createCDPSession()
  devtools.send('Page.crash').catch(() => undefined)
  await expect.poll(() => isRunning(shell)).toBe(false)
  await loaded
  await page.waitForSelector('.qm-terminal-tab')
})

test('a text that was being edited is there again after a crash', async () => {
  const { page, quit } = await startApp()
  onTestFinished(quit)
  await page.locator('::-p-text(Try the sample Study)').click()
  await openFromSidebar(page, 'Why teams stall in onboarding', 'Synthesis')
  await page.locator('.qm-takeaway ::-p-text(Edit)').click()
  await page.waitForSelector('.qm-takeaway textarea')
  await page.keyboard.type(' And more')
  const loaded = page.waitForNavigation()
  const devtools = await page.createCDPSession()
  devtools.send('Page.crash').catch(() => undefined)
  await loaded
  // Its editor opens by itself.
  await openFromSidebar(page, 'Synthesis')
  const field = await page.waitForSelector('.qm-takeaway textarea')
  // The \S before the typed words demands that the earlier text is there too; a field holding just
  // “ And more” fails.
  expect(await field?.evaluate(({ value }) => value)).toMatch(/\S And more$/)
})

test('a browser that crashes takes neither the app nor the Workspace with it', async () => {
  const app = await startApp({ files: { 'notes.md': 'kept' } })
  onTestFinished(app.quit)
  await new Promise((done) => setTimeout(done, 10_500)) // sooner it would crash again
  const profile = join(app.home, 'data', 'window')
  const port = join(profile, 'DevToolsActivePort')
  // The file names the port of the browser about to be killed. Once it is gone, a port found there
  // comes from the next browser.
  await rm(port)
  const holder = await readlink(join(profile, 'SingletonLock'))
  // The process number follows the last dash, since a host name may have dashes itself:
  // “my-host-4711” gives 4711.
  process.kill(Number(holder.split('-').at(-1)), 'SIGKILL')
  const page = await pageBehind(port)
  await page.waitForSelector('.qm-terminal-tab')
  expect(await page.evaluate(() => quillmoor.workspace.readFile('notes.md'))).toBe('kept')
})

test('an R that is busy for ever ends with the killed app or tool that started it', async () => {
  // R connects here in its first statement and then loops, so the open connection shows that its
  // process lives. Port 0 lets the system choose a free one.
  const calls = createServer().listen(0, '127.0.0.1')
  onTestFinished(() => void calls.close())
  await once(calls, 'listening')
  const { port } = calls.address() as AddressInfo
  const code = `line <- socketConnection(port = ${port}); repeat {}`
  const folder = 'studies/a/analyses/loop'
  const app = await startApp({
    files: {
      '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
      'studies/a/study.yaml': 'id: study-0123456789\nname: A\n',
      [`${folder}/analysis.R`]: code,
    },
  })
  onTestFinished(app.quit)

  // Waits until R has connected before killing, so the kill hits a running loop. The socket is
  // resumed because unread data would hold back its close event.
  const endsWhen = async (kill: () => void) => {
    const [line] = await once(calls, 'connection')
    kill()
    await once(line.resume(), 'close')
  }
  const tool = spawn(join(app.home, 'data/bin/quillmoor'), ['analysis', 'run', folder], {
    cwd: app.root,
    env: { HOME: app.home, PATH: process.env.PATH },
  })
  await endsWhen(() => tool.kill('SIGKILL'))
  // The tool needs no window, which may still be opening the Workspace.
  await app.page.waitForSelector('[role=treeitem] ::-p-text(A)')
  // The same analysis now runs from the app. Its code never finishes, so the call isn't awaited.
  app.page
    .evaluate((...ask) => quillmoor.run('research', 'rSessionRun', ...ask), folder, { code })
    .catch(() => undefined)
  await endsWhen(app.kill)
})
