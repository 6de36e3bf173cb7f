/*
 * Drives the running app through its page, one journey of a user per test, and checks the files on
 * disk as well as what the window shows. One app serves the whole file and its home folder is kept
 * from test to test, so the order matters: later tests look for the Workspace “Field work” that
 * the first one makes and the Study “Pricing” of the second. The helpers wait for a text or a
 * title instead of pausing, because the app answers a key or a click some time after it.
 */
import { existsSync } from 'node:fs'
import { readdir, readFile, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openAsAgent, pressKeys, type RunningApp, startApp } from './harness'

let app: RunningApp
beforeAll(async () => {
  app = await startApp()
  await app.page.setViewport({ width: 1440, height: 900 })
  // Waits that name no timeout of their own give up after ten seconds instead of Puppeteer's
  // thirty, so a text that is missing fails soon and at its own step.
  app.page.setDefaultTimeout(10_000)
})
afterAll(() => app.quit())

const keys = (...combinations: string[]) => pressKeys(app.page, ...combinations)
const see = (text: string) => app.page.waitForSelector(`::-p-text(${text})`)
const press = (text: string) => app.page.locator(`::-p-text(${text})`).click()
/**
 * The first label opens a menu in the menu bar, the others are clicked by their text in turn, as
 * each opens the next level. With `choose('File', 'Open Recent')` the list is left open, which the
 * test of Home needs.
 */
const choose = async (...labels: string[]) => {
  const [menu, ...items] = labels
  await app.page.locator(`[role=menubar] [aria-label="${menu}"]`).click()
  for (const item of items) await app.page.locator(`.qm-menu ::-p-text(${item})`).click()
}
/**
 * The name is handed over as an argument because the function runs in the browser, where the
 * variables of this file don't exist.
 */
const title = (name: string) =>
  app.page.waitForFunction((name) => document.title === `${name} · Quillmoor`, {}, name)
const at = (...path: string[]) => join(app.home, ...path)

test('a Workspace is made, filled and undone without the mouse', async () => {
  await see('Start a Workspace')
  await keys('Control+Shift+N')
  await see('Workspace name:')
  await app.page.keyboard.type('Field work')
  await keys('Enter')
  await title('Field work')

  // The keyboard is in the terminal now, where the app's keys need Shift as well.
  await app.page.waitForSelector('.xterm.focus')
  await keys('Control+Shift+K')
  await app.page.waitForSelector('.qm-palette input')
  await app.page.keyboard.type('new study')
  await keys('Enter')
  await see('Create Study')
  // The folder gets the name in lower case: “Checkout” is looked for in `studies/checkout`.
  await app.page.keyboard.type('Checkout')
  await keys('Enter')
  await see('No Sessions yet')
  // The window shows it before it is written.
  await expect.poll(() => existsSync(at('Field work/studies/checkout/study.yaml'))).toBe(true)
  // What was just made has the keyboard.
  await app.page.waitForSelector('.qm-view-scroll:focus')
  // No Shift here, as the keyboard has left the terminal. Undoing has to take the file from the
  // disk too, not just the page from the window.
  await keys('Control+Z')
  await expect.poll(() => existsSync(at('Field work/studies/checkout/study.yaml'))).toBe(false)
})

test('a synthesis is printed to a file and copied into other apps', async () => {
  const study = await app.page.evaluate(async () => {
    const { id } = await quillmoor.run('research', 'createStudy', 'Pricing')
    const headline = 'Nobody finds the price'
    // More than fits into an address, but on one page: to print a thousand takes minutes.
    const narrative = `[Its notes](https://example.org/${'notes/'.repeat(400_000)})`
    await quillmoor.run('research', 'createFinding', id, { headline, narrative })
    return id
  })
  // Not awaited yet: the promise settles after the dialog is confirmed, so waiting here would
  // block the Enter that confirms it.
  const saved = app.page.evaluate((study) => quillmoor.synthesis.save(study, 'pdf'), study)
  await see('Export synthesis as PDF')
  // The home has no Downloads: Enter counts once the dialog shows where it saves instead.
  await app.page.waitForSelector('dialog[open] ::-p-text(data)')
  await keys('Enter')
  const file = at('pricing-synthesis.pdf')
  expect(await saved).toBe(file)
  expect((await readFile(file)).subarray(0, 5).toString()).toBe('%PDF-')

  const copied = await app.page.evaluate(async (study) => {
    // One clipboard item carries both forms: plain text with Markdown headings, and HTML.
    await quillmoor.synthesis.copy(study, 'rich')
    const [item] = await navigator.clipboard.read()
    const as = async (type: string) => (await item?.getType(type))?.text()
    return [await as('text/plain'), await as('text/html')]
  }, study)
  expect(copied[0]).toContain('### 1. Nobody finds the price')
  expect(copied[1]).toContain('<h3>')
  // The address alone has 400,000 × 6 = 2.4 million characters, so a link that got cut or dropped
  // on the way would fail here.
  expect(copied[1]!.length).toBeGreaterThan(2_000_000)
})

