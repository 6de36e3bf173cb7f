import { spawn } from 'node:child_process'
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import puppeteer, {
  ElementHandle,
  Frame,
  type KeyInput,
  type Page,
  TimeoutError,
} from 'puppeteer-core'
import { afterAll, beforeAll, type TestContext } from 'vitest'
import type { Target } from '../core/kernel/model/navigation'
import { ownProgram } from '../core/system/own-program'
import { PATIENCE_MS } from '../test/patience'

const projectFolder = fileURLToPath(new URL('..', import.meta.url))
const LOOK_AGAIN_MS = 2000

/**
 * The library looks when the page changes, and may then still remember a text as it was before:
 * it would wait for ever where nothing else changes. All its ways of finding something pass here.
 */
const waitOnce = Frame.prototype.waitForSelector
Frame.prototype.waitForSelector = async function (this: Frame, selector, options = {}) {
  const until = Date.now() + (options.timeout ?? this.page().getDefaultTimeout())
  for (;;) {
    const timeout = Math.max(1, Math.min(LOOK_AGAIN_MS, until - Date.now()))
    try {
      return await waitOnce.call(this, selector, { ...options, timeout })
    } catch (problem) {
      if (!(problem instanceof TimeoutError) || Date.now() >= until) throw problem
    }
  }
} as typeof waitOnce

/**
 * On a busy machine, what is pressed may move under the pointer. A press that went beside it is made again.
 * A hand that goes on to something else moves there, also where that lies in the same place.
 */
const clickOnce = ElementHandle.prototype.click
ElementHandle.prototype.click = async function (this: ElementHandle<Element>, options) {
  for (let isBeside = true; isBeside; ) {
    const press = await this.evaluateHandle((element) => {
      const press = { isBeside: false }
      dispatchEvent(new PointerEvent('pointermove', { clientX: -99, clientY: -99 }))
      const look = ({ clientX: x, clientY: y }: MouseEvent) => {
        const { left, right, top, bottom } = element.getBoundingClientRect()
        const isInside = left <= x && x <= right && top <= y && y <= bottom
        press.isBeside ||= element.isConnected && !isInside
      }
      const once = { capture: true, once: true }
      for (const half of ['mousedown', 'mouseup'] as const) addEventListener(half, look, once)
      const hit = (event: MouseEvent) => {
        if (event.composedPath().includes(element)) press.isBeside = false
      }
      addEventListener('click', hit, once)
      return press
    })
    await clickOnce.call(this, options)
    // The page may be another one by now.
    isBeside = await press.evaluate(({ isBeside }) => isBeside).catch(() => false)
  }
}

const MANIFEST = '.quillmoor/workspace.json'

async function writeInside(root: string, path: string, text: string): Promise<void> {
  await mkdir(dirname(join(root, path)), { recursive: true })
  await writeFile(join(root, path), text)
}

export interface StartOptions {
  /** Path → text, written before the app starts. A Workspace is opened when there are any. */
  files?: Record<string, string>
  /** A folder of your own to open instead. */
  workspace?: string
  /** In the home folder: where the Workspace lies, such as in a drive. */
  place?: string
  /** Goes on in the home folder of an app that has quit. */
  home?: string
  env?: Record<string, string>
  /** Starts the app in place of the built one. */
  launcher?: string
  dark?: boolean
  /** Nobody has been here before: the set-up opens. */
  firstStart?: boolean
}

export interface RunningApp {
  /** The window, to be clicked and typed in like a person would. */
  page: Page
  /** What the app was started with. */
  env: NodeJS.ProcessEnv
  /** The temporary home folder. */
  home: string
  /** The Workspace folder in it. */
  root: string
  read(path: string): Promise<string>
  write(path: string, text: string): Promise<void>
  /** Writes `dist/pictures/<name>.png` to look at. */
  picture(name: string): Promise<void>
  /** Of its main process. */
  pid: number
  /** What the app printed so far. */
  output(): string
  /** Closes the window as a person would, and gives the exit code. */
  closeWindow(): Promise<number | null>
  /** Ends it as the system would, and gives the exit code. */
  end(): Promise<number | null>
  /** Ends it outright, without a moment to put anything in order. */
  kill(): void
  /** After a test that failed, a picture tells how the window stood. */
  keepFailure(after?: TestContext): Promise<void>
  /** The same, then ends the app and removes its folders. */
  quit(after?: TestContext): Promise<void>
}

