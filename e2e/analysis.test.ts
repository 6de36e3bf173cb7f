/*
 * Drives the Analysis view with a real R session, from single lines in the console to a full run
 * and its saved outputs. The first test writes a small Study with three answers and follows them
 * through script, console, output table and dataset page, each step building on the session or
 * files left by the one before. The second starts from a saved record of two outputs and measures
 * where one of them stands on the screen while the record is rewritten underneath.
 */
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { runProgram } from '../core/system/run-program'
import { fill, openFromSidebar, pressKeys, sharedApp } from './harness'

const open = sharedApp()

const SURVEY = 'studies/pricing/surveys/prices'
const PLANS = 'studies/pricing/analyses/plans/analysis.R'
/**
 * The text ends with a line break, so what is typed at its very end starts a line of its own.
 */
const SCRIPT = `answers <- qm_data("prices")
counts <- as.data.frame(table(plan = answers$plan))
qm_table(counts, "Plans")
`

test('an Analysis is tried line by line, run as a whole, and shows what it saved', async () => {
  const app = await open({
    '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
    'studies/pricing/study.yaml': 'id: study-0123456789\nname: Pricing\n',
    [`${SURVEY}/dataset.yaml`]: 'id: ds-0123456789\nname: Prices\n',
    [`${SURVEY}/schema.yaml`]:
      'variables:\n  - id: var-0123456789\n    name: plan\n    question: Which plan do you use?\n    type: single\n    values: [Free, Pro]\n',
    [`${SURVEY}/data.csv`]: 'respondent,plan\nR0001,Free\nR0002,Pro\nR0003,Free\n',
    [PLANS]: SCRIPT,
  })
  const { page } = app
  onTestFinished(app.quit)
  await openFromSidebar(page, 'Pricing', 'Quantitative Analyses')
  await page.locator('.qm-list ::-p-text(plans)').click()
  await page.locator('.qm-analysis .cm-line ::-p-text(answers)').click()

  // The key steps through the script, also while R still starts, and the session keeps what it holds.
  const idle = () =>
    page.waitForFunction(
      () => !document.querySelector('.qm-console-log')?.textContent?.includes('Running…'),
    )
  await pressKeys(page, 'Control+Enter', 'Control+Enter')
  // The second echo is awaited first, because the check for "Running…" also passes when nothing
  // has begun yet.
  await page.waitForSelector('.qm-console-input ::-p-text(> counts <-)')
  await idle()
  // The limit of 2 leaves out the qm_table line: two key presses should have echoed just the first
  // two lines, each after "> ".
  expect(
    await page.$$eval('pre.qm-console-input', (lines) => lines.map((line) => line.textContent)),
  ).toEqual(SCRIPT.split('\n', 2).map((line) => `> ${line}`))

  // Whoever types meanwhile goes on where they are.
  await fill(page, '[aria-label="R code to run"]', 'Sys.sleep(1)')
  // The sleep keeps R busy for a second, so the steps that follow happen while something is still
  // running.
  await page.keyboard.press('Enter')
  await page.locator('.qm-analysis .cm-line ::-p-text(answers)').click()
  await pressKeys(page, 'Control+Enter')
  await pressKeys(page, 'Control+End')
  await page.keyboard.type('# Don')
  // The word is split around the end of the run. If finishing moved the focus or the cursor, the
  // last letter would land elsewhere and the file would not end in "# Done".
  await idle()
  await page.keyboard.type('e')
  await expect.poll(() => app.read(PLANS)).toBe(`${SCRIPT}# Done`)

  await fill(page, '[aria-label="R code to run"]', 'nrow(answers)')
  // Up leaves the unsent line for an earlier one and Down has to bring it back. The answer 3, one
  // for each respondent, shows that nrow(answers) was what ran.
  await page.keyboard.press('ArrowUp')
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await page.waitForSelector('.qm-console-out ::-p-text([1] 3)')
  await fill(page, '[aria-label="R code to run"]', 'head(mtcars)')
  await page.keyboard.press('Enter')
  await page.waitForSelector('.qm-output ::-p-text(6 rows, 11 columns)')
  await fill(page, '[aria-label="R code to run"]', 'nobody')
  await page.keyboard.press('Enter')
  await page.waitForSelector('.qm-console-error')
  await app.picture('analysis-console')

  await page.locator('.qm-action-bar ::-p-text(Run all)').click()
  await page.waitForSelector('.qm-output ::-p-text(Plans)')
  // The cells come row by row: of the three answers two are Free and one is Pro.
  expect(
    await page.$$eval('.qm-quant-table td', (cells) => cells.map((cell) => cell.textContent)),
  ).toEqual(['Free', '2', 'Pro', '1'])
  await fill(page, '[aria-label="Description of Plans"]', 'Most use the free plan.')
  await page.keyboard.press('Enter')
  await expect
    .poll(() => app.read('studies/pricing/analyses/plans/analysis.yaml'))
    .toContain('description: Most use the free plan.')
  await app.picture('analysis')

  await openFromSidebar(page, 'Datasets')
  await page.locator('.qm-list ::-p-text(Prices)').click()
  // Free has 2 of 3 answers, which rounds to 67%.
  await page.waitForSelector('.qm-answer-counts ::-p-text(67%)')
  await app.picture('dataset')
})

