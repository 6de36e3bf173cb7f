/*
 * Builds the object through which the app reaches the desktop, with a Chromium browser as its
 * window. Its methods share the state of one closure: the current window, the listeners, the rules
 * for loading and whether quitting has begun. `whenReady` belongs before `createWindow`, as it
 * makes sure that no other copy uses the data folder. Menus and dialogs are drawn in the window
 * through `desktop`, while printing and drawing go to hidden pages in a second browser. Signals,
 * the menu and the updater all end the app through one `quit`.
 */
import { existsSync } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { AboutPanel, Picker, StandardItem } from '../../bridge/channels/desktop'
import { SelfUpdater, type UpdateSettings } from '../../updates/self-updater'
import type { AppWindow, MediaHandler, Platform, WindowOptions } from '../platform'
import { endProcess } from '../system/end-process'
import { knownFolders } from '../system/folders'
import { systemIdleSeconds } from '../system/idle'
import { openInBrowser, openWithDefault, showInFolder } from '../system/open'
import { beOnlyInstance } from '../system/single-instance'
import type { ChromiumWindow } from './app-window'
import type { Browser } from './browser'
import { DrawnDesktop } from './drawn-desktop'
import { requireBrowser } from './find-browser'
import { pickerPlaces } from './folder-queries'
import { freeProfile } from './free-profile'
import { drawImage, HiddenPages } from './hidden-pages'
import { openWindow } from './open-window'
import { answerPageRequests } from './page-requests'

export interface ChromiumOptions {
  /** The app's folder, with `dist/` and `resources/`. */
  folder: string
  version: string
  /** Only packages have them. */
  updates?: UpdateSettings
  dataFolder: string
  /** Of a package: what the researcher started. */
  launcher?: string
  headless: boolean
  env: NodeJS.ProcessEnv
}

/** A browser that crashes this soon would do so again. */
const CRASHES_AGAIN_MS = 10_000
/** Unfinished work may hold up the end this long. */
const QUIT_MS = 10_000

