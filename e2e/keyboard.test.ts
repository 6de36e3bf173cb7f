/*
 * Works the app by keyboard, with some mouse presses between, and checks where the focus lands,
 * what a field holds and what was written. The tests get their app through one helper, which opens
 * the sample Study and has the app quit when the test ends. What needs time to happen is polled. A
 * value that is read once, straight after a key, has to be right by then, so a key that acts late
 * fails the test.
 */
import { mkdir, readdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test } from 'vitest'
import { fill, openFromSidebar, pressKeys, sharedApp } from './harness'

const open = sharedApp()

/**
 * The names are sidebar entries to open after the Study, in that order: 'Sessions', 'Team lead
 * interview' leads down to one Session, and no names stop at the Study. Quitting is registered
 * before the sidebar is touched, so the app ends even if that step fails.
 */
async function sampleStudy(...names: string[]) {
  const app = await open()
  onTestFinished(app.quit)
  await openFromSidebar(app.page, 'Why teams stall in onboarding', ...names)
  return app
}

/**
 * Gives back a function, not a text, so that expect.poll can ask again until the focus has moved.
 */
const focused = (page: Page) => () =>
  page.evaluate(() => {
    const { activeElement } = document
    // A label wins over the text. So a field answers with its label, and a button or row without
    // one with its whole text, which is why some checks use toContain.
    return activeElement?.getAttribute('aria-label') ?? activeElement?.textContent
  })

test('the keyboard stays where the researcher works', async () => {
  const { page } = await sampleStudy('Synthesis')
  const now = focused(page)
  const second = '[data-finding]:nth-child(2)'
  const headlines = () => page.$$eval('[data-finding] h3', (all) => all.map((h3) => h3.textContent))
  const press = async (selector: string) => {
    await page.waitForSelector(selector)
    await page.focus(selector)
    await page.keyboard.press('Enter')
  }

  // The last button of the second Finding is the one that opens its editor. Escape has to lead
  // back to that same button, not to the top of the page.
  await press(`${second} .qm-finding-actions > .qm-button:last-child`)
  await expect.poll(now).toBe('Headline')
  await page.keyboard.press('Escape')
  await expect.poll(now).toBe('Edit')

  // Two quick presses move twice; at the end there is only the way back.
  const [first, ...others] = await headlines()
  // The selector takes the first match, so the first Finding moves. The next Enter goes to
  // whatever has the focus and counts only if the focus went along. With three Findings, A B C
  // becomes B A C and then B C A.
  await press('[data-finding] [aria-label="Move down"]')
  await page.keyboard.press('Enter')
  expect(await headlines()).toEqual([...others, first])
  expect(await now()).toBe('Move up')

  // With the mouse, a second press goes on with the same Finding.
  const up = await page.$('[data-finding]:last-child [aria-label="Move up"]')
  await up?.click()
  // Down and up are sent where the pointer already is, without looking for the button again. The
  // first press turns B C A into B A C, the second has to give A B C.
  await page.mouse.down()
  await page.mouse.up()
  expect(await headlines()).toEqual([first, ...others])

  // A field that was left by Enter is followed by the next one, and a view has its place again.
  await openFromSidebar(page, 'Notes')
  await press('.qm-note-card:nth-child(2)')
  await fill(page, '[aria-label="Open note"] [aria-label="Note"]', 'Asks a colleague first')
  await page.keyboard.press('Enter')
  await page.keyboard.press('Tab')
  expect(await now()).toBe('Quote')
  // Going back must put the focus on the card that was opened. It is known by its new text, so the
  // change has to be in the card as well.
  await pressKeys(page, 'Control+[')
  await expect.poll(now).toContain('Asks a colleague first')
})

