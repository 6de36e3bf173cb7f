import { afterAll, beforeAll, expect, test } from 'vitest'
import { files } from './editors'
import { openAsAgent, pressKeys, type RunningApp, startApp } from './harness'

let app: RunningApp
beforeAll(async () => {
  app = await startApp({ files })
  await app.page.setViewport({ width: 1440, height: 900 })
  await app.page.waitForSelector('[role=treeitem] ::-p-text(Trips)')
})
afterAll(() => app?.quit())

const view = (id: string, ref: string) => ({ view: { id: `research.${id}`, ref, title: id } })

test('Undo takes back what was typed last in the field with the keyboard, and nothing else', async () => {
  const { page } = app
  await openAsAgent(page, view('brand', 'acme'))
  const [cover, footer] = ['[aria-label="Cover line"] input', '[aria-label=Footer] input']
  const both = () =>
    Promise.all(
      [cover, footer].map((each) =>
        page.$eval(each, (field) => `${'value' in field && field.value}`),
      ),
    )
  const typeIn = async (field: string, text: string) => {
    await page.locator(field).click()
    await page.keyboard.press('End')
    await page.keyboard.type(text)
  }
  await typeIn(cover, ' here')
  await typeIn(footer, ' yet')
  await page.focus(cover)
  await pressKeys(page, 'Control+z')
  expect(await both()).toEqual(['For the whole team', 'Not for customers yet'])
  await pressKeys(page, 'Control+z', 'Control+z')
  expect(await both()).toEqual(['For the whole team', 'Not for customers yet'])
  await pressKeys(page, 'Control+Shift+Z')
  expect(await both()).toEqual(['For the whole team here', 'Not for customers yet'])

  // What others wrote into it meanwhile stays.
  await page.focus(footer)
  const brand = 'reports/brands/acme.yaml'
  await expect.poll(() => app.read(brand)).toContain('whole team here')
  await app.write(brand, (await app.read(brand)).replace('For the', 'Made for the'))
  await expect.poll(both).toEqual(['Made for the whole team here', 'Not for customers yet'])
  await page.focus(cover)
  await pressKeys(page, 'Control+z')
  expect(await both()).toEqual(['Made for the whole team', 'Not for customers yet'])
  await page.focus(footer)
  await expect.poll(() => app.read(brand)).toMatch(/Made for the whole team\n/)
})

test('Edit › Undo takes back what was typed in an editor whose button has the keyboard', async () => {
  const { page } = app
  await openAsAgent(page, view('synthesis', 'studies/trips'))
  await page.locator('.qm-takeaway ::-p-text(Edit)').click()
  const field = await page.waitForSelector('.qm-takeaway textarea:focus')
  await page.keyboard.type(' Typed last.')
  await page.keyboard.press('Tab')
  await page.locator('.qm-menu-bar ::-p-text(Edit)').click()
  await page.locator('.qm-menu ::-p-text(Undo)').click()
  await expect
    .poll(() => field!.evaluate((each) => 'value' in each && each.value))
    .toBe('People wait too long.')
})
