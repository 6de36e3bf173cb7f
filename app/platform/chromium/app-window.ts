/*
 * Drives one browser window and its page over the developer protocol. Page commands go through
 * `session`; the window's bounds and developer tools go through `browser` with `targetId`. The
 * constructor subscribes to page events, which run the registered listeners, settle waiting `load`
 * calls, put the title back and enforce the minimum size. Register listeners before calling
 * `load`, since an event that has passed isn't repeated. `close` ends in `hasClosed`, which does
 * its work once and takes the browser down too.
 */
import { setTimeout as wait } from 'node:timers/promises'
import type { AppWindow, Size, StandardItem, WindowOptions } from '../platform'
import type { Browser } from './browser'
import type { Session } from './connection'
import { evaluate } from './evaluate'
import { endPage, endWhenHung, type HungPageWatch } from './hung-page'
import type { PageLink } from './page-link'

/** The page may hold up its closing this long: on a busy computer the last words take their time. */
const PAGE_GOES_MS = 10_000
/** The browser then ends its process and closes the window; after this its own end is next. */
const WINDOW_GOES_MS = 500

interface Bounds extends Partial<Size> {
  windowState?: 'normal' | 'minimized' | 'maximized' | 'fullscreen'
}

/** A finished drag of the window's edge; correcting it sooner would fight the hand. */
const RESIZED_MS = 300

/** The browser's names for what it does with the field or editor that has the focus. */
const EDITS: Partial<Record<StandardItem, string>> = {
  undo: 'Undo',
  redo: 'Redo',
  cut: 'Cut',
  copy: 'Copy',
  paste: 'Paste',
  pasteAndMatchStyle: 'PasteAndMatchStyle',
  delete: 'DeleteForward',
  selectAll: 'SelectAll',
}

export class ChromiumWindow implements AppWindow {
  private readonly loadedListeners: (() => void)[] = []
  private readonly loadWaiters: (() => void)[] = []
  private readonly closedListeners: (() => void)[] = []
  private readonly pageListeners: (() => void)[] = []
  private readonly crashListeners: (() => void | Promise<void>)[] = []
  private title: string
  private resized: NodeJS.Timeout | undefined
  private readonly hungWatch: HungPageWatch
  /**
   * Set by `close` before it asks the page to go, so that a crash on the way out doesn't load the
   * page again.
   */
  private leaving = false
  private closed = false
  /** Once the browser has written everything down. */
  readonly ended: Promise<void>

  constructor(
    private readonly browser: Browser,
    private readonly session: Session,
    private readonly targetId: string,
    readonly link: PageLink,
    private readonly options: WindowOptions & { address: string },
  ) {
    this.title = options.title
    this.ended = browser.closed
    // Frames inside the page navigate too; only the top one has no parent.
    session.on('Page.frameNavigated', ({ frame }: { frame: { parentId?: string } }) => {
      if (frame.parentId === undefined) for (const listener of this.pageListeners) listener()
    })
    session.on('Page.loadEventFired', () => {
      // A fresh document comes with its own title, so the last one set is put back after each
      // load.
      this.setTitle(this.title)
      // `splice(0)` empties the waiters before one of them runs, so a `load` begun meanwhile waits
      // for the next event.
      for (const listener of [...this.loadWaiters.splice(0), ...this.loadedListeners]) listener()
    })
    session.on('Page.frameResized', () => {
      // Each event starts the wait anew: with events at 0, 100 and 200 ms the size is checked
      // once, at 500 ms.
      clearTimeout(this.resized)
      this.resized = setTimeout(() => this.keepMinimum().catch(() => undefined), RESIZED_MS)
    })
    this.hungWatch = endWhenHung(session)
    // A crashed page would leave a dead window with the app still running behind it.
    session.on('Inspector.targetCrashed', () => {
      if (!this.leaving) this.comeBack().catch(() => undefined)
    })
  }

