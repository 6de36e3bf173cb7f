/*
 * Tests the Chromium platform by itself, with a small menu bar and none of the app's own features.
 * One platform, window and page are made in beforeAll and shared, so what a test leaves in the
 * page is still there for the next. Requests such as ask or pickFiles are started from Node and
 * left pending while keys and clicks answer them in the page; then their result is awaited. Menu
 * items push their label to acts, which is emptied before each test.
 */
import { createSocket } from 'node:dgram'
import { chmod, mkdir, mkdtemp, readdir, readFile, realpath, rm, writeFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Page } from 'puppeteer-core'
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest'
import { createChromiumPlatform } from '../app/platform/chromium'
import type { AppWindow, MenuItem, MenuSpec, Platform } from '../app/platform/platform'
import { rendererRequestAllowed } from '../app/request-filter'
import { fileResponse } from '../core/sessions/media/media-scheme'
import { pageBehind, pressKeys } from './harness'

/**
 * An ES module has no require of its own. It is needed here to find the script file of xterm.
 */
const require = createRequire(import.meta.url)

let home: string
let platform: Platform
let window: AppWindow
let page: Page
let acts: string[] = []

/**
 * The item's only effect is its label in acts, so a test can tell which item ran, and how often.
 */
const act = (label: string, key?: string): MenuItem => ({
  label,
  key,
  click: () => void acts.push(label),
})

/**
 * The tests count on this order. F10 starts at Quillmoor, one ArrowRight leads to File and two
 * lead to Edit. Keys written with Cmd are pressed as Control below.
 */
const menus: MenuSpec[] = [
  { label: 'Quillmoor', items: [act('Settings…', 'Cmd+,')] },
  {
    label: 'File',
    items: [
      act('New Workspace…', 'Cmd+Shift+N'),
      act('Open Folder…', 'Cmd+O'),
      { label: 'Open Recent', submenu: [{ label: 'No recent Workspaces', disabled: true }] },
      { separator: true },
      act('Save', 'Cmd+S'),
      act('Close Tab', 'Cmd+W'),
    ],
  },
  { label: 'Edit', items: [{ standard: 'copy' }, { standard: 'paste' }] },
  {
    label: 'Go',
    items: [
      { label: 'Places', submenu: [act('Home', 'Cmd+1'), act('Studies', 'Cmd+2')] },
      act('Back', 'Cmd+['),
    ],
  },
]

beforeAll(async () => {
  // The temporary folder may be reached through a symlink. The real path is taken because picked
  // paths are compared letter by letter.
  home = await realpath(await mkdtemp(join(tmpdir(), 'quillmoor-desktop-')))
  // Nobody quits this app, so what it would tidy up then goes with the folder.
  process.env.TMPDIR = home
  platform = createChromiumPlatform({
    folder: fileURLToPath(new URL('..', import.meta.url)),
    version: '1.0.0',
    dataFolder: join(home, 'data'),
    headless: true,
    env: { ...process.env, QUILLMOOR_DEBUGGING_PORT: '0' },
  })
  platform.setMenuBar(menus)
  platform.serveMedia(({ url, range }) =>
    fileResponse(join(home, new URL(url).pathname.slice(1)), range),
  )
  window = await platform.createWindow({
    width: 1440,
    height: 900,
    minimum: { width: 900, height: 560 },
    title: 'Quillmoor',
    background: { light: '#fff', dark: '#000' },
    page: null,
    allows: rendererRequestAllowed,
  })
  await window.load()
  // Debugging port 0 lets the browser choose a free port, which it writes to this file. The tests
  // drive the page through that second connection.
  page = await pageBehind(join(home, 'data', 'window', 'DevToolsActivePort'))
  await page.waitForSelector('[role="menubar"] button')
})
afterAll(async () => {
  // The listener is set before closing, so the event can't be missed. The folder is removed after
  // that, with retries in case a process is still writing to it.
  const closed = new Promise<void>((resolve) => window.onClosed(resolve))
  window.close()
  await closed
  await rm(home, { recursive: true, force: true, maxRetries: 5 })
})
beforeEach(() => {
  acts = []
})

const press = (...keys: string[]) => pressKeys(page, ...keys)

const copied = () => page.evaluate(() => navigator.clipboard.readText())

const button = (name: string) => `::-p-aria([name="${name}"][role="button"])`

/**
 * Makes the folders on the way as well. Without a text, the file holds its own name, which lets a
 * test tell afterwards which file it has.
 */
