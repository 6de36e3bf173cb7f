import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import type { Page } from 'puppeteer-core'

/** What the checker in the page finds, as far as it is told. */
interface Found {
  violations: { id: string; nodes: { html: string; failureSummary?: string }[] }[]
}
declare global {
  var axe: { run(part: string, options: object): Promise<Found> }
}

const checker = createRequire(import.meta.url).resolve('axe-core/axe.min.js')

/** What keeps some people from using the window, or a part of it, as it stands, in light and in dark. */
export async function barriers(page: Page, part = ':root'): Promise<string[]> {
  if (!(await page.evaluate(() => 'axe' in globalThis)))
    await page.evaluate(await readFile(checker, 'utf8'))
  const look = (options: object) =>
    page.evaluate(
      async (part, options) => {
        // Colours on their way to others have too little contrast for a moment.
        for (const each of document.getAnimations()) if (each.playState === 'running') each.finish()
        const { violations } = await axe.run(part, {
          resultTypes: ['violations'],
          iframes: false,
          ...options,
        })
        return violations.flatMap(({ id, nodes }) =>
          nodes.map(
            ({ html, failureSummary }) => `${id}: ${html.slice(0, 200)}\n${failureSummary}`,
          ),
        )
      },
      part,
      options,
    )

  const isDark = await page.evaluate(() => matchMedia('(prefers-color-scheme: dark)').matches)
  const paint = (value: string) =>
    page.emulateMediaFeatures([{ name: 'prefers-color-scheme', value }])
  const found = await look({ rules: { 'target-size': { enabled: true } } })
  // Only colours change with the light.
  await paint(isDark ? 'light' : 'dark')
  const other = await look({ runOnly: ['color-contrast'] })
  await paint(isDark ? 'dark' : 'light')
  return [...new Set([...found, ...other])]
}