test('a closed list writes nothing in passing', async () => {
  const { page } = await sampleStudy()
  await pressKeys(page, 'Control+3')
  await page.locator('.qm-insight-card').click()
  const status = await page.waitForSelector('select[aria-label="Status"]')
  // The open pseudo-class matches a select while its list of options is showing.
  const isOpen = () => status?.evaluate((list) => list.matches(':open'))
  const value = () => status?.evaluate((list) => list.value)
  const before = await value()
  await status?.focus()
  // A browser may let an arrow key change a closed list at once. Here it has to open the list and
  // leave the value alone until something is chosen.
  await page.keyboard.press('ArrowDown')
  await expect.poll(isOpen).toBe(true)
  expect(await value()).toBe(before)
  await page.keyboard.press('Escape')
  await expect.poll(isOpen).toBe(false)
  // With the list closed again, the letters search for an option. The value is asked for only
  // after Tab has left the field, and the space has to count as part of the search.
  await page.keyboard.type('No longer')
  await page.keyboard.press('Tab')
  await expect.poll(value).toBe('no-longer-relevant')
})

test('keys work with Shift too, what is typed next goes to the palette, and each Undo takes back one change', async () => {
  const { page } = await sampleStudy('Sessions', 'Team lead interview')
  for (const keys of ['Control+k', 'Control+Shift+k']) {
    await pressKeys(page, keys)
    // Nothing waits for the palette before typing. A letter that went elsewhere would be missing
    // from the value below.
    await page.keyboard.type('history')
    expect(await page.$eval('.qm-palette input', (input) => input.value)).toBe('history')
    await page.keyboard.press('Escape')
  }

  // Closing it leads back to the caret: what is typed next stands behind the last word.
  const note = await page.waitForSelector('[aria-label="New note"]')
  await note?.click()
  await page.keyboard.type('Half')
  await pressKeys(page, 'Control+k', 'Escape')
  await expect.poll(focused(page)).toBe('New note')
  await page.keyboard.type(' done')
  // A caret put at the start would give ' doneHalf', and a field whose text got selected only '
  // done'.
  expect(await note?.evaluate((field) => (field as HTMLTextAreaElement).value)).toBe('Half done')
  await page.keyboard.press('Escape')

  const notes = () => page.$$eval('.qm-notes > *', (all) => all.length)
  const before = await notes()
  for (const text of ['one', 'two', 'three', 'four']) {
    const count = await notes()
    await page.locator('[aria-label="New note"]').click()
    await page.keyboard.type(text)
    await page.keyboard.press('Enter')
    // Waiting for the count to rise keeps the four Notes four separate changes, which the undoing
    // below relies on.
    await expect.poll(notes).toBe(count + 1)
  }
  // Takes the focus out of the text field, where Control+z would be about the typed text and not
  // about the Notes.
  await page.locator('.qm-view:not([hidden]) h1').click()
  // Held down, it takes back one.
  await page.keyboard.down('Control')
  // Further downs without an up are sent as repeats of a held key. Ten of them may undo one
  // change: four Notes were added, three are left.
  for (let times = 0; times < 10; times++) await page.keyboard.down('z')
  await page.keyboard.up('z')
  await page.keyboard.up('Control')
  await expect.poll(notes).toBe(before + 3)
  await pressKeys(page, 'Control+z', 'Control+z', 'Control+z')
  await expect.poll(notes).toBe(before)
})

