import { existsSync } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { ReadableError } from '../../../core/base/errors'
import type { AboutPanel, FromDesktop, Picker, StandardItem } from '../../bridge/channels/desktop'
import type { AppWindow, MediaHandler, Platform, WindowOptions } from '../platform'
import { knownFolders } from '../system/folders'
import { systemIdleSeconds } from '../system/idle'
import { openFile, openLink, showInFolder } from '../system/open'
import { beOnlyInstance } from '../system/single-instance'
import { ChromiumWindow, type EditCommand } from './app-window'
import { type Browser, startBrowser } from './browser'
import { DrawnDesktop } from './drawn-desktop'
import { findBrowser } from './find-browser'
import { drawImage, HiddenPages } from './hidden-pages'
import { PageLink } from './page-link'
import { APP_ORIGIN, APP_PAGE, answerRequests } from './page-requests'

export class NoWindowError extends ReadableError {
  constructor() {
    super('The window couldn’t open: the browser that shows it ended at once.')
  }
}

export interface ChromiumOptions {
  /** The app's folder, with `dist/` and `resources/`. */
  folder: string
  version: string
  dataFolder: string
  headless: boolean
  env: NodeJS.ProcessEnv
}

const EDITS: Partial<Record<StandardItem, EditCommand>> = {
  undo: 'Undo',
  redo: 'Redo',
  cut: 'Cut',
  copy: 'Copy',
  paste: 'Paste',
  pasteAndMatchStyle: 'PasteAndMatchStyle',
  delete: 'DeleteForward',
  selectAll: 'SelectAll',
}

export class NoBrowserError extends ReadableError {
  constructor() {
    super(
      'Quillmoor shows its window with Chromium, Chrome, Edge or Brave, and found none of them.',
    )
  }
}

interface Attached {
  sessionId: string
  targetInfo: { type: string; url: string; targetId: string }
}

/** The window's page. Any other window that a page opens is closed before it shows anything. */
async function firstPage(browser: Browser): Promise<{ sessionId: string; targetId: string }> {
  const first = new Promise<{ sessionId: string; targetId: string }>((resolve, reject) => {
    let found = false
    browser.on('Target.attachedToTarget', ({ sessionId, targetInfo }: Attached) => {
      const { type, url, targetId } = targetInfo
      if (type !== 'page' || url.startsWith('devtools:')) return
      if (found) void browser.send('Target.closeTarget', { targetId }).catch(() => undefined)
      found = true
      resolve({ sessionId, targetId })
    })
    void browser.closed.then(() => reject(new NoWindowError()))
  })
  await browser.send('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: false,
    flatten: true,
  })
  return first
}

/** Runs inside the page. */
async function copyInPage(kinds: Record<string, string>): Promise<void> {
  const { navigator, ClipboardItem, Blob } = globalThis as unknown as {
    navigator: { clipboard: { write(items: unknown[]): Promise<void> } }
    ClipboardItem: new (kinds: Record<string, unknown>) => unknown
    Blob: new (parts: string[], options: { type: string }) => unknown
  }
  const blobs = Object.entries(kinds).map(([type, text]) => [type, new Blob([text], { type })])
  await navigator.clipboard.write([new ClipboardItem(Object.fromEntries(blobs))])
}

/** Unfinished work may hold up the end this long. */
const QUIT_MS = 5000

