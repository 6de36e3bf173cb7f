/*
 * Checks the app in small windows: which docks stay open, whether text is cut off at the right,
 * and whether typing a Note scrolls its Session away. One app is started with a fake agent and the
 * sample Study, and is shared by the tests. Window size, focus and open page pass from one test to
 * the next, so each sets the size it needs before it looks at anything.
 */
import { mkdir, mkdtemp, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { installFakeAgents } from '../test/fake-agent/install'
import { openFromSidebar, pressKeys, type RunningApp, startApp, viewAtRest } from './harness'

/**
 * 39 characters without a space where a line could break. The schema and the head of data.csv must
 * both have it, as it names the same column.
 */
const LONG = 'how_satisfied_are_you_with_your_planner'
const SURVEY = {
  'dataset.yaml': 'name: Planner survey\nid: ds-0123456789\n',
  'schema.yaml': `variables:
  - { id: var-0123456789, name: ${LONG}, question: How satisfied are you?, type: ordinal, level: ordinal, values: ["1", "2"], pii: false }
`,
  'data.csv': `respondent,${LONG}\nR0001,1\nR0002,2\n`,
}

/**
 * Names as the sidebar shows them, which must also occur in the text of the tab in front. 'Planner
 * survey' comes from SURVEY, so its files have to be written before this list is gone through.
 */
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

let app: RunningApp
beforeAll(async () => {
  const home = await mkdtemp(join(tmpdir(), 'quillmoor-small-'))
  await mkdir(join(home, 'data'))
  // The state and the agent must be in place before the app starts, so that it begins past the
  // set-up with its agent chosen.
  await writeFile(join(home, 'data', 'state.json'), '{"agent":"claude","onboarded":true}')
  await installFakeAgents(home, 'claude')
  app = await startApp({ home })
  await app.page.setViewport({ width: 1440, height: 900 })
  await app.page.locator('::-p-text(Try the sample Study)').click()
  await openFromSidebar(app.page, 'Why teams stall in onboarding')
})
afterAll(() => app.quit())

test('docks fold where it gets narrow, but not one that is worked in or whose agent asks', async () => {
  const { page, home } = app
  const agentIs = (state: string) => page.waitForSelector(`.qm-status-bar ::-p-text(${state})`)
  const keyboardTo = (place: string) => page.locator(place).click()
  // Views that aren't in front can stay in the page, hidden, with an h1 of their own.
  const title = '.qm-view:not([hidden]) h1'
  // Sets the width and tells in one line what is then visible and where the focus is. With both
  // docks folded the list is empty, which gives '; keyboard in the page'. A dock that isn't in the
  // page at all counts as folded. Polling it sets the same width again, until the docks have
  // followed.
  const shownAt = async (width: number) => {
    await page.setViewport({ width, height: 900 })
    return page.evaluate(() => {
      const shows = (dock: string) => document.querySelector(dock)?.checkVisibility()
      const keyboard = document.activeElement?.closest('.qm-dock-terminal') ? 'terminal' : 'page'
      const docks = { sidebar: '[role=tree]', terminal: '.xterm-screen' }
      const shown = Object.entries(docks).flatMap(([name, dock]) => (shows(dock) ? [name] : []))
      return `${shown.join(', ')}; keyboard in the ${keyboard}`
    })
  }
  await agentIs('Waiting for you')
  await keyboardTo(title)
  // An idle agent asks nothing.
  await expect.poll(() => shownAt(720)).toBe('; keyboard in the page')
  await expect.poll(() => shownAt(1440)).toBe('sidebar, terminal; keyboard in the page')
  // At 1024 there is room for one dock, and the terminal is the one that folds.
  await expect.poll(() => shownAt(1024)).toBe('sidebar; keyboard in the page')
  // Who hides the sidebar wants the room for the page.
  await pressKeys(page, 'Control+b')
  await expect.poll(() => shownAt(1024)).toBe('; keyboard in the page')
  // The same keys bring the sidebar back; otherwise it would be missing at 1280 too.
  await pressKeys(page, 'Control+b')
  await expect.poll(() => shownAt(1280)).toBe('sidebar, terminal; keyboard in the page')

  await keyboardTo('.xterm-screen')
  // At 720 both docks folded before. Now the terminal stays, because the keyboard is in it.
  await expect.poll(() => shownAt(720)).toBe('terminal; keyboard in the terminal')
  const enough = join(home, 'enough')
  // The fake agent works until this file exists, so the test decides when it is done.
  await page.keyboard.type(`work until ${enough}`)
  await page.keyboard.press('Enter')
  await agentIs('Working')
  // The keyboard leaves the terminal before the agent finishes. If it stayed, the focus alone
  // would keep the dock open, and nothing would be shown about the agent.
  await keyboardTo(title)
  await writeFile(enough, '')
  await agentIs('Waiting for you')
  // Goes wide first, so that the terminal is open and the step to 720 could fold it.
  await shownAt(1440)
  await expect.poll(() => shownAt(720)).toBe('terminal; keyboard in the page')
  await shownAt(1440)
})

test('with both docks open in a small window, nothing is cut off at the right', async () => {
  const { page, home } = app
  // A dock with the keyboard in it stays open as the window narrows, so the click comes before the
  // resize.
  await page.locator('.xterm-screen').click()
  await page.setViewport({ width: 900, height: 700 })
  const folder = join(
    home,
    'Documents/Quillmoor Sample/studies/why-teams-stall-in-onboarding/surveys/planner',
  )
  await mkdir(folder, { recursive: true })
  for (const [name, text] of Object.entries(SURVEY)) await writeFile(join(folder, name), text)
  // A citation stands behind a web address.
  await page.evaluate(async () => {
    const study = 'studies/why-teams-stall-in-onboarding'
    const { findings } = await quillmoor.run('research', 'readSynthesis', study)
    const { id, narrative, evidence } = findings[0]!
    const address = `https://acme.example/${'archive/'.repeat(12)}`
    const next = `See ${address} [[${evidence[0]!.ref.id}]]`
    await quillmoor.run('research', 'updateFinding', id, { narrative: next }, { narrative })
  })

  // Collected over the whole list, so that one failed run names each page with its texts.
  const cutOff: Record<string, string[]> = {}
  for (const name of PAGES) {
    await openFromSidebar(page, name)
    // Measured too early, the page before this one would be judged under the new name.
    await page.waitForFunction(
      (name) => document.querySelector('.qm-tab-front')?.textContent?.includes(name),
      {},
      name,
    )
    await viewAtRest(page)
    // The function is sent to the page as source, so it can't use anything from this module.
    const texts = await page.evaluate(textsCutOff)
    if (texts.length > 0) cutOff[name] = texts
  }
  expect(cutOff).toEqual({})
})

test('a Note typed in a small window leaves the recording in sight', async () => {
  const { page } = app
  await page.setViewport({ width: 900, height: 650 })
  await openFromSidebar(page, 'Sessions', 'Team lead interview')
  // The key is pressed only once the field is there. It must not end up in the text, which the
  // comparison below would show.
  await page.locator('[aria-label="New note"]').wait()
  await page.keyboard.press('n')
  await page.keyboard.type('Asks who sees it', { delay: 20 })
  expect(await page.$eval('[aria-label="New note"]', (box) => 'value' in box && box.value)).toBe(
    'Asks who sees it',
  )
  // Typing into a field can make the browser scroll it into view, which would push the top of the
  // Session out of sight.
  expect(await page.$eval('.qm-session', (view) => view.scrollTop)).toBe(0)
})

/** Runs in the page: what ends behind the edge of something that can't be scrolled there. */
function textsCutOff(): string[] {
  const view = [...document.querySelectorAll('.qm-views-stage > *')].find((each) =>
    each.checkVisibility(),
  )
  // An empty list would pass as "nothing cut off", so a missing view is reported like a text.
  if (!view) return ['no view']
  const found: string[] = []
  const texts = document.createTreeWalker(view, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const text = texts.currentNode
    const words = document.createRange()
    words.selectNodeContents(text)
    const { right, width } = words.getBoundingClientRect()
    // Text without width or in a hidden element isn't on the screen, so it can't be cut off.
    if (!width || !text.parentElement?.checkVisibility()) continue
    for (
      let box: Element | null = text.parentElement;
      box && box !== view;
      box = box.parentElement
    ) {
      const { overflowX, textOverflow, contentVisibility } = getComputedStyle(box)
      const edge = box.getBoundingClientRect()
      // A text that ends in an ellipsis is shortened on purpose, so it isn't reported. A box
      // without width has no edge to measure against.
      if (textOverflow === 'ellipsis' || edge.width === 0) break
      const clips = overflowX !== 'visible' || contentVisibility !== 'visible'
      // Text may run past a box that doesn't clip, so the search goes on outwards. One pixel is
      // allowed for rounding: with an edge at 900, a text ending at 900.6 passes and one at 901.5
      // doesn't.
      if (!clips || right <= edge.right + 1) continue
      // A box that scrolls sideways still lets one reach the text. The view's own scroller is
      // excepted: a page that has to be moved sideways counts as cut off.
      const scrolls = /auto|scroll/.test(overflowX) && !box.matches('.qm-view-scroll')
      if (!scrolls) found.push(text.textContent ?? '')
      // The first box that clips the text decides, so a text is listed once at most.
      break
    }
  }
  return found
}