const file = async (name: string, text = name) => {
  const path = join(home, name)
  await mkdir(join(path, '..'), { recursive: true })
  await writeFile(path, text)
  return path
}

test.each([
  ['F10 ArrowRight ArrowDown Enter', 'Open Folder…'],
  // Alt with the first letter; letters go to names; the disabled item is passed over.
  ['Alt+f s Enter', 'Save'],
  ['Alt+g ArrowRight ArrowDown Enter', 'Studies'],
  ['Alt+g ArrowRight ArrowLeft ArrowUp Enter', 'Back'],
  ['Alt+f End Enter', 'Close Tab'],
  // Without opening anything.
  ['Control+s', 'Save'],
  ['Control+Shift+N', 'New Workspace…'],
  ['Control+2', 'Studies'],
  ['Control+[', 'Back'],
])('the menu bar by keyboard: %s', async (keys, expected) => {
  // In “Alt+g ArrowRight ArrowLeft ArrowUp Enter” the submenu of Places opens and closes again,
  // then ArrowUp goes round from the first item to the last, which is Back.
  await press(...keys.split(' '))
  // Comparing the whole list also catches an item that ran twice.
  await expect.poll(() => acts).toEqual([expected])
  expect(await page.$('.qm-menu')).toBeNull()
})

test('a link from another program goes on to the researcher’s browser, none of a page of ours does', async () => {
  // A small script named xdg-open is put first in PATH. It appends each address it gets to this
  // file instead of opening a browser. PATH is put back after the test, since the process is
  // shared.
  const opened = join(home, 'opened')
  await file('bin/xdg-open', `#!/bin/sh\necho "$1" >> '${opened}'\n`)
  await chmod(join(home, 'bin/xdg-open'), 0o755)
  const { PATH } = process.env
  process.env.PATH = `${join(home, 'bin')}:${PATH}`
  onTestFinished(() => void Object.assign(process.env, { PATH }))
  // The rel value decides how a new window is tied to its opener, so all three ways are tried.
  // Each address carries its position, from leak=0 to leak=2.
  const links = ['', 'noopener', 'noreferrer'].map(
    (rel, at) => `<a target="_blank" rel="${rel}" href="https://example.org/?leak=${at}">words</a>`,
  )
  await page.evaluate((html) => {
    document.body.insertAdjacentHTML(
      'beforeend',
      `<div id="links" style="position:fixed;top:600px;z-index:9">${html}</div>`,
    )
  }, links.join(' '))
  for (const link of await page.$$('#links a')) await link.click()
  // A tab that no page of ours opened is what a link from another program looks like. Its loading
  // may be broken off when the address is handed on, so a failure is ignored.
  const other = await page.browser().newPage()
  await other.goto('https://example.org/?mail').catch(() => undefined)
  await expect.poll(() => readFile(opened, 'utf8').catch(() => '')).toContain('mail')
  // The links were clicked before this tab was opened. Exactly one line in the file shows that
  // none of them was passed on.
  expect(await readFile(opened, 'utf8')).toBe('https://example.org/?mail\n')
})

test('the menu bar by pointer, the focus staying where somebody types', async () => {
  await page.evaluate(() => {
    document.body.insertAdjacentHTML(
      'beforeend',
      '<input id="typing" style="position:fixed;top:600px;left:600px">',
    )
    document.getElementById('typing')?.focus()
  })
  await page.locator('[role="menubar"] [aria-label="File"]').click()
  // With one menu open, moving the pointer to another name is enough to switch to it.
  await page.hover('[role="menubar"] [aria-label="Go"]')
  await page.locator('.qm-menu ::-p-text(Back)').click()
  await expect.poll(() => acts).toEqual(['Back'])
  expect(await page.evaluate(() => document.activeElement?.id)).toBe('typing')
  // A press beside an open menu only closes it.
  await page.locator('[role="menubar"] [aria-label="File"]').click()
  await page.mouse.click(700, 700)
  expect(await page.$('.qm-menu')).toBeNull()
  expect(await page.evaluate(() => document.activeElement?.id)).toBe('typing')

  // The standard items work on that field.
  await page.keyboard.type('quote')
  // Two steps right of Quillmoor is Edit, whose first item is Copy. The selection in the field has
  // to outlast the walk through the menu.
  await press('Control+a', 'F10', 'ArrowRight', 'ArrowRight', 'Enter')
  await expect.poll(copied).toBe('quote')
  // End drops the selection and puts the caret behind the text. Otherwise the paste would replace
  // “quote” instead of doubling it.
  await press('End', 'F10', 'ArrowRight', 'ArrowRight', 'ArrowDown', 'Enter')
  const typed = () => page.$eval('#typing', (input) => (input as HTMLInputElement).value)
  await expect.poll(typed).toBe('quotequote')
  // A single undo takes back the paste and leaves what was typed before.
  await window.undoTyping()
  await expect.poll(typed).toBe('quote')
  await page.locator('#typing').click({ button: 'right' })
  await page.locator('.qm-menu ::-p-text(Paste)').click()
  await expect.poll(typed).toContain('quotequote')
  await page.$eval('#typing', (input) => input.remove())
})

