import { rename } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { fill, startApp } from './harness'

test('Insights are edited, filtered and kept as a view', async () => {
  const app = await startApp()
  const { page } = app
  onTestFinished(app.quit)
  await page.locator('::-p-text(Try the sample Study)').click()
  await page.waitForSelector('::-p-text(Why teams stall in onboarding)')
  await page.locator('[aria-label="Sections"] ::-p-text(Insights)').click()
  await page.waitForSelector('.qm-insight-card')
  await app.picture('insight-board')
  const shown = () =>
    page.$eval(
      '.qm-insight-board .qm-view-header',
      (header) => header.lastElementChild?.textContent,
    )

  // Filters narrow the board, and a view remembers them.
  await page.locator('.qm-board-controls ::-p-text(Filter)').click()
  await page.locator('.qm-filter-menu ::-p-text(Validated)').click()
  await expect.poll(shown).toBe('0 of 1 insights')
  await app.picture('insight-filters')
  await page.keyboard.press('Escape')
  await page.locator('.qm-action-bar ::-p-text(Save view…)').click()
  await page.keyboard.type('What we know')
  await page.keyboard.press('Enter')
  await page.waitForSelector('.qm-view:not([hidden]) h1 ::-p-text(What we know)')
  await page.locator('.qm-view:not([hidden]) ::-p-text(Clear filters)').click()
  await page.waitForSelector('.qm-view:not([hidden]) ::-p-text(1 insight · changed)')

  // However narrow the table, it breaks no word.
  const layout = (name: string) =>
    page.locator(`.qm-view:not([hidden]) .qm-board-controls ::-p-text(${name})`).click()
  await page.setViewport({ width: 1024, height: 700 })
  await layout('Table')
  await page.waitForSelector('.qm-view:not([hidden]) .qm-insight-table')
  await app.picture('insight-table')
  expect(await page.$$eval('.qm-view:not([hidden]) :is(th, td)', brokenWords)).toEqual([])
  await layout('Board')
  await page.setViewport(null)

  await page.locator('.qm-view:not([hidden]) .qm-insight-card').click()
  await page.waitForSelector('.qm-insight .qm-cited-finding')
  await page.select('.qm-insight [aria-label=Status]', 'validated')
  await page.waitForSelector('.qm-statement header ::-p-text(Validated)')
  // Two quick presses are two changes.
  const press = (tag: string) =>
    page.$$eval(
      '.qm-statement .qm-chip-tag',
      (chips, name) =>
        chips
          .find((chip) => chip.textContent === name)
          ?.dispatchEvent(new MouseEvent('click', { bubbles: true })),
      tag,
    )
  await Promise.all([press('Positive'), press('Gain')])
  const chosen = () =>
    page.$$eval('.qm-statement [aria-pressed=true]', (chips) =>
      chips.map((chip) => chip.textContent),
    )
  await expect.poll(chosen).toEqual(['Positive', 'Gain'])
  await app.picture('insight')

  // A tab that closes saves what it can; what it can't is there when the next one opens.
  const front = '.qm-view:not([hidden]) '
  const write = async (statement: string, narrative: string) => {
    const field = `${front}input[aria-label=Statement]`
    // What was left unsaved is open already.
    await page.locator(`${front}::-p-text(Edit), ${field}`).click()
    await fill(page, field, statement)
    await fill(page, `${front}textarea`, narrative)
  }
  const closeTab = () => page.locator('.qm-tab-front .qm-tab-close').click()
  // A board that is drawn anew under the pointer takes no press; and a tab that opens before the window
  // has heard that the folder was away closes again.
  const openUntil = (shown: string) =>
    expect
      .poll(async () => {
        await page.$$eval(`${front}.qm-insight-card`, ([card]) => (card as HTMLElement)?.click())
        return page.$(shown)
      })
      .not.toBeNull()
  await write('', 'Nobody tells them.')
  await closeTab()
  await openUntil(`${front}::-p-text(Nobody tells them.)`)

  const { root = '' } = (await page.evaluate(() => quillmoor.workspace.current())) ?? {}
  await write('They wait', 'For a mail.')
  const insights = join(root, 'insights')
  await rename(insights, `${insights} away`)
  await closeTab()
  const refused = '::-p-text(No Insight ins-)'
  await page.waitForSelector(`${refused}, .qm-insight-card ::-p-text(They wait)`)
  // A window that knew already that the Insight is gone has kept the words as a new one.
  if (!(await page.$(refused))) return
  await rename(`${insights} away`, insights)
  // The editor tries once more as it closes, which may be after the folder is back.
  await openUntil(`${front}input[value="They wait"], ${front}h1 ::-p-text(They wait)`)
})

/** Runs in the page: the words that stand on more than one line. */
function brokenWords(cells: Element[]): string[] {
  return cells.flatMap((cell) => {
    const text = cell.firstChild
    if (!(text instanceof Text)) return []
    return [...text.data.matchAll(/\S+/g)].flatMap(({ 0: word, index }) => {
      const range = document.createRange()
      range.setStart(text, index)
      range.setEnd(text, index + word.length)
      return range.getClientRects().length > 1 ? [word] : []
    })
  })
}
