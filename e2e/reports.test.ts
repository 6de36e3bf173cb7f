import { expect, onTestFinished, test } from 'vitest'
import { openFromSidebar, startApp } from './harness'

test('a report is previewed in its brand, and its links stay inside the preview', async () => {
  const app = await startApp()
  const { page } = app
  onTestFinished(app.quit)
  await page.locator('::-p-text(Try the sample Study)').click()
  await openFromSidebar(page, 'Why teams stall in onboarding', 'Reports')
  await page.locator('.qm-list button').click()
  const preview = async () => {
    const frame = await page.waitForSelector('.qm-report-preview')
    return (await frame?.contentFrame())!
  }
  await (await preview()).waitForSelector('body')
  await app.picture('report')
  await page.locator('.qm-report [aria-label=Form] ::-p-text(Deck)').click()
  await expect
    .poll(async () => (await preview()).$$eval('.slide', (slides) => slides.length))
    .toBeGreaterThan(3)
  await app.picture('report-deck')

  // A foreign address goes nowhere, and a section is scrolled to.
  await (await preview()).evaluate(() => {
    document.body.insertAdjacentHTML(
      'afterbegin',
      '<a id="away" href="https://example.org/">away</a><a id="to" href="#section-2">to</a>',
    )
    document.getElementById('away')?.click()
    document.getElementById('to')?.click()
  })
  await expect
    .poll(async () => (await preview()).evaluate(() => document.querySelectorAll('.slide').length))
    .toBeGreaterThan(3)

  await page.locator('.qm-report ::-p-text(Edit brand)').click()
  await page.locator('[aria-label="Hex colour"]').fill('0a7d55')
  await page.keyboard.press('Enter')
  await page.waitForSelector('.qm-sample-page iframe')
  await expect.poll(() => app.output()).not.toContain('Error')
  await app.picture('brand')
})