test('a file goes to the Trash, and stays there', async () => {
  await app.page.evaluate(() => quillmoor.workspace.editFile('drafts/a.md', 'Kept', null))
  await choose('View', 'Files')
  await app.page.locator('[data-path="drafts"]').click()
  const row = '[data-path="drafts/a.md"]'
  await app.page.locator(row).click({ button: 'right' })
  await press('Move to Trash…')
  await see('Move "a.md" to the Trash?')
  await keys('Enter')
  await app.page.waitForSelector(row, { hidden: true })
  // The Trash as freedesktop.org lays it out, within the home of this app. The name in there may
  // differ from the old one, so the first entry is taken and recognised by its text.
  const trash = at('.local/share/Trash/files')
  const [name = ''] = await readdir(trash)
  expect(await readFile(join(trash, name), 'utf8')).toBe('Kept')
})

test('a file is renamed and thrown away with the keyboard, which stays with it', async () => {
  // The text of whatever has the keyboard. It is polled below, since the focus moves only some
  // time after the key.
  const row = () => app.page.evaluate(() => document.activeElement?.textContent)
  for (const name of ['Diary', 'Visits']) {
    const { id } = await app.page.evaluate(
      (name) => quillmoor.run('research', 'createStudy', name),
      name,
    )
    await openAsAgent(app.page, { view: { id: 'research.study', ref: id, title: name } })
    // Pages behind the one in front may stay in the document, hidden, so the heading counts only
    // in a page that shows.
    await app.page.waitForSelector(`.qm-view:not([hidden]) h1 ::-p-text(${name})`)
  }
  await app.page.evaluate(() => quillmoor.workspace.editFile('z.md', '', null))
  await app.page.locator('[data-path="z.md"]').click()
  await app.page.waitForSelector('.cm-content:focus')
  // With the file, its page gives way to that of another Study than the last.
  await app.page.locator('[aria-label="Close Visits"]').click()
  // The key leads to the row of the file in front.
  await keys('Control+5')
  await expect.poll(row).toBe('z.md')
  await keys('Enter')
  await app.page.waitForSelector('.cm-content:focus')
  await keys('Control+5')
  await expect.poll(row).toBe('z.md')
  await keys('F2')
  // One letter replaces the name but not its ending: `z.md` becomes `b.md`.
  await app.page.keyboard.type('b')
  await keys('Enter')
  await expect.poll(row).toBe('b.md')
  await keys('Delete')
  await see('Move "b.md" to the Trash?')
  await keys('Enter')
  // With its row gone, the keyboard goes to another row of the list and isn't lost to the page.
  await expect.poll(row).toBe('CLAUDE.md')
})

test('each Workspace shows its own Studies at Home', async () => {
  await app.page.evaluate((home) => quillmoor.workspace.create(home, 'Empty', null), app.home)
  await title('Empty')
  await app.page.waitForSelector('.qm-home ::-p-text(No Studies yet)')
  await choose('File', 'Open Recent', at('Field work'))
  await title('Field work')
  await app.page.waitForSelector('.qm-home ::-p-text(Pricing)')

  // The newest comes first, but not while somebody is about to choose.
  await choose('File', 'Open Recent')
  // The element itself is held, not looked up again after the change. Opening “Empty” makes that
  // the newest, and the click must still lead to “Field work”, as it would for somebody already
  // pointing at it.
  const item = await app.page.waitForSelector(`.qm-menu ::-p-text(${at('Field work')})`)
  await app.page.evaluate((root) => quillmoor.workspace.openPath(root), at('Empty'))
  await title('Empty')
  await item?.click()
  await title('Field work')
})

test('a Workspace that vanishes isn’t made anew; another one opens, and it too once it is back', async () => {
  await app.page.evaluate((home) => quillmoor.workspace.create(home, 'Next', null), app.home)
  await title('Next')
  await app.page.locator('[data-path="AGENTS.md"]').click()
  await app.page.locator('.cm-content ::-p-text(Working in this Workspace)').click()
  // Moving the folder away while it is open acts like a drive that is unplugged. Typing then gives
  // the app something to save into a place that is gone.
  await rename(at('Next'), at('Away'))
  await app.page.keyboard.type('Lost? ')
  await see('Connect its drive or put')
  // Saving must not make the folder again: it would stand in the way of the real one, which is
  // moved back below.
  expect(existsSync(at('Next'))).toBe(false)
  await choose('File', 'Open Recent', at('Field work'))
  await title('Field work')
  await rename(at('Away'), at('Next'))
  await choose('File', 'Open Recent', at('Next'))
  await title('Next')
  expect(app.output()).toBe('')
  await rm(at('Next'), { recursive: true })
})
