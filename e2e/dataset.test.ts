import { execFileSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { findRscript } from '../core/quant/r/rscript'
import { dropFiles, openFromSidebar, pressKeys, type RunningApp, startApp } from './harness'

const IDS = Array.from({ length: 4 }, (_, n) => `"{""ImportId"":""QID${n}""}"`).join(';')
const EXPORT = `RecipientEmail;Q1;Q2;Q3
Recipient Email;How clear are the prices?;Which plan?;Anything else?
${IDS}
ana@example.org;Agree;Free, for now;No
ben@example.org;Neutral;Pro;Call me
`

async function openPricing(env: Record<string, string> = {}): Promise<RunningApp> {
  const app = await startApp({
    env,
    files: {
      '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
      'studies/pricing/study.yaml': 'id: study-0123456789\nname: Pricing\n',
    },
  })
  onTestFinished(app.quit)
  await openFromSidebar(app.page, 'Pricing')
  await app.page.waitForSelector('h1 ::-p-text(Pricing)')
  return app
}

const importIt = '.qm-survey-import [type=submit]'

test('a survey export dropped on a Study becomes a Dataset without its personal data', async () => {
  const { page, home, root, read } = await openPricing()
  const file = join(home, 'pricing_survey.csv')
  await writeFile(file, EXPORT)
  await dropFiles(page, file)
  // A table could be many things: it is asked about first.
  await page.waitForSelector('[aria-label="Type of pricing_survey.csv"]')
  await page.select('[aria-label="Type of pricing_survey.csv"]', 'survey')
  await page.locator('.qm-dropped [type=submit]').click()
  await page.waitForSelector('.qm-survey-import ::-p-text(2 respondents, 4 columns)')
  await page.waitForSelector('.qm-survey-import ::-p-text(3 in the data · 1 private)')
  await page.keyboard.type('Pricing, first wave')

  // Email addresses stay out of the Workspace, whatever is chosen.
  const place = (header: string, to: string) =>
    page.locator(`[aria-label="Where “${header}” goes"] ::-p-text(${to})`).click()
  await place('RecipientEmail', 'In the data')
  await page.locator(importIt).click()
  await page.waitForSelector('.qm-survey-import [role=alert] ::-p-text(holds email addresses)')
  await place('RecipientEmail', 'Private')
  await place('Q3', 'Skip')
  await page.locator('[aria-label="Question text of “Q2”"]').fill('Which plan do you use?')
  await page.keyboard.press('Enter')
  await page.waitForSelector('.qm-survey-import', { hidden: true })

  const folder = 'studies/pricing/surveys/pricing-first-wave'
  expect(await read(`${folder}/data.csv`)).toBe(
    'respondent,q1,q2\nR0001,Agree,"Free, for now"\nR0002,Neutral,Pro\n',
  )
  expect(await read(`${folder}/schema.yaml`)).toContain('question: Which plan do you use?')
  await page.locator('[role=treeitem][aria-expanded=false] ::-p-text(Datasets)').click()
  await page.keyboard.press('ArrowRight')
  await page.waitForSelector('.qm-dock-explorer ::-p-text(Pricing, first wave)')
  const inWorkspace = await readdir(root, { recursive: true, withFileTypes: true })
  for (const entry of inWorkspace.filter((each) => each.isFile()))
    expect(await readFile(join(entry.parentPath, entry.name), 'utf8')).not.toContain('example.org')

  await pressKeys(page, 'Control+z')
  await expect.poll(() => existsSync(join(root, folder))).toBe(false)
})

const SPSS = `
plan <- haven::labelled(c(1, 2, 1), c(Free = 1, Pro = 2), "Which plan do you use?")
haven::write_sav(data.frame(plan), commandArgs(TRUE))
`

/** R without haven until somebody installs it. */
const BARE_R = `#!/bin/sh
installed="$(dirname "$0")/installed"
case "$*" in *install.packages*) touch "$installed"; exit;; esac
[ -e "$installed" ] || export R_LIBS=/nowhere R_LIBS_SITE=/nowhere R_LIBS_USER=/nowhere
exec ${findRscript()} "$@"
`

test('the app installs what R needs to read an SPSS file, then reads it', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'quillmoor-r-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  const rscript = join(folder, 'Rscript')
  await writeFile(rscript, BARE_R, { mode: 0o755 })
  const file = join(folder, 'plans.sav')
  execFileSync(findRscript()!, ['-e', SPSS, file])

  const { page, read } = await openPricing({ QUILLMOOR_RSCRIPT: rscript })
  await dropFiles(page, file)
  await page.locator('.qm-survey-import ::-p-text(Install haven…)').click()
  await page.locator('.qm-survey-install .qm-button-primary').click()
  await page.waitForSelector('.qm-survey-import ::-p-text(3 respondents, 1 columns)')
  await page.locator(importIt).click()
  await page.waitForSelector('.qm-survey-import', { hidden: true })
  const schema = await read('studies/pricing/surveys/plans/schema.yaml')
  expect(schema).toContain('question: Which plan do you use?')
})
