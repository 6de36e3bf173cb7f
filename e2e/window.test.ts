/*
 * Checks the window around the pages: tabs, sidebar, palette, keyboard and the messages between
 * page and app. All tests share one app and build on each other: the tab of `one.md`, opened in
 * one, is expected by those after it, so they can't be reordered or run singly. `see` waits for
 * visible text, `press` clicks what it finds, and `seeTabs` compares the whole row of tabs as one
 * string.
 */
import type { ElementHandle } from 'puppeteer-core'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { pressKeys, type RunningApp, startApp } from './harness'

const study = (id: string, name: string) => `id: ${id}\nname: ${name}\n`
const session = (id: string, name: string) => `id: ${id}\nname: ${name}\n`

let app: RunningApp
beforeAll(async () => {
  app = await startApp({
    files: {
      '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
      'studies/onboarding/study.yaml': study('study-0000000001', 'Onboarding'),
      'studies/onboarding/sessions/clinic/session.yaml': session('S01', 'Clinic'),
      'studies/pricing/study.yaml': study('study-0000000002', 'Pricing'),
      'drafts/one.md': 'One',
      'drafts/two.md': 'Two',
    },
  })
  await app.page.setViewport({ width: 1440, height: 900 })
})
afterEach((context) => app.keepFailure(context))
afterAll(() => app.quit())

/** The first visible element that begins with the text, once there is one. */
async function see(text: string, selector = 'button, [role=treeitem]') {
  const found = await app.page.waitForFunction(
    (text: string, selector: string) =>
      [...document.querySelectorAll<HTMLElement>(selector)].find(
        (each) => each.checkVisibility() && each.textContent.trim().startsWith(text),
      ),
    {},
    text,
    selector,
  )
  return found as unknown as ElementHandle<HTMLElement>
}
const press = async (text: string, selector?: string) =>
  (await see(text, selector)).asLocator().click()
/**
 * Puts the selected tab in brackets: "one.md [two.md]" means two tabs with the second in front.
 * Without tabs the result is an empty string.
 */
const tabs = () =>
  app.page.$$eval('.qm-tabs [role=tab]', (all) =>
    all
      .map((tab) => (tab.ariaSelected === 'true' ? `[${tab.textContent}]` : tab.textContent))
      .join(' '),
  )
const seeTabs = (expected: string) => expect.poll(tabs).toBe(expected)

test('a Study is made, opened, and taken back in the History', async () => {
  await press('New Study…')
  // The blanks around the name must go: the tab says "Checkout" and the folder is
  // `studies/checkout`.
  await app.page.keyboard.type('  Checkout ')
  await app.page.keyboard.press('Enter')
  await seeTabs('[Checkout]')
  await see('Checkout', '.qm-explorer-title')
  expect(await app.read('studies/checkout/study.yaml')).toContain('name: Checkout')

  await press('Rename…')
  // Typed without clearing the field, so the old name has to be selected when the dialog opens;
  // otherwise both names would run together.
  await app.page.keyboard.type('Basket')
  await app.page.keyboard.press('Enter')
  await seeTabs('[Basket]')

  await app.page.locator('[aria-label=History]').click()
  await see('Rename study', '.qm-history strong')
  // The newest change is on top, so the second row is the making of the Study, below its rename.
  await press('Undo', '.qm-history li:nth-child(2) button')
  await see('Undo “Create study”?', 'dialog h2')
  await press('Undo anyway')
  await see('Undid “Create study”', '.qm-news')
  await expect(app.read('studies/checkout/study.yaml')).rejects.toThrow()
  await app.page.locator('[aria-label="Close History"]').click()
  // Closing the History leaves no tab at all, so the Study's own tab went with it.
  await seeTabs('')
})

test('a taken name is said in the dialog, which stays open', async () => {
  await press('New Study…', '.qm-home button')
  // Enter without a name must leave the dialog open, or the slashes below would have no field to
  // go to.
  await app.page.keyboard.press('Enter')
  await app.page.keyboard.type('///')
  await app.page.keyboard.press('Enter')
  await see('', '.qm-field-error')
  await app.page.keyboard.press('Escape')
  await app.page.waitForSelector('dialog', { hidden: true })
})

test('files open in tabs, back and forward lead through them, and a rename takes them along', async () => {
  await press('Files', 'nav button')
  await press('drafts')
  await press('one.md')
  await press('two.md')
  await seeTabs('one.md [two.md]')
  await app.page.locator('[aria-label=Back]').click()
  await seeTabs('[one.md] two.md')
  // Brings `two.md` to the front again, so that the rename meets the selected tab.
  await app.page.locator('[aria-label=Forward]').click()

  await app.page.evaluate(() => quillmoor.workspace.rename('drafts/two.md', 'drafts/zwei.md'))
  await seeTabs('one.md [zwei.md]')
  await app.page.locator('[aria-label="Close drafts/zwei.md"]').click()
  await seeTabs('[one.md]')
})