test('from the sidebar the keyboard gets to a row’s button and to the page that a key opens', async () => {
  const { page } = await sampleStudy()
  const now = focused(page)
  await page.locator('.qm-rail').click()
  await pressKeys(page, 'Control+2')
  await expect.poll(now).toBe('Plan')
  // The last press before the key was made with the mouse, yet the row has to show its focus ring,
  // as a key brought the focus there.
  expect(await page.$eval(':focus', (row) => row.matches(':focus-visible'))).toBe(true)
  for (let row = 0; row < 4; row++) await page.keyboard.press('ArrowDown')
  expect(await now()).toContain('Sessions')
  // Tab goes from the row to its own button and then out of the tree, so the other rows are no
  // stops on the way.
  await page.keyboard.press('Tab')
  expect(await now()).toBe('Import recording…')
  await page.keyboard.press('Tab')
  expect(await now()).toBe('Resize')

  // Returning leads to the row that was left, not to Plan as the first time.
  await pressKeys(page, 'Control+2')
  await expect.poll(now).toContain('Sessions')
  await pressKeys(page, 'Control+,')
  await expect.poll(now).toContain('Your name')
  // The text area in which xterm.js takes its input. The shortcut has to work from the terminal
  // too.
  await page.focus('.xterm-helper-textarea')
  await pressKeys(page, 'Control+,')
  await expect.poll(now).toContain('Your name')

  // Once it has saved, the button has nothing to do.
  await page.focus('.qm-me-form input')
  await page.keyboard.type('Maya')
  for (const key of ['Tab', 'Tab', 'Enter'] as const) await page.keyboard.press(key)
  // The placeholder tells which field has the focus. A button that gets disabled can't keep it, so
  // after saving it must be in a field again.
  const field = () => page.evaluate(() => document.activeElement?.getAttribute('placeholder'))
  await expect.poll(field).toBe('Maya Okafor')

  // Two quick presses close two.
  const tabs = () => page.$$eval('.qm-tab', (all) => all.length)
  expect(await tabs()).toBe(2)
  // The second press comes before the first has been seen to work, and has to close the tab that
  // is left.
  await pressKeys(page, 'Control+w', 'Control+w')
  await expect.poll(tabs).toBe(0)
})

test('Enter pressed as soon as a file can be saved saves it, and the keyboard is back where it was', async () => {
  // There is no folder for downloads in this home.
  const { page, home } = await sampleStudy('Synthesis')
  const button = await page.waitForSelector('.qm-popover-anchor > [aria-haspopup=menu]')
  await button?.focus()
  await page.keyboard.press('Enter')
  await page.keyboard.press('Enter')
  await page.waitForSelector('.qm-picker')
  // Sent as soon as the picker is in the page, without waiting for its folder to be listed. The
  // press must not get lost.
  await page.keyboard.press('Enter')
  const saved = async () => (await readdir(home)).filter((name) => name.endsWith('.html'))
  await expect.poll(saved).toHaveLength(1)
  await expect.poll(focused(page)).toContain('Export')
})

test('Enter takes all files that are marked in the file picker', async () => {
  const { page, home } = await sampleStudy()
  const folder = join(home, 'Calls')
  await mkdir(join(folder, 'Older'), { recursive: true })
  for (const name of ['a.txt', 'b.txt']) await writeFile(join(folder, name), name)
  // Not awaited here: the call ends only when the picker is answered, which the lines below do.
  const picked = page.evaluate(() => quillmoor.media.pickMany('source'))
  await page.waitForSelector('.qm-file-list[aria-busy=false]')
  await fill(page, '.qm-picker [aria-label=Folder]', folder)
  await page.keyboard.press('Enter')
  await page.waitForSelector('.qm-file-list [title="b.txt"]')
  await page.focus('.qm-file-list')
  // Home and Shift+End mark the whole list, with the folder Older in it. What comes back is the
  // two files alone.
  await pressKeys(page, 'Home', 'Shift+End', 'Enter')
  expect(await picked).toEqual([join(folder, 'a.txt'), join(folder, 'b.txt')])
})

test('Enter held down opens a dialog and doesn’t answer it', async () => {
  const { page } = await sampleStudy()
  await pressKeys(page, 'Control+k')
  await page.keyboard.type('new workspace')
  await page.keyboard.down('Enter')
  await page.waitForSelector('.qm-picker')
  // No up came before these, so they are repeats of the press that chose the command. If one of
  // them answered the dialog, the name typed next would find no field.
  for (let times = 0; times < 5; times++) await page.keyboard.down('Enter')
  await page.keyboard.up('Enter')
  await page.keyboard.type('Mine')
  expect(await page.$eval('.qm-picker input', (field) => field.value)).toBe('Mine')
})
