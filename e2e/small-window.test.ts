import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { openFromSidebar, startApp } from './harness'

const LONG = 'how_satisfied_are_you_with_your_planner'
const SURVEY = {
  'dataset.yaml': 'name: Planner survey\nid: ds-0123456789\n',
  'schema.yaml': `variables:
  - { id: var-0123456789, name: ${LONG}, question: How satisfied are you?, type: ordinal, level: ordinal, values: ["1", "2"], pii: false }
`,
  'data.csv': `respondent,${LONG}\nR0001,1\nR0002,2\n`,
}

const PAGES = [
  'Plan',
  'Sessions',
  'Team lead interview',
  'Datasets',
  'Planner survey',
  'Notes',
  'Codebook',
  'Synthesis',
  'Reports',
]

test('with both docks open in a small window, nothing is cut off at the right', async () => {
  const { page, home, quit } = await startApp()
  onTestFinished(quit)
  await page.setViewport({ width: 900, height: 700 })
  await page.locator('::-p-text(Try the sample Study)').click()
  await openFromSidebar(page, 'Why teams stall in onboarding')
  const folder = join(
    home,
    'Documents/Quillmoor Sample/studies/why-teams-stall-in-onboarding/surveys/planner',
  )
  await mkdir(folder, { recursive: true })
  for (const [name, text] of Object.entries(SURVEY)) await writeFile(join(folder, name), text)

  const cutOff: Record<string, string[]> = {}
  for (const name of PAGES) {
    await openFromSidebar(page, name)
    await page.waitForFunction(
      (name) => document.querySelector('.qm-tab-front')?.textContent?.includes(name),
      {},
      name,
    )
    await page.waitForNetworkIdle({ idleTime: 200 })
    const texts = await page.evaluate(textsCutOff)
    if (texts.length > 0) cutOff[name] = texts
  }
  expect(cutOff).toEqual({})
})

test('a Note typed in a small window leaves the recording in sight', async () => {
  const { page, quit } = await startApp()
  onTestFinished(quit)
  await page.setViewport({ width: 900, height: 650 })
  await page.locator('::-p-text(Try the sample Study)').click()
  await openFromSidebar(page, 'Why teams stall in onboarding', 'Sessions', 'Team lead interview')
  await page.locator('[aria-label="New note"]').wait()
  await page.keyboard.press('n')
  await page.keyboard.type('Asks who sees it', { delay: 20 })
  expect(await page.$eval('[aria-label="New note"]', (box) => 'value' in box && box.value)).toBe(
    'Asks who sees it',
  )
  expect(await page.$eval('.qm-session', (view) => view.scrollTop)).toBe(0)
})

/** Runs in the page: what ends behind the edge of something that can't be scrolled there. */
function textsCutOff(): string[] {
  const view = [...document.querySelectorAll('.qm-views-stage > *')].find((each) =>
    each.checkVisibility(),
  )
  if (!view) return ['no view']
  const found: string[] = []
  const texts = document.createTreeWalker(view, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const text = texts.currentNode
    const words = document.createRange()
    words.selectNodeContents(text)
    const { right, width } = words.getBoundingClientRect()
    if (!width || !text.parentElement?.checkVisibility()) continue
    for (
      let box: Element | null = text.parentElement;
      box && box !== view;
      box = box.parentElement
    ) {
      const { overflowX, textOverflow, contentVisibility } = getComputedStyle(box)
      const edge = box.getBoundingClientRect()
      if (textOverflow === 'ellipsis' || edge.width === 0) break
      const clips = overflowX !== 'visible' || contentVisibility !== 'visible'
      if (!clips || right <= edge.right + 1) continue
      const scrolls = /auto|scroll/.test(overflowX) && !box.matches('.qm-view-scroll')
      if (!scrolls) found.push(text.textContent ?? '')
      break
    }
  }
  return found
}