/** The desktop as a Chromium window shows it, on Linux and macOS. */
export function createChromiumPlatform(options: ChromiumOptions): Platform {
  const { folder, dataFolder, env } = options
  const packaged = !existsSync(join(folder, 'app', 'main.ts'))
  const folders = knownFolders(packaged ? undefined : env.QUILLMOOR_HOME)
  const activated: (() => void)[] = []
  const allClosed: (() => void)[] = []
  const quitting: (() => void | Promise<void>)[] = []
  const mac = process.platform === 'darwin'
  let browser: Browser | null = null
  let window: ChromiumWindow | null = null
  let link: PageLink | null = null
  let media: MediaHandler | null = null
  let allows: WindowOptions['allows'] = () => false
  let letGo: (() => void) | null = null
  let about: AboutPanel | null = null
  let quitBegan = false

  const program = () => {
    const found = findBrowser(env)
    if (!found) throw new NoBrowserError()
    return found
  }

  const guard = (guarded: Browser, page: string, windowFrame: string | null) =>
    answerRequests(guarded, {
      pageFolder: join(folder, 'dist', 'page'),
      page,
      isWindow: (frameId) => frameId === windowFrame,
      allows: (url) => allows(url),
      media: () => media,
    })

  const hidden = new HiddenPages(program, (pages) => guard(pages, '', null))

  const inWindow = (expression: string) => window?.evaluate(expression) ?? Promise.resolve(null)

  const quit = async (): Promise<void> => {
    if (quitBegan) return
    quitBegan = true
    await window?.closeForGood()
    const work = quitting.map(async (listener) => listener())
    const late = new Promise((resolve) => setTimeout(resolve, QUIT_MS).unref())
    await Promise.race([Promise.allSettled(work), late])
    letGo?.()
    await Promise.all([browser?.close(), hidden.close()])
    process.exit()
  }

  const act = async (item: StandardItem): Promise<void> => {
    const edit = EDITS[item]
    if (edit) await window?.edit(edit)
    else if (item === 'about') about && void desktop.draw({ kind: 'about', panel: about })
    else if (item === 'quit') await quit()
    else if (item === 'reload') await window?.reload()
    else if (item === 'developerTools') await window?.openDeveloperTools()
    else if (item === 'fullScreen') await window?.toggleFullScreen()
    else if (item === 'minimise') await window?.minimise()
    else if (item === 'zoom') await window?.zoom()
    else if (item === 'close') window?.close()
  }

  const desktop = new DrawnDesktop({
    mac,
    act,
    send: (text) => link?.send('desktop', text),
    pathOf: async (index) => (await window?.pathOfFile(index)) ?? '',
  })

  const pick = async (picker: Picker): Promise<string[]> => {
    const places = [
      { name: 'Home', path: folders.home },
      { name: 'Documents', path: folders.documents },
      { name: 'Downloads', path: folders.downloads },
    ].filter(({ path }) => existsSync(path))
    return ((await desktop.draw({ kind: 'picker', picker, places })) as string[] | null) ?? []
  }

  return {
    folders,
    life: {
      version: options.version,
      packaged,
      // It has no icon of its own that could bring the window back.
      staysWithoutWindow: false,
      executable: process.execPath,
      resources: join(folder, 'resources'),
      async whenReady() {
        await mkdir(dataFolder, { recursive: true })
        const socket = join(dataFolder, 'window.sock')
        letGo = await beOnlyInstance(socket, () => {
          void window?.show()
          for (const listener of activated) listener()
        })
        if (!letGo) {
          console.log('Quillmoor is already running: its window is in front now.')
          process.exit()
        }
        for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const)
          process.on(signal, () => void quit())
      },
      onActivated: (listener) => void activated.push(listener),
      onAllWindowsClosed: (listener) => void allClosed.push(listener),
      onQuit: (listener) => void quitting.push(listener),
      onExit: (listener) => void process.once('exit', listener),
      quit: () => void quit(),
    },

    async createWindow(wanted: WindowOptions): Promise<AppWindow> {
      allows = wanted.allows
      const page = wanted.page ?? APP_PAGE
      const { light, dark } = wanted.background
      const ground = `<title>${wanted.title}</title><style>html{background:${light}}@media(prefers-color-scheme:dark){html{background:${dark}}}</style>`
      const started = startBrowser({
        program: program(),
        profile: join(dataFolder, 'window'),
        headless: options.headless,
        size: wanted,
        firstPage: `data:text/html,${encodeURIComponent(ground)}`,
        debuggingPort: env.QUILLMOOR_DEBUGGING_PORT,
        reachable: wanted.page ? new URL(wanted.page).hostname : undefined,
      })
      browser = started
      const { sessionId, targetId } = await firstPage(started)
      const session = started.page(sessionId)
      link = new PageLink(session, targetId, page)
      link.onMessage('desktop', (text) => desktop.receive(JSON.parse(text) as FromDesktop))
      await Promise.all([
        guard(started, page, targetId),
        link.open(),
        started.send('Browser.setDownloadBehavior', { behavior: 'deny' }),
        started.send('Browser.grantPermissions', {
          origin: wanted.page ? new URL(wanted.page).origin : APP_ORIGIN,
          permissions: ['clipboardReadWrite', 'clipboardSanitizedWrite'],
        }),
      ])
      const opened = new ChromiumWindow(started, session, targetId, link, {
        ...wanted,
        address: page,
      })
      window = opened
      const closed = () => {
        if (opened.closed) return
        window = null
        link = null
        desktop.dismissAll()
        opened.hasClosed()
        void started.close()
        for (const listener of allClosed) listener()
      }
      started.on('Target.detachedFromTarget', (gone: { sessionId: string }) => {
        if (gone.sessionId === sessionId) closed()
      })
      void started.closed.then(closed)
      return opened
    },

    serveMedia(handler) {
      media = handler
    },
    setMenuBar: (menus) => desktop.setMenuBar(menus),
    showMenu: (items) => desktop.showMenu(items),
    async ask(box) {
      const { buttons = ['OK'], defaultButton = 0, cancelButton = defaultButton } = box
      const pressed = await desktop.draw({
        kind: 'message',
        box: { ...box, buttons, defaultButton, cancelButton },
      })
      return typeof pressed === 'number' ? pressed : cancelButton
    },
    pickFiles: (picker) => pick({ for: 'files', ...picker }),
    pickFolder: async (picker) => (await pick({ for: 'folder', ...picker }))[0] ?? null,
    pickSavePath: async ({ path, filter, ...picker }) =>
      (
        await pick({
          for: 'save',
          newFolder: true,
          start: path,
          filters: filter && [filter],
          ...picker,
        })
      )[0] ?? null,

    async trash(path) {
      const { default: trash } = await import('trash')
      // Names may hold brackets and stars: they are no patterns.
      await trash(path, { glob: false })
    },
    showInFolder,
    openFile,
    openLink,
    async copy({ text, html }) {
      const kinds = { 'text/plain': text, ...(html !== undefined && { 'text/html': html }) }
      await inWindow(`(${copyInPage})(${JSON.stringify(kinds)})`)
    },
    setAboutPanel(panel) {
      about = panel
    },
    usesDarkColours: async () =>
      (await inWindow('matchMedia("(prefers-color-scheme: dark)").matches')) === true,
    async idleSeconds() {
      const seconds = await systemIdleSeconds()
      return seconds ?? Number(await inWindow('(Date.now() - quillmoorLastInput) / 1000'))
    },
    withHiddenPage: (hiddenOptions, work) => hidden.use(hiddenOptions, work),
    drawImage: (image, size) => drawImage(hidden, image, size),
    updater: null,
  }
}
