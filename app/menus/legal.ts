import { join } from 'node:path'
import type { App } from '../app'
import type { MenuItem } from '../platform/platform'

const PAGES = [
  ['Terms of Sale', 'terms'],
  ['Privacy Policy', 'privacy'],
  ['Refund Policy', 'refunds'],
  ['Licence Agreement', 'eula'],
  ['Legal Notice', 'legal-notice'],
]

/** Pages of the app's web site, whose address is a setting. */
export const legalItems = (app: App, site = process.env.QUILLMOOR_SITE): MenuItem[] =>
  PAGES.map(([label = '', page]) => ({
    label,
    async click() {
      if (site) app.platform.openLink(new URL(`/${page}/`, site).href)
      else
        await app.platform.ask({
          kind: 'info',
          message: `There is no “${label}” page yet`,
          detail: 'Quillmoor’s web site isn’t up.',
        })
    },
  }))

/** Shows the notices of the libraries that the app is made with. */
export async function openNotices({ platform }: App): Promise<void> {
  const problem = await platform.openFile(
    join(platform.life.resources, '../dist/acknowledgements.txt'),
  )
  if (problem)
    await platform.ask({
      kind: 'error',
      message: "Couldn't open the acknowledgements",
      detail: problem,
    })
}
