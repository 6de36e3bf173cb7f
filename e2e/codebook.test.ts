/*
 * Works through the codebook page by keyboard and pointer, and checks that its forms neither lose
 * words nor get in each other's way. The first test takes the sample's rows as a baseline and
 * returns to them after renaming, merging and deleting, so its steps depend on their order. The
 * second leaves forms unsaved, closes the page and opens it again, and at last removes a code from
 * the file while its form waits.
 */
import { expect, onTestFinished, test } from 'vitest'
import { files } from './editors'
import { openAsAgent, openFromSidebar, pressKeys, startApp } from './harness'

test('codes and general tags are made, merged and deleted, each one undo away', async () => {
  const app = await startApp()
  const { page } = app
  onTestFinished(app.quit)
  await page.locator('::-p-text(Try the sample Study)').click()
  await openFromSidebar(page, 'Why teams stall in onboarding', 'Codebook')
  // Gives each row as name and use, such as "Answers: Unused", from its first and last cell and in
  // the order shown.
  const rows = () =>
    page.$$eval('[aria-label="Why teams stall in onboarding codes"] .qm-codebook-row', (found) =>
      found.map((row) => `${row.children[0]?.textContent}: ${row.lastElementChild?.textContent}`),
    )
  /** They come with the pointer on their row. */
  const press = async (button: string) => {
    await page.waitForSelector(button)
    // The click is sent to the element itself, because a pointer click would need the button to be
    // visible.
    await page.$eval(button, (found) => (found as HTMLElement).click())
  }
  const before = await (async () => {
    await expect.poll(rows).not.toEqual([])
    return rows()
  })()
  await app.picture('codebook')

  // Among hundreds of codes each is one stop; the arrows lead to what else can be done with it.
  const focused = () => page.evaluate(() => document.activeElement?.getAttribute('aria-label'))
  await page.focus('[aria-label="Edit Experienced colleague"]')
  // Each key starts from where the one before led. Down stays on the Merge button of the next row,
  // while Tab goes on to the Edit button of the row after it.
  for (const [key, at] of [
    ['ArrowRight', 'Merge… Experienced colleague'],
    ['ArrowDown', 'Merge… Invite timing'],
    ['Tab', 'Edit Single sign-on'],
  ] as const) {
    await page.keyboard.press(key)
    expect(await focused()).toBe(at)
  }

  // A code that is renamed has the keyboard again, also when others came above it meanwhile.
  const rename = async (name: string, more: string) => {
    // Leaves the form open with the text added at the end, so the caller decides what happens
    // before Enter saves it.
    await page.focus(`[aria-label="Edit ${name}"]`)
    await page.keyboard.press('Enter')
    await page.waitForSelector('.qm-action-panel input:focus')
    await page.keyboard.press('End')
    await page.keyboard.type(more)
  }
  await rename('Invite timing', ' matters')
  // Made past the form while that is still open; "Answers" sorts above the code being renamed and
  // so moves its row.
  const added = await page.evaluate(async () => {
    const [study] = await quillmoor.run('research', 'listStudies')
    return quillmoor.run('research', 'createCode', { name: 'Answers', study: study?.path })
  })
  await expect.poll(rows).toContain('Answers: Unused')
  await page.keyboard.press('Enter')
  await expect.poll(focused).toBe('Edit Invite timing matters')
  await page.evaluate(async (id) => {
    await quillmoor.run('research', 'deleteCode', id)
  }, added.id)
  // Adds nothing and only opens the form with the cursor at the end; eight Backspaces then take
  // off " matters", its space included.
  await rename('Invite timing matters', '')
  for (let letter = 0; letter < ' matters'.length; letter++) await page.keyboard.press('Backspace')
  await page.keyboard.press('Enter')
  await expect.poll(rows).toEqual(before)

  await page.locator('.qm-action-bar ::-p-text(New code)').click()
  await page.keyboard.type('Asking around')
  await app.picture('codebook-form')
  await page.keyboard.press('Enter')
  await expect.poll(rows).toContain('Asking around: Unused')

  await press('[aria-label="Merge… Single sign-on"]')
  await page.waitForSelector('.qm-action-panel select')
  await page.focus('.qm-action-panel select')
  // Typing in a focused select picks the option that begins with these letters.
  await page.keyboard.type('Asking')
  await page.locator('.qm-action-panel [type=submit]').click()
  await expect.poll(async () => (await rows())[0]).toMatch(/^Asking around: \d+ notes$/)
  await pressKeys(page, 'Control+z')
  // Undo gives Single sign-on its notes back and leaves the new code unused. Sorting puts that row
  // where the page shows it.
  await expect.poll(rows).toEqual([...before, 'Asking around: Unused'].sort())

  // A merge or deletion that ends late closes no form but its own.
  await press('[aria-label="Delete Asking around"]')
  await page.waitForSelector('.qm-action-panel [type=submit]')
  // Both clicks happen in one go inside the page, so the next form is asked for before the
  // deletion can be answered.
  await page.evaluate(() => {
    document.querySelector<HTMLElement>('.qm-action-panel [type=submit]')?.click()
    document.querySelector<HTMLElement>('.qm-action-bar .qm-button-primary')?.click()
  })
  await page.waitForSelector('.qm-action-panel input')
  await page.keyboard.type('Begun meanwhile')
  // The rows show that the deletion is through; only then does it mean something that the new form
  // still has its words.
  await expect.poll(rows).toEqual(before)
  expect(await page.$eval('.qm-action-panel input', ({ value }) => value)).toBe('Begun meanwhile')
  await page.keyboard.press('Escape')

  await press('[aria-label="Delete Pain point"]')
  await page.locator('::-p-text(Delete Pain point?)').wait()
  await page.keyboard.press('Escape')
  await press('[aria-label="Move Sentiment down"]')
  await expect
    .poll(() => page.$$eval('.qm-dimension h3', (names) => names.map((name) => name.textContent)))
    .toEqual(['Insight type', 'Sentiment', 'Highlights'])
})