  private async comeBack(): Promise<void> {
    // The page loads again once all listeners have finished, even if some failed. The async
    // wrapper turns a synchronous throw into a rejection, which `allSettled` absorbs.
    await Promise.allSettled(this.crashListeners.map(async (listener) => listener()))
    await this.load()
  }

  async load(): Promise<void> {
    // Waiting starts before the request, as the load event may come before the answer to it.
    const loaded = new Promise<void>((resolve) => this.loadWaiters.push(resolve))
    await this.session.send('Page.navigate', { url: this.options.address })
    await loaded
  }

  onNewPage(listener: () => void): void {
    this.pageListeners.push(listener)
  }

  onCrashed(listener: () => void | Promise<void>): void {
    this.crashListeners.push(listener)
  }

  onLoaded(listener: () => void): void {
    this.loadedListeners.push(listener)
  }

  onClosed(listener: () => void): void {
    this.closedListeners.push(listener)
  }

  hasCrashed(): boolean {
    return this.browser.hasCrashed()
  }

  /** The browser goes with its only window. */
  hasClosed(): void {
    if (this.closed) return
    // Goes up before the listeners run, so that one calling back into `close` returns at once.
    this.closed = true
    clearTimeout(this.resized)
    this.hungWatch.stop()
    // Not awaited: the listeners hear of the closing now, while `ended` resolves when the
    // browser's process has exited.
    void this.browser.close()
    for (const listener of this.closedListeners) listener()
  }

  onMessage(listener: (text: string) => void): void {
    this.link.onMessage('bridge', listener)
  }

  send(text: string): void {
    this.link.send('bridge', text)
    this.hungWatch.stirred()
  }

  setTitle(title: string): void {
    this.title = title
    this.evaluate(`document.title = ${JSON.stringify(title)}`).catch(() => undefined)
  }

  async state(): Promise<{ visible: boolean; minimised: boolean }> {
    const { windowState } = await this.bounds()
    const minimised = windowState === 'minimized'
    return { visible: !this.closed && !minimised, minimised }
  }

  async show(): Promise<void> {
    const { windowState } = await this.bounds()
    if (windowState === 'minimized') await this.setBounds({ windowState: 'normal' })
    await this.session.send('Page.bringToFront')
  }

  /**
   * Gives the state from before, so that a caller can put it back. `toggle` runs just when that
   * state differs from `on`, so it moves towards it.
   */
  async setFullScreen(on: boolean): Promise<boolean> {
    const before = (await this.bounds()).windowState === 'fullscreen'
    if (before !== on) await this.toggle('fullscreen')
    return before
  }

  /** Does what a standard menu item does in a window. */
  async act(item: StandardItem): Promise<void> {
    const edit = EDITS[item]
    if (edit) await this.edit(edit)
    else if (item === 'reload') await this.reload()
    else if (item === 'developerTools') await this.openDeveloperTools()
    else if (item === 'close') await this.close()
    else if (item === 'minimise') await this.setBounds({ windowState: 'minimized' })
    else if (item === 'zoom') await this.toggle('maximized')
    else if (item === 'fullScreen') await this.toggle('fullscreen')
  }

  /** Resolves when the page has gone: one that won't go by itself is ended. */
  async close(): Promise<void> {
    if (this.closed) return
    // Registered before the page is asked to go, so that a quick closing isn't missed.
    const gone = new Promise<void>((resolve) => this.onClosed(resolve))
    const goneWithin = (ms: number) => Promise.race([gone, wait(ms, undefined, { ref: false })])
    this.leaving = true
    // Unlike closing the target, this lets the page send its last saves.
    this.session.send('Page.close').catch(() => undefined)
    await goneWithin(PAGE_GOES_MS)
    if (this.closed) return
    endPage(this.session)
    await goneWithin(WINDOW_GOES_MS)
    // Settles the closing even when no word of it has come; if it came during the wait, this
    // returns at once.
    this.hasClosed()
  }

  undoTyping(): Promise<void> {
    return this.edit('Undo')
  }

