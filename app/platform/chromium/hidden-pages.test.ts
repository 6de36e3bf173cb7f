/*
 * Runs a real browser against a page that loops for ever, with three seconds for a step instead of
 * the usual five minutes.
 */
import { expect, onTestFinished, test } from 'vitest'
import { findBrowser } from './find-browser'
import { HiddenPages } from './hidden-pages'

test('a page that never comes to its end is stopped, and the next one works', async () => {
  const pages = new HiddenPages(
    () => findBrowser() ?? '',
    async () => {},
    3000,
  )
  onTestFinished(() => pages.close())
  const title = (html: string) =>
    pages.use({ scripts: true }, async (page) => {
      await page.load(`data:text/html,${html}`)
      return page.runOnDocument(({ title }: { title: string }) => title)
    })
  await expect(title('<script>for (;;);</script>')).rejects.toThrow('took too long')
  // Asked of the same `HiddenPages`, which the stopped page mustn't have left unusable.
  expect(await title('<title>Report</title>')).toBe('Report')
})