test('in a terminal Ctrl with a letter is the program’s, and the app’s keys need Shift', async () => {
  // The script is run in the page as text and leaves Terminal on the global object. The closing
  // null gives evaluate a plain result to send back.
  await page.evaluate(`${await readFile(require.resolve('@xterm/xterm'), 'utf8')}; null`)
  await page.evaluate(() => {
    const { Terminal } = globalThis as unknown as {
      Terminal: typeof import('@xterm/xterm').Terminal
    }
    const terminal = new Terminal()
    const element = document.body.appendChild(document.createElement('div'))
    element.id = 'terminal'
    terminal.open(element)
    const typed: string[] = []
    terminal.onData((text) => typed.push(text))
    // Later evaluate calls can't see the variables of this function, so what they need is put on
    // the global object.
    Object.assign(globalThis, { typed, selectAll: () => terminal.selectAll() })
    terminal.write('output')
    terminal.focus()
  })
  await press('Control+s', 'Control+c', 'Control+[', 'Alt+f')
  const typed = () => page.evaluate(() => (globalThis as unknown as { typed: string[] }).typed)
  // Ctrl keeps the low five bits of a character: “s” is 0x73 and gives 0x13, “c” gives 0x03 and
  // “[” gives 0x1b. Alt sends an escape before the letter.
  expect(await typed()).toEqual(['\x13', '\x03', '\x1b', '\x1bf'])
  expect(acts).toEqual([])

  // Save needs Shift here, because Ctrl+S went to the program. A digit is no letter, so Ctrl+2
  // still works as it is.
  await press('Control+Shift+S', 'Control+2')
  await expect.poll(() => acts).toEqual(['Save', 'Studies'])
  await page.evaluate('selectAll()')
  await press('Control+Shift+C')
  await expect.poll(copied).toContain('output')
  await press('Control+Shift+V')
  // Pasted text reaches the program the way typing does, as the latest piece of input.
  await expect.poll(async () => (await typed()).at(-1)).toContain('output')
  await page.$eval('#terminal', (element) => element.remove())
})

test('a context menu answers when it has closed, after the click', async () => {
  // showMenu is given no position. The menu is expected where this press was, at 600, 400.
  await page.mouse.click(600, 400, { button: 'right' })
  const chosen = platform.showMenu([act('Reveal'), { separator: true }, act('Rename…')])
  await page.waitForSelector('.qm-menu')
  const { x, y } = await page.$eval('.qm-menu', (menu) => menu.getBoundingClientRect().toJSON())
  expect([x, y]).toEqual([600, 400])
  // The first ArrowDown reaches “Reveal”, the second passes over the separator to “Rename…”.
  await press('ArrowDown', 'ArrowDown', 'Enter')
  await chosen
  // Checked at once, without polling: the click must have run before the promise resolves.
  expect(acts).toEqual(['Rename…'])

  const none = platform.showMenu([act('Reveal')])
  await page.waitForSelector('.qm-menu')
  await press('Escape')
  await none
  // Escape also resolves the promise but runs nothing, so the list is the same as before.
  expect(acts).toEqual(['Rename…'])
})

test.each([
  ['Enter', 0],
  ['Escape', 1],
  // Round the end and back, never out of the question.
  ['Tab Enter', 1],
  ['Tab Shift+Tab Enter', 0],
])('a message box: %s presses button %i', async (keys, expected) => {
  // Left pending, since the keys pressed below are what answers it. Button numbers count from 0 in
  // this list, so Cancel is 1.
  const answer = platform.ask({
    kind: 'warning',
    message: 'Move "a.md" to the Trash?',
    detail: 'plans/a.md',
    buttons: ['Move to Trash', 'Cancel'],
    cancelButton: 1,
  })
  await page.waitForSelector('dialog[open]')
  // The menus wait until the question is answered.
  await press('Control+s', ...keys.split(' '))
  expect(await answer).toBe(expected)
  // Control+s was pressed while the box was open and would have left “Save” here.
  expect(acts).toEqual([])
})