test('a form with words that nobody saved opens again, after the next one and with its page', async () => {
  const app = await startApp({ files })
  const { page } = app
  onTestFinished(app.quit)
  const open = () =>
    openAsAgent(page, { view: { id: 'research.codebook', ref: 'codebook', title: 'Codebook' } })
  // Waits for the focus as well, since the keys pressed next go to whatever field has it.
  const form = (name: string) => page.waitForSelector(`form[aria-label="Edit ${name}"] input:focus`)
  const edit = async (name: string) => {
    await page.waitForSelector(`[aria-label="Edit ${name}"]`)
    await page.focus(`[aria-label="Edit ${name}"]`)
    await page.keyboard.press('Enter')
    await form(name)
  }
  await open()
  await edit('Price')
  await page.keyboard.type('Too high a ')
  // A second form takes the place of the first, whose words are unsaved. Escape closes the second
  // and Price has to come back.
  await edit('Standing in line')
  await page.keyboard.press('Escape')
  await form('Price')
  await pressKeys(page, 'Control+w')
  // The home page shows that the tab is really closed, so the form that opens next comes from
  // words kept elsewhere.
  await page.waitForSelector('.qm-home')
  await open()
  await form('Price')
  await page.keyboard.press('Enter')
  await page.waitForSelector('form[aria-label="Edit Price"]', { hidden: true })
  const codebook = await app.read('codebook/codebook.yaml')
  expect(codebook).toContain('Too high a')

  await edit('Standing in line')
  await page.keyboard.type('Long ')
  await pressKeys(page, 'Control+w')
  await page.waitForSelector('.qm-home')
  // Cuts the whole entry out of the file: the line with code-queue and the lines after it that are
  // indented by at least four spaces.
  await app.write(
    'codebook/codebook.yaml',
    codebook.replace(/ {2}- id: code-queue\n( {4}.*\n)+/, ''),
  )
  await open()
  // With its code gone the form has nowhere to open, so the words typed into it are shown in a
  // notice instead.
  await page.waitForSelector('.qm-notice ::-p-text(“Long ')
})
