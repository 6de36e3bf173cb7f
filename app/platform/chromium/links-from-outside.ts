import { openLinkBeside } from '../system/open'
import type { Browser } from './browser'
import { APP_PAGE } from './page-requests'

interface Paused {
  frameId: string
  resourceType: string
  request: { url: string }
}

interface Target {
  targetId: string
  type: string
  /** The page that opened it. */
  openerId?: string
}

/**
 * Hands on what isn't ours: macOS gives a link that is clicked in a mail to any running copy of the
 * researcher's browser, and the one behind the app is such a copy. What the app's own pages open or
 * go to stays closed: a shared file could send words out with it.
 */
export function handOnLinks(
  browser: Browser,
  program: string,
  isOurs: (targetId: string) => boolean,
): void {
  browser.on('Fetch.requestPaused', async ({ frameId, resourceType, request }: Paused) => {
    const { url } = request
    if (resourceType !== 'Document' || isOurs(frameId) || url.startsWith(APP_PAGE)) return
    const { targetInfos } = await browser.send<{ targetInfos: Target[] }>('Target.getTargets')
    const page = targetInfos.find(({ targetId }) => targetId === frameId)
    if (page?.type !== 'page' || page.openerId) return
    openLinkBeside(program, url)
    await browser.send('Target.closeTarget', { targetId: frameId })
  })
}