/** The desktop as a Chromium window shows it, on Linux and macOS. */
export function createChromiumPlatform(options: ChromiumOptions): Platform {
  const { folder, dataFolder, env } = options
  // The TypeScript source is there only when the app runs from its sources.
  const packaged = !existsSync(join(folder, 'app', 'main.ts'))
  // A package takes no other home from the environment.
  const folders = knownFolders(packaged ? undefined : env.QUILLMOOR_HOME)
  const activated: (() => void)[] = []
  const allClosed: (() => void)[] = []
  const quitting: (() => void | Promise<void>)[] = []
  const mac = process.platform === 'darwin'
  let window: ChromiumWindow | null = null
  /** Two browsers can't share the profile. */
  let profileFree = Promise.resolve()
  let media: MediaHandler | null = null
  // Nothing is allowed until a window brings its rules. `guard` reads this variable anew for each
  // question, so hidden pages follow the latest window's rules too.
  let allows: WindowOptions['allows'] = () => false
  let letGo: (() => void) | null = null
  let about: AboutPanel | null = null
  let quitBegan = false

  const program = () => requireBrowser(env)

  const guard = (guarded: Browser, page: string, windowFrame: string | null) =>
    answerPageRequests(guarded, {
      pageFolder: join(folder, 'dist', 'page'),
      page,
      isWindow: (frameId) => frameId === windowFrame,
      allows: (url) => allows(url),
      media: () => media,
    })

  // No frame has the id null, so none of these pages counts as the window.
  const hidden = new HiddenPages(program, (pages) => guard(pages, '', null))

  // The window goes first, then the listeners get up to ten seconds, and both browsers must have
  // ended before the updater has its turn and the lock is let go. A second call returns at once:
  // closing the window may itself cause one, through the `allClosed` listeners.
  const quit = async (): Promise<void> => {
    if (quitBegan) return
    quitBegan = true
    await window?.close()
    // The `async` turns a listener's throw into a rejection, which `allSettled` takes like any
    // other end.
    const work = quitting.map(async (listener) => listener())
    const late = new Promise((resolve) => setTimeout(resolve, QUIT_MS).unref())
    const browsers = Promise.all([profileFree, hidden.close()])
    await Promise.race([Promise.allSettled(work), late])
    await browsers
    // A failing updater mustn't keep the lock from being let go or the process from ending.
    try {
      updater?.atEnd()
    } catch (problem) {
      console.error(problem)
    }
    // Whoever starts the app meanwhile waits for this.
    letGo?.()
    await endProcess()
  }

  const updater = options.updates
    ? new SelfUpdater({
        ...options,
        ...options.updates,
        quit: () => void quit(),
      })
    : null

  const act = async (item: StandardItem): Promise<void> => {
    if (item === 'quit') await quit()
    else if (item !== 'about') await window?.act(item)
    else if (about) await desktop.draw({ kind: 'about', panel: about })
  }

  const desktop = new DrawnDesktop({
    mac,
    act,
    send: (text) => window?.link.send('desktop', text),
    pathOf: async (index) => (await window?.pathOfFile(index)) ?? '',
  })

  const pick = async (picker: Picker): Promise<string[]> => {
    const drawn = { kind: 'picker', picker, places: pickerPlaces(folders) } as const
    return ((await desktop.draw(drawn)) as string[] | null) ?? []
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
        // The socket lies in this folder, so the folder must exist first.
        await mkdir(dataFolder, { recursive: true })
        const socket = join(dataFolder, 'window.sock')
        letGo = await beOnlyInstance(socket, () => {
          if (quitBegan) return 'ending'
          void window?.show()
          for (const listener of activated) listener()
          return 'shown'
        })
        if (!letGo) {
          console.log('Quillmoor is already running: its window is in front now.')
          process.exit()
        }
        // With a handler set, Node doesn't end at once, so Ctrl+C also leaves unfinished work its
        // time.
        for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const)
          process.on(signal, () => void quit())
      },
      onActivated: (listener) => void activated.push(listener),
      onAllWindowsClosed: (listener) => void allClosed.push(listener),
      onQuit: (listener) => void quitting.push(listener),
      // Node doesn't wait for anything these listeners start, so their work must be synchronous.
      onExit: (listener) => void process.once('exit', listener),
      quit: () => void quit(),
    },

    async createWindow(wanted: WindowOptions): Promise<AppWindow> {
      // Set before the browser starts, since the first requests are already checked against it.
      allows = wanted.allows
      const profile = join(dataFolder, 'window')
      // After a crash a new window may be asked for while the old browser is still ending. It must
      // be gone before `freeProfile` clears the profile.
      await profileFree
      await freeProfile(profile)
      const opened = await openWindow({
        ...wanted,
        program: program(),
        profile,
        headless: options.headless,
        debuggingPort: env.QUILLMOOR_DEBUGGING_PORT,
        guard,
      })
      const openedAt = performance.now()
      window = opened
      profileFree = opened.ended
      opened.link.onMessage('desktop', (text) => desktop.receive(JSON.parse(text)))
      opened.onClosed(() => {
        window = null
        desktop.dismissAll()
        // A crash after 12 seconds brings the window back through the `activated` listeners. One
        // after 4 seconds counts as closed, or the window could open and crash without end.
        const lasted = performance.now() - openedAt > CRASHES_AGAIN_MS
        // Nobody closed the window: it comes back, once all have heard that it went.
        if (opened.hasCrashed() && lasted && !quitBegan)
          setImmediate(() => {
            for (const listener of activated) listener()
          })
        else for (const listener of allClosed) listener()
      })
      return opened
    },

    serveMedia(handler) {
      media = handler
    },
    setMenuBar: (menus) => desktop.setMenuBar(menus),
    showMenu: (items) => desktop.showMenu(items),
    async ask(box) {
      // With nothing given there is one button, and 0 is both the default and the cancel answer. A
      // `defaultButton` of 1 alone makes 1 the cancel answer too, which is also what a dialog that
      // ends without a number gives.
      const { buttons = ['OK'], defaultButton = 0, cancelButton = defaultButton } = box
      const pressed = await desktop.draw({
        kind: 'message',
        box: { ...box, buttons, defaultButton, cancelButton },
      })
      return typeof pressed === 'number' ? pressed : cancelButton
    },
    pickFiles: (picker) => pick({ for: 'files', ...picker }),
    pickFolder: async (picker) => (await pick({ for: 'folder', ...picker }))[0] ?? null,
    // `picker` is spread last, so what the caller sets there wins over these values.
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
    openFile: openWithDefault,
    openLink: openInBrowser,
    copy: async (content) => window?.copy(content),
    setAboutPanel(panel) {
      about = panel
    },
    usesDarkColours: async () => (await window?.usesDarkColours()) ?? false,
    // Zero seconds is an answer and is kept; only a missing one leads to the next source. With
    // none at all, the researcher counts as away for ever.
    idleSeconds: async () =>
      (await systemIdleSeconds()) ?? (await window?.idleSeconds()) ?? Number.POSITIVE_INFINITY,
    withHiddenPage: (hiddenOptions, work) => hidden.use(hiddenOptions, work),
    drawImage: (image, size) => drawImage(hidden, image, size),
    updater,
  }
}