test('files are picked by name, by kind and several at once', async () => {
  // With the filter for recordings, three rows show: b.mp4, c.mp4 and the folder “inside”. With
  // all files, logo.png makes four.
  for (const name of ['b.mp4', 'c.mp4', 'logo.png', 'inside/deep.mp4']) await file(`pick/${name}`)
  const options = {
    title: 'Import Recording',
    start: join(home, 'pick'),
    filters: [
      { name: 'Recordings', extensions: ['mp4'] },
      { name: 'All Files', extensions: ['*'] },
    ],
  }
  const shown = async (count: number) =>
    expect.poll(() => page.$$eval('[role="option"]', (rows) => rows.length)).toBe(count)

  const many = platform.pickFiles({ ...options, many: true })
  await shown(3)
  // The letter goes to b.mp4, and Shift with the arrow adds c.mp4 to the selection.
  await press('b', 'Shift+ArrowDown')
  await page.locator(button('Open')).click()
  expect(await many).toEqual([join(home, 'pick/b.mp4'), join(home, 'pick/c.mp4')])

  const one = platform.pickFiles(options)
  await shown(3)
  // The letter goes to the folder, and Return enters it instead of picking it. One row is left,
  // deep.mp4.
  await press('i', 'Enter')
  await shown(1)
  await press('ArrowDown', 'Enter')
  expect(await one).toEqual([join(home, 'pick/inside/deep.mp4')])

  const cancelled = platform.pickFiles(options)
  await shown(3)
  // The filters are numbered from 0, so 1 is “All Files”.
  await page.select('dialog select', '1')
  await shown(4)
  await press('Escape')
  // Cancelling gives an empty list, where the folder picker answers null.
  expect(await cancelled).toEqual([])
})

test('a folder is picked, after making it', async () => {
  await mkdir(join(home, 'folders'))
  const picked = platform.pickFolder({
    title: 'Where?',
    start: join(home, 'folders'),
    newFolder: true,
  })
  // Asked while the first picker is still open. It gets null at once, and the first one stays to
  // be answered.
  expect(await platform.pickFolder({ title: 'Asked by a double click' })).toBeNull()
  await page.waitForSelector('dialog[open]')
  await page.locator(button('New Folder')).click()
  await page.waitForSelector('dialog dialog[open]')
  await page.keyboard.type('Team research')
  await press('Enter')
  // One dialog left means that the question for the name is gone and the picker shows again.
  // Typing sooner could reach the wrong field.
  await page.waitForFunction(() => document.querySelectorAll('dialog').length === 1)
  // What is typed counts from the folder that shows.
  const typePath = async (path: string) => {
    await page.focus('[aria-label=Folder]')
    await press('Control+a')
    await page.keyboard.type(path)
    await press('Enter')
  }
  // Taken from the new folder, as the message shows with its full path. The picker stays open
  // after the mistake.
  await typePath('Nowhere')
  const nowhere = join(home, 'folders/Team research/Nowhere')
  await page.waitForSelector(`dialog ::-p-text(There is no folder ${nowhere}.)`)
  // Goes up and back into the same folder. The message has to go, and the folder stays the one
  // that Open returns.
  await typePath('../Team research')
  await page.waitForFunction(() => !document.querySelector('dialog [role=alert]'))
  await page.locator(button('Open')).click()
  expect(await picked).toBe(join(home, 'folders', 'Team research'))
})

test('saving asks before it replaces a file, and adds the ending', async () => {
  // The path offered below is “Findings” without an ending. The question about replacing shows
  // that “.pdf” is added before the picker looks for an existing file.
  const taken = await file('reports/Findings.pdf')
  const save = () =>
    platform.pickSavePath({
      title: 'Export report as PDF',
      path: join(home, 'reports', 'Findings'),
      filter: { name: 'PDF', extensions: ['pdf'] },
    })
  const replaced = save()
  await page.waitForSelector('dialog[open] input')
  await press('Enter')
  await page.waitForSelector('dialog dialog[open]')
  // Return alone must not destroy anything.
  await press('Enter')
  // Return closed the question but not the picker, so the next Return asks once more. Replacing
  // takes a press on its own button.
  await page.waitForFunction(() => !document.querySelector('dialog dialog'))
  await press('Enter')
  await page.waitForSelector('dialog dialog[open]')
  await page.locator(button('Replace')).click()
  expect(await replaced).toBe(taken)

  const fresh = save()
  await page.waitForSelector('dialog[open] input')
  // Replaces the whole proposed name. “Second” isn't taken, so Return is enough and no question
  // comes.
  await press('Control+a')
  await page.keyboard.type('Second')
  await press('Enter')
  expect(await fresh).toBe(join(home, 'reports', 'Second.pdf'))
})