const RECORD = 'studies/pricing/analyses/plans/analysis.yaml'
/**
 * Builds the whole record with the same note on both outputs. First gets qr-0000000000 and Second
 * qr-0000000001; the 40 rows match the CSV file the test writes.
 */
const recordOf = (note: string) =>
  ['First', 'Second']
    .map(
      (title, at) =>
        `  - {id: qr-000000000${at}, name: ${title}, kind: table, title: ${title}, note: ${note}, files: [outputs/t.csv], hash: a, rows: 40, columns: [n]}\n`,
    )
    .reduce((text, output) => text + output, 'id: an-0123456789\noutputs:\n')

test('an output opened from elsewhere stays in sight until the researcher turns to another', async () => {
  const app = await open({
    '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
    'studies/pricing/study.yaml': 'id: study-0123456789\nname: Pricing\n',
    [PLANS]: SCRIPT,
    'studies/pricing/analyses/plans/outputs/t.csv': `n\n${'1\n'.repeat(40)}`,
    [RECORD]: recordOf('one'),
  })
  const { page } = app
  onTestFinished(app.quit)
  // Beside the terminal the view is narrow: script and outputs scroll as one.
  await page.setViewport({ width: 1440, height: 900 })
  const tool = join(app.home, 'data/bin/quillmoor')
  const shell = { cwd: app.root, env: { HOME: app.home, PATH: process.env.PATH } }
  // The app's own command line tool opens the second output by its id, run from the Workspace
  // folder with the app's home as HOME.
  expect(await runProgram(tool, ['open', 'qr-0000000001'], shell)).toMatchObject({ code: 0 })

  /** As the agent writes it into the record. */
  const note = async (text: string) => {
    // Each call needs a text that differs from the last one, or the wait would end on the old note
    // before the new record is shown.
    await app.write(RECORD, recordOf(text))
    await page.waitForFunction(
      (text) => document.querySelector('.qm-output-base dd')?.textContent === text,
      {},
      text,
    )
  }
  /** Once nothing scrolls any more. */
  const placeOfIt = () =>
    page.evaluate(async () => {
      // Reads the top edge every three frames and returns once two readings agree. An element that
      // isn't there gives undefined at once, which fails the comparison below and makes the poll
      // try again.
      for (let before: number | undefined; ; ) {
        for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame)
        const now = document.querySelector('#output-qr-0000000001')?.getBoundingClientRect().top
        if (now === before) return now
        before = now
      }
    })
  // The request comes from another process, so the output may take a while to arrive near the top
  // of the 900 pixel high window.
  await expect.poll(placeOfIt).toBeLessThan(300)
  const atTop = await placeOfIt()
  await note('two')
  expect(await placeOfIt()).toBe(atTop)

  // Clicking into the description of First is how the researcher turns away; from here on an
  // update must leave the view where it is instead of bringing Second back.
  await page.locator('[aria-label="Description of First"]').click()
  const turned = await placeOfIt()
  expect(turned).not.toBe(atTop)
  await note('three')
  expect(await placeOfIt()).toBe(turned)
})
