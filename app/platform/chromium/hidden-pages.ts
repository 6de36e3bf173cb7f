/*
 * Runs pages nobody sees in a headless browser, to get PDFs, pictures or the results of functions
 * out of them. `use` opens a page, hands it to the caller's work and closes it afterwards, whether
 * the work succeeded or not. The browser starts with the first call, is shared by those that
 * follow, and closes after a minute without work. Each step of a page has a time limit, and one
 * that exceeds it costs only that page.
 */
import { rm } from 'node:fs/promises'
import { pathToFileURL } from 'node:url'
import { ReadableError } from '../../../core/base/errors'
import { temporaryFolderFor } from '../../../core/system/temporary-folders'
import type { HiddenPage, HiddenPageOptions, PrintOptions, Size } from '../platform'
import { type Browser, startBrowser } from './browser'
import type { Session } from './connection'
import { evaluate } from './evaluate'
import { endPage } from './hung-page'
import { handOnLinks } from './links-from-outside'

/** A page of the visible window can't print, so a browser without a window does; it stays for the next export. */
const IDLE_MS = 60_000
/** For one step of a page. A report of hundreds of pages takes a small part of it. */
const STEP_MS = 5 * 60_000
const A4 = { paperWidth: 8.27, paperHeight: 11.69 }

export class HiddenPages {
  /**
   * The promise is kept rather than the browser, so calls that come while it starts share one
   * start.
   */
  private browser: Promise<Browser> | null = null
  /** Once the last browser's temporary profile is gone. */
  private cleared: Promise<void> = Promise.resolve()
  private readonly own = new Set<string>()
  private atWork = 0
  private idle: NodeJS.Timeout | undefined

  constructor(
    private readonly program: () => string,
    /** Sets the rules for what its pages may load. */
    private readonly guard: (browser: Browser) => Promise<void>,
    private readonly stepMs = STEP_MS,
  ) {}

  async use<T>(options: HiddenPageOptions, work: (page: HiddenPage) => Promise<T>): Promise<T> {
    this.atWork++
    clearTimeout(this.idle)
    try {
      this.browser ??= this.start()
      const browser = await this.browser
      // Without a width no size is sent and the browser takes its own; a height alone is ignored.
      const { targetId } = await browser.send<{ targetId: string }>('Target.createTarget', {
        url: 'about:blank',
        ...(options.width && { width: options.width, height: options.height }),
      })
      this.own.add(targetId)
      try {
        return await work(await openPage(browser, targetId, options, this.stepMs))
      } finally {
        // A crashed page or an ended browser can't do this, and that mustn't replace the result or
        // error of `work`.
        await browser.send('Target.closeTarget', { targetId }).catch(() => undefined)
        this.own.delete(targetId)
      }
    } finally {
      this.atWork--
      // Of two overlapping exports, the first to end takes the count from 2 to 1 and sets no
      // timer; the second takes it to 0 and does.
      if (!this.atWork) {
        this.idle = setTimeout(() => void this.close(), IDLE_MS)
        this.idle.unref()
      }
    }
  }

  /**
   * Waits for a browser that is still starting, closes it, and returns once its profile is
   * deleted. A start that failed leaves nothing to close.
   */
  async close(): Promise<void> {
    clearTimeout(this.idle)
    const browser = this.browser
    this.browser = null
    await (await browser?.catch(() => null))?.close()
    await this.cleared
  }

  private async start(): Promise<Browser> {
    const profile = await temporaryFolderFor('pages')
    const program = this.program()
    const browser = startBrowser({ program, profile, headless: true })
    handOnLinks(browser, program, (page) => this.own.has(page))
    // The profile can go only when the browser no longer writes there. A crash leads here too, so
    // the next `use` starts another browser.
    this.cleared = browser.closed.then(() => {
      this.browser = null
      return rm(profile, { recursive: true, force: true, maxRetries: 3 }).catch(() => undefined)
    })
    // `use` waits for this, so it opens no page before the rules stand.
    await this.guard(browser)
    return browser
  }
}

/** A picture that is too much for the browser holds up its page alone. */
const TOO_LONG =
  'Drawing the page took too long, so it was stopped. One of its pictures may be too much to draw: save that as PNG.'

/** The build calls it in every function, to keep the names of those inside. */
const BUILD_HELPER = 'const __name = (work) => work'