/** Starts the real app and its window, unseen, in a temporary home folder of its own. */
export async function startApp(options: StartOptions = {}): Promise<RunningApp> {
  const home = options.home ?? (await mkdtemp(join(tmpdir(), 'quillmoor-window-')))
  const root = options.workspace ?? join(home, options.place ?? 'Research')
  const write = (path: string, text: string) => writeInside(root, path, text)
  for (const [path, text] of Object.entries(options.files ?? {})) await write(path, text)

  const data = join(home, 'data')
  const port = join(data, 'window', 'DevToolsActivePort')
  await rm(port, { force: true })
  if (!options.home && !options.firstStart) {
    await mkdir(data, { recursive: true })
    await writeFile(join(data, 'state.json'), '{"onboarded":true}')
  }
  const env: NodeJS.ProcessEnv = {
    ...withoutOwn(process.env),
    HOME: home,
    QUILLMOOR_DATA: data,
    QUILLMOOR_HEADLESS: '1',
    QUILLMOOR_DEBUGGING_PORT: '0',
    ...((options.files || options.workspace) && { QUILLMOOR_WORKSPACE: root }),
    ...options.env,
  }
  const built = [process.execPath, ownProgram('main')]
  const [program = '', ...args] = options.launcher ? [options.launcher] : built
  const child = spawn(program, args, { env, stdio: ['ignore', 'pipe', 'pipe'] })
  const killed = () => void child.kill('SIGKILL')
  process.once('exit', killed)
  let output = ''
  for (const stream of [child.stdout, child.stderr])
    stream.on('data', (piece) => {
      output += piece
    })
  const exited = new Promise<number | null>((resolve) => child.once('exit', resolve))

  const page = await pageBehind(port, () => {
    if (child.exitCode !== null) throw new Error(`The app ended at once:\n${output}`)
  })
  const picture = async (name: string) => {
    const folder = join(projectFolder, 'dist', 'pictures')
    await mkdir(folder, { recursive: true })
    await page.screenshot({ path: join(folder, `${name}.png`) })
  }
  const keepFailure = async (after?: TestContext) => {
    if (after?.task.result?.state === 'fail')
      await picture(`failed ${after.task.name}`.replace(/\W+/g, '-')).catch(() => undefined)
  }
  if (options.dark)
    await page.emulateMediaFeatures([{ name: 'prefers-color-scheme', value: 'dark' }])

  return {
    page,
    pid: child.pid!,
    env,
    home,
    root,
    write,
    read: (path) => readFile(join(root, path), 'utf8'),
    picture,
    output: () => output,
    async closeWindow() {
      await page.close({ runBeforeUnload: true }).catch(() => undefined)
      return exited
    },
    end() {
      child.kill('SIGTERM')
      return exited
    },
    kill: killed,
    keepFailure,
    async quit(after) {
      await keepFailure(after)
      child.kill('SIGTERM')
      await exited
      process.off('exit', killed)
      await rm(home, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}

/** The developer's own settings mustn't change a test. */
const withoutOwn = (env: NodeJS.ProcessEnv): NodeJS.ProcessEnv =>
  Object.fromEntries(Object.entries(env).filter(([name]) => !name.startsWith('QUILLMOOR_')))

/** The window's page, through the port that only tests open. */
export async function pageBehind(port: string, checkAlive = () => {}): Promise<Page> {
  const until = Date.now() + PATIENCE_MS
  const address = async () => {
    const [number, path] = (await readFile(port, 'utf8').catch(() => '')).split('\n')
    return number && path ? `ws://127.0.0.1:${number}${path}` : null
  }
  let endpoint = await address()
  while (!endpoint) {
    checkAlive()
    if (Date.now() > until) throw new Error('The window didn’t open')
    await wait(20)
    endpoint = await address()
  }
  const browser = await puppeteer.connect({
    browserWSEndpoint: endpoint,
    defaultViewport: null,
  })
  const target = await browser.waitForTarget((found) => found.url().startsWith('https://'), {
    timeout: PATIENCE_MS,
  })
  const page = await target.page()
  if (!page) throw new Error('The window has no page')
  page.setDefaultTimeout(PATIENCE_MS)
  const { keyboard } = page
  const pressOnce = keyboard.press.bind(keyboard)
  keyboard.press = async (key, options) => {
    if (key === 'Enter' || key === 'Space') await lookAround(page)
    await pressOnce(key, options)
  }
  await pageDrawn(page)
  return page
}

/** Whoever waited for a dialog has read it before Enter or Space is pressed there, however soon that is. */
const lookAround = (page: Page) =>
  page.evaluate(() => void dispatchEvent(new WheelEvent('wheel'))).catch(() => undefined)

/** Waits until the front view shows the same at two looks. */
export const viewAtRest = (page: Page): Promise<void> =>
  page.evaluate(async () => {
    const look = () => document.querySelector('.qm-view:not([hidden])')?.innerHTML
    for (let before: string | undefined; ; ) {
      const now = look()
      if (now && now === before) return
      before = now
      await new Promise((next) => setTimeout(next, 100))
    }
  })

/** Keys and files that come before the page is drawn reach nobody. */
const pageDrawn = (page: Page) =>
  page.waitForFunction(
    () => 'quillmoor' in globalThis && document.getElementById('root')?.hasChildNodes(),
  )

/**
 * For tests that need nothing but a Workspace: those of a file share one app, as it takes longer to
 * start than most of them. Without files it opens the sample, as the tests before left it.
 */
export function sharedApp(): (files?: Record<string, string>) => Promise<RunningApp> {
  let app: RunningApp
  let opened = 0
  beforeAll(async () => {
    app = await startApp()
  })
  afterAll(() => app.quit())
  return async (files) => {
    const { home, page } = app
    const root = join(home, files ? `Research ${++opened}` : 'Documents/Quillmoor Sample')
    const read = (path: string) => readFile(join(root, path), 'utf8')
    const write = (path: string, text: string) => writeInside(root, path, text)
    if (files) {
      for (const [path, text] of Object.entries(files)) await write(path, text)
      // What the app keeps of a Workspace goes by its id.
      const id = `ws-${String(opened).padStart(10, '0')}`
      if (files[MANIFEST]) await write(MANIFEST, JSON.stringify({ id, format: 1 }))
      await page.evaluate((root) => quillmoor.workspace.openPath(root), root)
    } else await page.evaluate(() => quillmoor.workspace.openSample())
    // The window is as at its first start.
    await page.evaluate(() => localStorage.clear())
    await page.setViewport(null)
    await page.emulateMediaFeatures()
    await page.reload()
    await pageDrawn(page)
    // With its first answer the page knows for which Workspace its requests are. Not in `pageDrawn`:
    // `desktop.test.ts` shows the window alone, without the app that would answer.
    await page.evaluate(() => quillmoor.workspace.current())
    return { ...app, root, read, write, quit: app.keepFailure }
  }
}

/** Opens something of a Study by the names that lead there in the sidebar. */
export async function openFromSidebar(page: Page, ...names: string[]): Promise<void> {
  for (const name of names)
    await page.locator(`.qm-dock-explorer [role=treeitem] ::-p-text(${name})`).click()
}

/** As the main process says it when an agent opens something. */
export const openAsAgent = (page: Page, target: Target): Promise<void> =>
  page.evaluate((target) => {
    quillmoorInbox.bridge.push(JSON.stringify({ event: 'app:navigate', args: { list: [target] } }))
  }, target)

/** Presses keys one right after the other; `Control+Shift+N` holds the first ones. */
export async function pressKeys(page: Page, ...combinations: string[]): Promise<void> {
  const { keyboard } = page
  await lookAround(page)
  for (const combination of combinations) {
    const held = combination.split('+') as KeyInput[]
    const last = held.pop() as KeyInput
    for (const key of held) await keyboard.down(key)
    await keyboard.down(last)
    await keyboard.up(last)
    for (const key of held.reverse()) await keyboard.up(key)
  }
}

/** By keys: what only a program takes out of a field is back once the page is drawn anew. */
export async function fill(page: Page, field: string, text: string): Promise<void> {
  await page.waitForSelector(field, { visible: true })
  await page.focus(field)
  await pressKeys(page, 'Control+a', 'Delete')
  await page.keyboard.type(text)
}

/**
 * Types without a pause, however slowly a busy machine takes the keys: Undo takes back at once what was
 * typed at once, and goes by the page's clock.
 */
export async function typeAtOnce(page: Page, text: string): Promise<void> {
  const clock = await page.evaluateHandle(() => {
    const { now } = Date
    const stopped = now()
    Date.now = () => stopped
    return now
  })
  await page.keyboard.type(text)
  await clock.evaluate((now) => {
    Date.now = now
  })
}

/** What the page asks of one command waits, as for a long import, until the function given back runs. */
export async function holdBack(page: Page, command: string): Promise<() => Promise<void>> {
  const held = await page.evaluateHandle((command) => {
    const send = quillmoorSend_bridge
    const held: string[] = []
    globalThis.quillmoorSend_bridge = (text) =>
      text.includes(`"${command}"`) ? void held.push(text) : send(text)
    return {
      letGo() {
        globalThis.quillmoorSend_bridge = send
        for (const text of held) send(text)
      },
    }
  }, command)
  return () => held.evaluate((held) => held.letGo())
}

/**
 * Drops files from outside as a hand does: it lets go once the window takes them. A drop that the
 * browser refuses all the same, as the page under it was just drawn anew, is made once more.
 */
export async function dropFiles(page: Page, ...files: string[]): Promise<void> {
  const seen = await page.evaluateHandle(() => {
    const seen = { taken: false, dropped: false }
    addEventListener('dragover', function look(event) {
      if (!event.defaultPrevented) return
      removeEventListener('dragover', look)
      setTimeout(() => {
        seen.taken = true
      }, 50)
    })
    addEventListener(
      'drop',
      () => {
        seen.dropped = true
      },
      { capture: true, once: true },
    )
    return seen
  })
  const devtools = await page.createCDPSession()
  const send = (type: 'dragEnter' | 'dragOver' | 'drop') =>
    devtools.send('Input.dispatchDragEvent', {
      type,
      x: 500,
      y: 400,
      data: { items: [], files, dragOperationsMask: 1 },
    })
  while (!(await seen.evaluate(({ dropped }) => dropped))) {
    await send('dragEnter')
    // A busy page may leave out some of them, as it does of a hand's.
    do {
      await send('dragOver')
      await wait(20)
    } while (!(await seen.evaluate(({ taken }) => taken)))
    await send('dragOver')
    await send('drop')
    const until = Date.now() + 3000
    while (Date.now() < until && !(await seen.evaluate(({ dropped }) => dropped))) await wait(20)
  }
  await devtools.detach()
}