test('what waits for an answer is drawn again after a reload', async () => {
  const answer = platform.ask({ kind: 'info', message: 'Still there?' })
  await page.waitForSelector('dialog[open]')
  // A reload throws away all that was drawn. The question has to be remembered outside the page,
  // and its promise has to stay open.
  await window.reload()
  await page.waitForSelector('dialog[open]')
  await press('Enter')
  expect(await answer).toBe(0)
})

test('the page loads nothing from outside, goes nowhere and opens no window', async () => {
  const reached = await page.evaluate(async () => {
    // Turns a refusal into false, so that one failed request doesn't end the whole evaluation.
    const answered = (work: Promise<unknown>) =>
      work.then(
        () => true,
        () => false,
      )
    return [
      await answered(fetch('https://example.com/')),
      await new Promise((resolve) => {
        const socket = new WebSocket('wss://example.com')
        socket.onopen = () => resolve(true)
        socket.onerror = () => resolve(false)
      }),
      globalThis.open('https://example.com/') !== null,
    ]
  })
  expect(reached).toEqual([false, false, false])
  const address = page.url()
  for (const target of ['https://example.com/', 'https://quillmoor.invalid/other', 'blob:']) {
    // A blob address has to be made inside the page. It would bring foreign content without any
    // request to the network.
    await page.evaluate((to) => {
      const url =
        to === 'blob:' ? URL.createObjectURL(new Blob(['<p>other'], { type: 'text/html' })) : to
      location.href = url
    }, target)
    // A refused navigation gives no event to wait for, so the page gets a fixed time in which it
    // could have left.
    await new Promise((resolve) => setTimeout(resolve, 200))
    expect(page.url()).toBe(address)
    expect(await page.$('[role="menubar"]')).not.toBeNull()
  }
})

test('the page can’t call another browser', async () => {
  // A local UDP socket is offered to the page as its STUN server. A single packet arriving would
  // mean that WebRTC can get out past the request filter.
  const outside = createSocket('udp4')
  onTestFinished(() => void outside.close())
  let packets = 0
  outside.on('message', () => packets++)
  await new Promise<void>((listening) => outside.bind(0, '127.0.0.1', listening))
  await page.evaluate(async (port) => {
    const call = new RTCPeerConnection({ iceServers: [{ urls: `stun:127.0.0.1:${port}` }] })
    // Without a channel or media there is nothing to connect, and the browser wouldn't look for
    // addresses at all.
    call.createDataChannel('data')
    // This starts the search for addresses, which is when the server would be asked. The half
    // second after it gives packets time to arrive.
    await call.setLocalDescription()
    await new Promise((resolve) => setTimeout(resolve, 500))
    call.close()
  }, outside.address().port)
  expect(packets).toBe(0)
})

test('a page inside a frame can’t speak for the app', async () => {
  const heard: string[] = []
  window.onMessage((text) => void heard.push(text))
  await page.evaluate(async () => {
    const frame = document.createElement('iframe')
    frame.srcdoc = '<script>quillmoorSend_bridge("from inside")</script>'
    document.body.append(frame)
    // The frame's script has run once it has loaded. Its message would therefore come before the
    // one the page sends next, and the list would show both.
    await new Promise((resolve) => frame.addEventListener('load', resolve))
    quillmoorSend_bridge('from the page')
    frame.remove()
  })
  await expect.poll(() => heard).toEqual(['from the page'])
})