async function openPage(
  browser: Browser,
  targetId: string,
  options: HiddenPageOptions,
  stepMs: number,
): Promise<HiddenPage> {
  const { sessionId } = await browser.send<{ sessionId: string }>('Target.attachToTarget', {
    targetId,
    flatten: true,
  })
  const session = browser.page(sessionId)
  await session.send('Page.enable')
  // Comes before anything is loaded, so that the page's own scripts don't get to run.
  if (!options.scripts) await session.send('Emulation.setScriptExecutionDisabled', { value: true })
  // Lets a step race a timer. When the timer wins, the page is crashed, as a busy one wouldn't
  // stop by itself, and the caller gets a readable error without waiting for the step.
  const inTime = async <T>(step: Promise<T>): Promise<T> => {
    let timer: NodeJS.Timeout | undefined
    const late = new Promise<never>((_, reject) => {
      timer = setTimeout(() => {
        endPage(session)
        reject(new ReadableError(TOO_LONG))
      }, stepMs)
    })
    return Promise.race([step, late]).finally(() => clearTimeout(timer))
  }
  // Functions travel as source text, so they can't use variables from around them.
  const call = (work: (...args: never[]) => unknown, args: string) =>
    inTime(
      evaluate(session, `(() => { ${BUILD_HELPER}; return (${work})(${args}) })()`),
    ) as Promise<never>
  return {
    load: (address) => inTime(load(session, address)),
    // The arguments `'a', 2` arrive as `...["a",2]`, so they must be values that JSON can carry.
    run: (work, ...args) => call(work, `...${JSON.stringify(args)}`),
    runOnDocument: (work) => call(work, 'document'),
    async pdf(print) {
      const { data } = await inTime(
        session.send<{ data: string }>('Page.printToPDF', printing(print)),
      )
      return Buffer.from(data, 'base64')
    },
    async picture() {
      const { data } = await inTime(session.send<{ data: string }>('Page.captureScreenshot'))
      return Buffer.from(data, 'base64')
    },
  }
}

async function load(session: Session, address: string): Promise<void> {
  // Anything but a `data:` address is taken for a path on disk.
  const url = address.startsWith('data:') ? address : pathToFileURL(address).href
  // Listens before navigating, or a quick page could fire its event unheard.
  const loaded = new Promise<void>((resolve) => session.on('Page.loadEventFired', () => resolve()))
  const { errorText } = await session.send<{ errorText?: string }>('Page.navigate', { url })
  if (errorText) throw new Error(`The page couldn’t be loaded: ${errorText}`)
  await loaded
}

/**
 * `ownSize` lets a page size from the CSS win over A4. Paper and margins are in inches.
 */
const printing = ({ ownSize = false, backgrounds = false, margin = 0 }: PrintOptions) => ({
  ...A4,
  preferCSSPageSize: ownSize,
  printBackground: backgrounds,
  marginTop: margin,
  marginBottom: margin,
  marginLeft: margin,
  marginRight: margin,
})

/** Draws a picture on a page of its size; the ground stays clear. */
export const drawImage = (
  pages: HiddenPages,
  image: { data: Uint8Array; type: string },
  size: Size,
): Promise<Uint8Array> =>
  pages.use({ scripts: true }, async (page) => {
    await page.load('data:text/html,')
    const source = `data:${image.type};base64,${Buffer.from(image.data).toString('base64')}`
    const png = await page.run(paintImage, source, size.width, size.height)
    return Buffer.from(png, 'base64')
  })

/** Runs inside the page, so it can use nothing from this file. */
async function paintImage(source: string, width: number, height: number): Promise<string> {
  const { document, Image } = globalThis as unknown as {
    document: { createElement(name: 'canvas'): Canvas }
    Image: new () => { src: string; decode(): Promise<void> }
  }
  interface Canvas {
    width: number
    height: number
    getContext(kind: '2d'): {
      drawImage(image: unknown, x: number, y: number, width: number, height: number): void
    }
    toDataURL(type: string): string
  }
  const image = new Image()
  image.src = source
  await image.decode()
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  canvas.getContext('2d').drawImage(image, 0, 0, width, height)
  // The text is `data:image/png;base64,` and then the data, which holds no comma itself, so the
  // second part is all of it.
  return canvas.toDataURL('image/png').split(',')[1] ?? ''
}