test('a file stays open when its Study gets another name', async () => {
  await press('Search or run a command')
  await app.page.keyboard.type('pricing/study.yaml')
  await see('studies/pricing/study.yaml', '[role=option]')
  await app.page.keyboard.press('Enter')
  await app.page.waitForSelector('.cm-content')
  // After the id come the new name and the present one. The folder follows the name, so the open
  // file moves from `studies/pricing` to `studies/prices`.
  await app.page.evaluate(() =>
    quillmoor.run('research', 'renameStudy', 'study-0000000002', 'Prices', 'Pricing'),
  )
  await see('studies/prices/study.yaml', '.qm-editor-bar')
  // Puts the old name back, which a later test looks for in the sidebar.
  await app.page.evaluate(() =>
    quillmoor.run('research', 'renameStudy', 'study-0000000002', 'Pricing', 'Prices'),
  )
  await see('studies/pricing/study.yaml', '.qm-editor-bar')
  await app.page.locator('[aria-label="Close studies/pricing/study.yaml"]').click()
  await seeTabs('[one.md]')
})

test('the palette finds a file by a few letters, without the mouse', async () => {
  await press('Search or run a command')
  // The letters needn't be adjacent in the path: "sess" and "cli" come from `sessions/clinic`.
  await app.page.keyboard.type('sesscli')
  await see('studies/onboarding/sessions/clinic/session.yaml', '[role=option]')
  // Down and up again must end on the entry chosen at first, which Enter then opens.
  await app.page.keyboard.press('ArrowDown')
  await app.page.keyboard.press('ArrowUp')
  await app.page.keyboard.press('Enter')
  await seeTabs('one.md [session.yaml]')
})

test('the sidebar is walked with the arrows and follows the tab into its Study', async () => {
  await press('Studies', 'nav button')
  await see('Onboarding', '.qm-explorer-title')
  await press('All studies')
  await press('Pricing')
  await see('Pricing', '.qm-explorer-title')
  await press('session.yaml', '[role=tab]')
  await see('Onboarding', '.qm-explorer-title')

  await press('Plan', '[role=treeitem]')
  // Leads from the row "Plan" to the Session "Clinic", which stands a level deeper, hence the two
  // steps to the right.
  for (const key of [
    'ArrowDown',
    'ArrowDown',
    'ArrowDown',
    'ArrowDown',
    'ArrowRight',
    'ArrowRight',
  ])
    await app.page.keyboard.press(key as 'ArrowDown')
  await app.page.keyboard.press('Enter')
  await seeTabs('one.md session.yaml Pricing Onboarding · Plan [Clinic]')

  await press('All studies')
  await see('New Study…', '[role=treeitem]')
  // The tab in front is already one of Onboarding's, so going to another of them must not lead the
  // sidebar away from the list of all Studies.
  await press('session.yaml', '[role=tab]')
  // Within the same Study the list stays.
  await see('New Study…', '[role=treeitem]')
})

test('the keyboard gets into the sidebar, and stays there while Studies open', async () => {
  const { keyboard } = app.page
  const row = () => app.page.evaluate(() => document.activeElement?.textContent)
  await press('Files', 'nav button')
  // Starts in the terminal, to see that the shortcut gets the keyboard out of there too.
  await app.page.locator('.qm-terminal-screen').click()
  await pressKeys(app.page, 'Control+2')
  await expect.poll(row).toBe('New Study…')
  await keyboard.press('ArrowDown')
  await keyboard.press('Enter')
  await expect.poll(row).toMatch(/^Plan/)
  // On the row of the page that is open, Enter leads into it.
  for (let rows = 0; !(await row())?.startsWith('Synthesis'); rows++) {
    expect(rows).toBeLessThan(20)
    await keyboard.press('ArrowDown')
  }
  await keyboard.press('Enter')
  await app.page.waitForSelector('.qm-view:not([hidden]) h1')
  await keyboard.press('Enter')
  await app.page.waitForSelector('.qm-view:not([hidden]) .qm-view-scroll:focus')
  await press('All studies')
})

test('a hundred changes at once cost each list at most two readings', async () => {
  await app.page.evaluate(() => {
    // Puts a counter in front of the function that sends to the app. Messages are still passed on,
    // so the page gets its answers as usual.
    const send = quillmoorSend_bridge
    let readings = 0
    globalThis.quillmoorSend_bridge = (text) => {
      if (text.includes('"workspace:explorer"')) readings++
      Object.assign(globalThis, { readings })
      send(text)
    }
    // The changes go straight into the page's inbox, with no files behind them. They come in one
    // run of the loop, so a page that read the list for each one would ask a hundred times.
    for (let n = 0; n < 100; n++) {
      const change = {
        path: `studies/onboarding/plan/note-${n}.md`,
        kind: 'added',
        nodeKind: 'file',
      }
      const told = { event: 'workspace:changed', args: { list: [[change]] } }
      quillmoorInbox.bridge.push(JSON.stringify(told))
    }
  })
  const readings = () => app.page.evaluate(() => (globalThis as { readings?: number }).readings)
  await expect.poll(readings).toBeGreaterThan(0)
  expect(await readings()).toBeLessThanOrEqual(2)
})

test('a long text arrives whole, wherever it is cut on the way', async () => {
  // Two code units each, so that cuts between even and odd places both meet one in the middle.
  const text = `a${'😀'.repeat(100_000)}`
  await app.write('drafts/long.md', text)
  const read = () => app.page.evaluate(() => quillmoor.workspace.readFile('drafts/long.md'))
  // Compares first and checks only the result, so that a failure doesn't print 200,001 code units.
  expect((await read()) === text).toBe(true)
  // Without the leading "a" each pair begins at an even place instead of an odd one.
  await app.write('drafts/long.md', text.slice(1))
  expect((await read()) === text.slice(1)).toBe(true)
})
