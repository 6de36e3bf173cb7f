import { ReadableError } from '../../../core/base/errors'
import type { WindowOptions } from '../platform'
import { ChromiumWindow } from './app-window'
import { type Browser, startBrowser } from './browser'
import { handOnLinks } from './links-from-outside'
import { PageLink } from './page-link'
import { APP_ORIGIN, APP_PAGE } from './page-requests'

interface OpenOptions extends WindowOptions {
  program: string
  profile: string
  headless: boolean
  debuggingPort?: string
  /** Sets the rules for what the window may load, before it loads anything. */
  guard(browser: Browser, page: string, windowFrame: string): Promise<void>
}

class NoWindowError extends ReadableError {
  constructor() {
    super('The window couldn’t open: the browser that shows it ended at once.')
  }
}

/** Starts a browser whose only window is the app's, ready for the page to load. */
export async function openWindow(options: OpenOptions): Promise<ChromiumWindow> {
  const address = options.page ?? APP_PAGE
  const server = options.page ? new URL(options.page) : null
  const browser = startBrowser({
    ...options,
    size: options,
    firstPage: `data:text/html,${encodeURIComponent(groundOf(options))}`,
    reachable: server?.hostname,
  })
  const { sessionId, targetId } = await firstPage(browser)
  const session = browser.page(sessionId)
  handOnLinks(browser, options.program, (page) => page === targetId)
  const link = new PageLink(session, targetId, address)
  const window = new ChromiumWindow(browser, session, targetId, link, { ...options, address })
  browser.on('Target.detachedFromTarget', (gone: { sessionId: string }) => {
    if (gone.sessionId === sessionId) window.hasClosed()
  })
  void browser.closed.then(() => window.hasClosed())
  await Promise.all([
    options.guard(browser, address, targetId),
    link.open(),
    browser.send('Browser.setDownloadBehavior', { behavior: 'deny' }),
    browser.send('Browser.grantPermissions', {
      origin: server?.origin ?? APP_ORIGIN,
      permissions: ['clipboardReadWrite', 'clipboardSanitizedWrite'],
    }),
  ])
  return window
}

/** Shown until the page has painted, so that the window never flashes white. */
const groundOf = ({ title, background: { light, dark } }: WindowOptions): string =>
  `<title>${title}</title><style>html{background:${light}}@media(prefers-color-scheme:dark){html{background:${dark}}}</style>`

interface Attached {
  sessionId: string
  targetInfo: { type: string; url: string; targetId: string; openerId?: string }
}

/** A link from outside has told where it leads by then. */
const LINK_MS = 5000

/** The window's page. Any other window that a page opens is closed before it shows anything. */
async function firstPage(browser: Browser): Promise<{ sessionId: string; targetId: string }> {
  const first = new Promise<{ sessionId: string; targetId: string }>((resolve, reject) => {
    let found = false
    browser.on('Target.attachedToTarget', ({ sessionId, targetInfo }: Attached) => {
      const { type, url, targetId, openerId } = targetInfo
      if (type !== 'page' || url.startsWith('devtools:')) return
      const close = () =>
        void browser.send('Target.closeTarget', { targetId }).catch(() => undefined)
      if (found && openerId) close()
      else if (found) setTimeout(close, LINK_MS).unref()
      found = true
      resolve({ sessionId, targetId })
    })
    void browser.closed.then(() => reject(new NoWindowError()))
  })
  const following = browser.send('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: false,
    flatten: true,
  })
  // The pipe breaks before the browser has quite ended: `first` says it in plain words.
  await Promise.race([following.catch(() => first), first])
  return first
}