test('recordings play and seek through the media scheme, a piece at a time', async () => {
  // Eight seconds of silence, longer than one piece.
  const seconds = 20
  // A WAV header of 44 bytes, then 96,000 bytes for each second: 48,000 samples of 2 bytes in one
  // channel. For 20 seconds that is 1,920,044 bytes, and the zeros are silence.
  const sound = Buffer.alloc(44 + seconds * 96_000)
  sound.write('RIFF\0\0\0\0WAVEfmt ', 'latin1')
  // The size in the RIFF header leaves out the first 8 bytes: 1,920,036. All numbers in this
  // format are little-endian.
  sound.writeUInt32LE(sound.length - 8, 4)
  sound.writeUInt32LE(16, 16)
  sound.writeUInt16LE(1, 20)
  sound.writeUInt16LE(1, 22)
  sound.writeUInt32LE(48_000, 24)
  sound.writeUInt32LE(96_000, 28)
  sound.writeUInt16LE(2, 32)
  sound.writeUInt16LE(16, 34)
  sound.write('data', 36)
  // The size of the samples alone, without the header: 1,920,000. The duration the player reports
  // depends on it.
  sound.writeUInt32LE(sound.length - 44, 40)
  await writeFile(join(home, 'sound.wav'), sound)
  const played = await page.evaluate(async () => {
    const audio = new Audio('quillmoor-media://recording/sound.wav')
    // Waits for one event, or fails with the player's own message instead of running into the time
    // limit.
    const event = (name: string) =>
      new Promise((resolve, reject) => {
        audio.addEventListener(name, resolve, { once: true })
        audio.addEventListener('error', () => reject(new Error(audio.error?.message)))
      })
    await event('loadedmetadata')
    // Second 15 begins at byte 1,440,044, so the player has to ask for a range far from the start.
    // The listener for “seeked” is added in the same turn, before the event can fire.
    audio.currentTime = 15
    await event('seeked')
    return [audio.duration, audio.currentTime]
  })
  expect(played).toEqual([seconds, 15])
})

test('text and its formatted form are copied together', async () => {
  await platform.copy({ text: '**Key**', html: '<b>Key</b>' })
  const kinds = await page.evaluate(async () => {
    const [item] = await navigator.clipboard.read()
    const read = async (type: string) => (await item?.getType(type))?.text()
    return [await read('text/plain'), await read('text/html')]
  })
  expect(kinds[0]).toBe('**Key**')
  // The browser may add markup of its own around copied HTML, so just the part that matters is
  // looked for.
  expect(kinds[1]).toContain('<b>Key</b>')
})

test('the Trash takes exactly the path named', async () => {
  // Read as a pattern, [ab].md would match a.md. The second file is there to show that the name is
  // taken literally.
  const [patterned, other] = [await file('trash/[ab].md'), await file('trash/a.md')]
  await platform.trash(patterned)
  expect(await readdir(join(home, 'trash'))).toEqual(['a.md'])
  expect(await readFile(other, 'utf8')).toBe('trash/a.md')
})

test('a hidden page prints PDFs, runs functions and draws pictures, and loads nothing from outside', async () => {
  const report = await file(
    'report.html',
    `<style>@page { size: 400px 200px }</style><a href="#section-1">1</a><h1 id="section-1">One</h1>
     <script>document.title = 'ran'</script><img src="https://example.com/a.png">`,
  )
  // The image from outside can't load, and loading the report must finish all the same.
  const { pdf, title } = await platform.withHiddenPage({ scripts: true }, async (hidden) => {
    await hidden.load(report)
    // The function runs in the page and can't see variables from here, so the suffix is passed as
    // an argument.
    const title = await hidden.run((suffix) => globalThis.document.title + suffix, '!')
    return { title, pdf: await hidden.pdf({ ownSize: true, backgrounds: true }) }
  })
  expect(title).toBe('ran!')
  // Latin-1 turns each byte into one character, so plain words can be searched for in a binary
  // file.
  const text = Buffer.from(pdf).toString('latin1')
  // The style asks for 400 by 200 pixels. At 96 pixels and 72 points to the inch, that is 300 by
  // 150 points.
  expect(text).toContain('/MediaBox [0 0 300 150]')
  // The link's target has to be named in the PDF, or the link inside the report would lead
  // nowhere.
  expect(text).toContain('section-1')

  // With scripts off, the page's own script must not set the title, while a function handed to run
  // still works.
  const quiet = platform.withHiddenPage({ scripts: false }, async (hidden) => {
    await hidden.load('data:text/html,<script>document.title="ran"</script>')
    return hidden.run(() => globalThis.document.title)
  })
  expect(await quiet).toBe('')

  // The drawing is 2 by 1 units, so 64 by 32 has the same proportions and the size must come from
  // the request.
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 2 1"><rect width="2" height="1"/></svg>'
  const png = Buffer.from(
    await platform.drawImage(
      { data: Buffer.from(svg), type: 'image/svg+xml' },
      { width: 64, height: 32 },
    ),
  )
  // A PNG starts with 8 bytes of signature, then 4 of length and 4 of chunk type. The width
  // follows at byte 16 and the height at byte 20, both big-endian.
  expect([png.readUInt32BE(16), png.readUInt32BE(20)]).toEqual([64, 32])
})
