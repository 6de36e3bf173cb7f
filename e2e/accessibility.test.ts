import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test } from 'vitest'
import type { View } from '../core/kernel/model/navigation'
import { exampleStudy } from '../test/example-study'
import { barriers } from './axe'
import { openAsAgent, pressKeys, startApp } from './harness'

const SAMPLE = 'Documents/Quillmoor Sample'
const SCRIPT = 'studies/sso-setup/analyses/last-step/analysis.R'

/** The sample, and beside it Studies with what it lacks: answers, an Analysis, empty pages. */
async function start() {
  const app = await startApp()
  onTestFinished(app.quit)
  const { page, home } = app
  await page.setViewport({ width: 1440, height: 900 })
  await page.locator('::-p-text(Try the sample Study)').click()
  await page.waitForSelector('[role=treeitem] ::-p-text(Why teams stall)')
  for (const [path, text] of Object.entries({ ...exampleStudy, [SCRIPT]: 'answers <- 1\n' })) {
    const file = join(home, SAMPLE, path)
    await mkdir(dirname(file), { recursive: true })
    await writeFile(file, text)
  }
  await page.waitForSelector('[role=treeitem] ::-p-text(Single sign-on setup)')
  return page
}

/** Of every kind of view up to two, of different Studies. */
const viewsToSee = (page: Page): Promise<View[]> =>
  page.evaluate(async () => {
    type Item = { view?: View; children?: readonly Item[] }
    const below = (items: readonly Item[]): View[] =>
      items.flatMap(({ view, children = [] }) => [...(view ? [view] : []), ...below(children)])
    const sections = await quillmoor.workspace.explorer()
    const [insight] = await quillmoor.run('research', 'listInsights')
    const all = [
      ...sections.flatMap(({ items }) => below(items)),
      { id: 'research.sessionSummary', ref: 'S02', title: 'Summary' },
      { id: 'research.insight', ref: insight!.id, title: 'Insight' },
      { id: 'research.analysis', ref: 'studies/sso-setup/analyses/last-step', title: 'Analysis' },
      { id: 'app.history', ref: 'workspace', title: 'History' },
      { id: 'app.settings', ref: 'app', title: 'Settings' },
      { id: 'app.machineRoom', ref: 'app', title: 'Machine Room' },
    ]
    return all.filter(({ id }, at) => {
      const same = all.filter((other) => other.id === id)
      return all[at] === same[0] || all[at] === same.at(-1)
    })
  })

test('everybody can use every page and its menus, in light and dark', {
  timeout: 300_000,
}, async () => {
  const page = await start()
  const views = await viewsToSee(page)
  const table = await readFile(fileURLToPath(new URL('../ui/views.ts', import.meta.url)), 'utf8')
  const known = [...table.matchAll(/'([a-z]+\.\w+)':/g)].map(([, id]) => id)
  expect(new Set(views.map(({ id }) => id))).toEqual(new Set(known))

  const found: Record<string, string[]> = {}
  const check = async (name: string) => {
    const here = await barriers(page)
    if (here.length > 0) found[name] = here
  }
  await check('Home')
  for (const view of views) {
    await openAsAgent(page, { view })
    await page.waitForSelector('.qm-view:not([hidden]) h1')
    await page.waitForNetworkIdle({ idleTime: 100 })
    await check(`${view.id} ${view.ref}`)
    const menus = await page.$$('.qm-view:not([hidden]) button[aria-expanded=false]:enabled')
    for (const button of menus) {
      if (!(await button.isVisible())) continue
      await button.evaluate((button) => button.click())
      if (await page.$('.qm-popover:popover-open')) await check(`a menu of ${view.id}`)
      await page.keyboard.press('Escape')
    }
    await pressKeys(page, 'Control+w')
  }
  expect(found).toEqual({})
})

/** As the palette names what opens them. */
const DIALOGS = [
  'New Study…',
  'New Workspace…',
  'Open folder…',
  'Import recording…',
  'Add document…',
  'Connect an agent…',
  'Privacy: what stays on this Mac',
  'Working in a Team',
  'Show the welcome again',
]

test('everybody can use the menus and dialogs, in light and dark', {
  timeout: 300_000,
}, async () => {
  const page = await start()
  const found: Record<string, string[]> = {}
  const check = async (name: string) => {
    const here = await barriers(page)
    if (here.length > 0) found[name] = here
  }
  for (const name of DIALOGS) {
    await page.click('.qm-title-search')
    await page.waitForSelector('.qm-palette input')
    if (name === DIALOGS[0]) await check('the palette')
    await page.keyboard.type(name.replace('this Mac', ''))
    await page.keyboard.press('Enter')
    await page.waitForSelector('dialog[open]:not(.qm-palette)')
    await check(name)
    await page.keyboard.press('Escape')
    if (name !== DIALOGS.at(-1))
      await page.waitForFunction(() => !document.querySelector('dialog[open]'))
  }
  expect(found).toEqual({})
})
