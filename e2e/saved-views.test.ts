/*
 * Saves a board view with a filter and a grouping, has it deleted once by button and once by
 * removing its files, and compares what the board shows afterwards. The count in the header tells
 * whether the filter is still in force.
 */
import { readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { openAsAgent, sharedApp } from './harness'

const open = sharedApp()
const VIEW = '.qm-view:not([hidden])'

const INSIGHT = `---
id: ins-0123456789
tags: []
status: draft
evidence: []
---

# Nobody reads the manual
`

test('a view’s settings go with it when it is deleted here, and stay when others delete it', async () => {
  const app = await open({
    '.quillmoor/workspace.json': '{}',
    'insights/ins-0123456789.md': INSIGHT,
  })
  const { page, root } = app
  onTestFinished(app.quit)
  // The one insight is a draft, so a filter for `validated` leaves 0 of 1. The grouping `dim-gone`
  // names nothing in the workspace, and the list falls back to “All insights”.
  const show = async (name: string) => {
    const { id } = await page.evaluate(async (name) => {
      const { spec } = await quillmoor.run('research', 'boardContents')
      const filters = { ...spec.filters, statuses: ['validated' as const] }
      return quillmoor.run('research', 'saveBoardView', name, {
        ...spec,
        groupBy: 'dim-gone',
        filters,
      })
    }, name)
    const view = { id: 'research.insightBoard', ref: id, title: name }
    await openAsAgent(page, { view })
    await page.waitForSelector(`${VIEW} h1 ::-p-text(${name})`)
  }
  const shown = () =>
    page.$eval(`${VIEW} .qm-view-header`, (header) => header.lastElementChild?.textContent)

  await show('Mine')
  expect(await shown()).toBe('0 of 1 insights')
  const grouping = `${VIEW} .qm-board-controls select`
  expect(await page.$eval(grouping, (list) => list.selectedOptions[0]?.text)).toBe('All insights')
  await page.locator(`${VIEW} ::-p-text(Delete…)`).click()
  await page.locator(`${VIEW} ::-p-text(Delete view)`).click()
  await page.waitForSelector(`${VIEW} h1 ::-p-text(Insight board)`)
  // Without the filter the count loses its “0 of”. It is polled because the heading may change
  // before the count.
  await expect.poll(shown).toBe('1 insight')

  await show('Theirs')
  const folder = join(root, 'insights/views')
  // Removed on disk, past the app; the filter must go on working, hence 0 of 1 again.
  for (const file of await readdir(folder)) await rm(join(folder, file))
  await page.waitForSelector(`${VIEW} h1 ::-p-text(Insight board)`)
  expect(await shown()).toBe('0 of 1 insights')
  const tab = '.qm-tabs [role=tab][aria-selected=true]'
  await expect.poll(() => page.$eval(tab, ({ textContent }) => textContent)).toBe('Insight board')
})