  async copy({ text, html }: { text: string; html?: string }): Promise<void> {
    const kinds = { 'text/plain': text, ...(html !== undefined && { 'text/html': html }) }
    // The function travels as its source text, so it can't use anything from this module; what it
    // needs goes in as JSON. `evaluate` awaits its promise, so a refused clipboard write fails
    // here.
    await this.evaluate(`(${copyInPage})(${JSON.stringify(kinds)})`)
  }

  async usesDarkColours(): Promise<boolean> {
    return (await this.evaluate('matchMedia("(prefers-color-scheme: dark)").matches')) === true
  }

  /** Since the last key or movement in this window. */
  async idleSeconds(): Promise<number> {
    // The page keeps the time of the last input in milliseconds: 90,000 ms ago gives 90.
    return Number(await this.evaluate('(Date.now() - quillmoorLastInput) / 1000'))
  }

  async reload(): Promise<void> {
    await this.session.send('Page.reload')
  }

  async openDeveloperTools(): Promise<void> {
    await this.browser.send('Target.openDevTools', { targetId: this.targetId })
  }

  async picture(): Promise<Uint8Array> {
    const { data } = await this.session.send<{ data: string }>('Page.captureScreenshot')
    return Buffer.from(data, 'base64')
  }

  async click(selector: string, text: string): Promise<boolean> {
    // The first row that contains the text anywhere is clicked. `JSON.stringify` quotes both
    // values, so that quotes or backslashes in them don't break the expression.
    const found = await this.evaluate(
      `(() => {
        const rows = [...document.querySelectorAll(${JSON.stringify(selector)})]
        const row = rows.find((row) => row.textContent.includes(${JSON.stringify(text)}))
        row?.click()
        return Boolean(row)
      })()`,
    )
    return found === true
  }

  private evaluate(expression: string): Promise<unknown> {
    return evaluate(this.session, expression)
  }

  /**
   * The event names no key and just carries the editing command, which acts on whatever has the
   * focus.
   */
  private async edit(command: string): Promise<void> {
    await this.session.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] })
  }

  private async toggle(state: 'maximized' | 'fullscreen'): Promise<void> {
    const { windowState } = await this.bounds()
    await this.setBounds({ windowState: windowState === state ? 'normal' : state })
  }

  /** The path of a file that was dropped on the page; empty when it has none. */
  async pathOfFile(index: number): Promise<string> {
    // Sent directly, as `evaluate` asks for plain values and a file is needed here as a remote
    // object with an id. An index past the end gives undefined, which has no id.
    const { result } = await this.session.send<{ result: { objectId?: string } }>(
      'Runtime.evaluate',
      { expression: `quillmoorFiles[${Number(index)}]` },
    )
    if (!result.objectId) return ''
    const { path } = await this.session.send<{ path: string }>('DOM.getFileInfo', result)
    return path
  }

  private async bounds(): Promise<Bounds> {
    const { bounds } = await this.browser.send<{ bounds: Bounds }>('Browser.getWindowForTarget', {
      targetId: this.targetId,
    })
    return bounds
  }

  /**
   * Bounds are set by window id, which has to be looked up from the target. The protocol takes no
   * width or height together with a state other than 'normal', so callers pass either a size or a
   * state.
   */
  private async setBounds(bounds: Bounds): Promise<void> {
    const { windowId } = await this.browser.send<{ windowId: number }>(
      'Browser.getWindowForTarget',
      { targetId: this.targetId },
    )
    await this.browser.send('Browser.setWindowBounds', { windowId, bounds })
  }

  private async keepMinimum(): Promise<void> {
    const { width = 0, height = 0, windowState } = await this.bounds()
    const { minimum } = this.options
    // Other states have sizes of their own and are left alone. With a minimum of 800 × 600, a
    // window of 700 × 900 becomes 800 × 900: just the side that is too short grows.
    if (windowState !== 'normal' || (width >= minimum.width && height >= minimum.height)) return
    await this.setBounds({
      width: Math.max(width, minimum.width),
      height: Math.max(height, minimum.height),
    })
  }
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
