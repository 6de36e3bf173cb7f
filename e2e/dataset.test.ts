/*
 * Drops data files on a Study, answers the import form as a researcher would, and compares the
 * files written to the Workspace with exact text. The tests cover private columns, phone numbers,
 * scale points, rows that are no answers, and SPSS files read through R. openPricing gives each
 * test an app with one Study open, and dropSurvey brings a CSV file as far as the form. An import
 * has succeeded when the form disappears, so that is awaited before the results are read.
 */
import { execFileSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { findRscript } from '../core/quant/r/rscript'
import {
  dropFiles,
  fill,
  openFromSidebar,
  pressKeys,
  type RunningApp,
  sharedApp,
  startApp,
} from './harness'

/**
 * One cell per column, in the doubled quotes that CSV wants inside a quoted field. The cells are
 * joined by semicolons like the rest of the export.
 */
const IDS = Array.from({ length: 4 }, (_, n) => `"{""ImportId"":""QID${n}""}"`).join(';')
/**
 * Three heading rows come before the answers: names, question texts and import ids. That leaves 2
 * respondents in 4 columns. The separator is a semicolon, so the comma in “Free, for now” belongs
 * to the answer.
 */
const EXPORT = `RecipientEmail;Q1;Q2;Q3
Recipient Email;How often are prices clear?;Which plan?;Anything else?
${IDS}
ana@example.org;Always;Free, for now;Thanks
ben@example.org;About half the time;Pro;Prices
`

const open = sharedApp()

const files = {
  '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
  'studies/pricing/study.yaml': 'id: study-0123456789\nname: Pricing\n',
}

/**
 * The default is evaluated at each call that passes nothing, so a test that brings its own app
 * doesn't open the shared one as well.
 */
async function openPricing(opened = open(files)): Promise<RunningApp> {
  const app = await opened
  onTestFinished(app.quit)
  await openFromSidebar(app.page, 'Pricing')
  await app.page.waitForSelector('h1 ::-p-text(Pricing)')
  return app
}

const importIt = '.qm-survey-import [type=submit]'

/** A table could be many things: it is asked about first. */
async function dropSurvey(page: RunningApp['page'], file: string): Promise<void> {
  await dropFiles(page, file)
  const type = `[aria-label="Type of ${basename(file)}"]`
  // The choice of type appears some time after the drop, and page.select would fail if it weren't
  // there yet.
  await page.waitForSelector(type)
  await page.select(type, 'survey')
  await page.locator('.qm-dropped [type=submit]').click()
}

test('a survey export dropped on a Study becomes a Dataset without its personal data', async () => {
  const { page, home, root, read, picture } = await openPricing()
  const file = join(home, 'pricing_survey.csv')
  await writeFile(file, EXPORT)
  await dropSurvey(page, file)
  await page.waitForSelector('.qm-survey-import ::-p-text(2 respondents, 4 columns)')
  await page.waitForSelector('.qm-survey-import ::-p-text(1 private · 1 may name people)')
  // No field is clicked first: the form has to have the focus in its name field. The name also
  // gives the folder, “pricing-first-wave”.
  await page.keyboard.type('Pricing, first wave')

  // “Prices” may be what somebody is called, as far as the app can tell.
  await page.locator(importIt).click()
  await page.waitForSelector('.qm-survey-import [role=alert] ::-p-text(Say where “Q3” goes)')
  await picture('dataset-names')
  await page.locator('.qm-survey-import button ::-p-text(These name nobody)').click()
  // Of the 4 columns, Q1, Q2 and now Q3 go into the data, and the addresses stay private.
  await page.waitForSelector('.qm-survey-import ::-p-text(3 in the data · 1 private)')

  // Email addresses stay out of the Workspace, whatever is chosen.
  const place = (header: string, to: string) =>
    page.locator(`[aria-label="Where “${header}” goes"] ::-p-text(${to})`).click()
  await place('RecipientEmail', 'In the data')
  await page.locator(importIt).click()
  await page.waitForSelector('.qm-survey-import [role=alert] ::-p-text(holds email addresses)')
  await place('RecipientEmail', 'Private')
  await place('Q3', 'Skip')
  await fill(page, '[aria-label="Question text of “Q2”"]', 'Which plan do you use?')
  // Return in the text field submits the form, without a click on the button.
  await page.keyboard.press('Enter')
  await page.waitForSelector('.qm-survey-import', { hidden: true })

  const folder = 'studies/pricing/surveys/pricing-first-wave'
  // RecipientEmail is private and Q3 skipped, which leaves two questions. Respondents get numbers
  // instead of addresses. This file is separated by commas, so “Free, for now” is now quoted.
  expect(await read(`${folder}/data.csv`)).toBe(
    'respondent,q1,q2\nR0001,Always,"Free, for now"\nR0002,About half the time,Pro\n',
  )
  expect(await read(`${folder}/schema.yaml`)).toContain('question: Which plan do you use?')
  await page.locator('[role=treeitem][aria-expanded=false] ::-p-text(Datasets)').click()
  await page.keyboard.press('ArrowRight')
  await page.waitForSelector('.qm-dock-explorer ::-p-text(Pricing, first wave)')
  const inWorkspace = await readdir(root, { recursive: true, withFileTypes: true })
  // Goes through each file in the Workspace, at any depth, not just the new Dataset. Both
  // addresses share this domain, so one search covers them.
  for (const entry of inWorkspace.filter((each) => each.isFile()))
    expect(await readFile(join(entry.parentPath, entry.name), 'utf8')).not.toContain('example.org')

  // One undo has to take back the whole import, with its folder.
  await pressKeys(page, 'Control+z')
  await expect.poll(() => existsSync(join(root, folder))).toBe(false)
})

/**
 * Two kinds of digits: “Call me on 9123 4567” reads like a phone number and makes its column
 * private, while “402 758 331” in a sentence about a chair is doubtful and has to be asked about.
 */
const COMMENTS = `Plan,Comments,Wishes
Free,It wobbles. Call me on 9123 4567 after six,La sedia 402 758 331 è rotta
Pro,Fine as it is,Too few lamps
`

test('an import shows the answer that may hold a phone number, and asks', async () => {
  const { page, home, read, picture } = await openPricing()
  const file = join(home, 'chairs.csv')
  await writeFile(file, COMMENTS)
  await dropSurvey(page, file)
  const holds = (text: string) => page.waitForSelector(`.qm-survey-import ::-p-text(${text})`)
  await holds('1 private · 1 may hold a phone number')
  await holds('Some answers hold phone numbers: “Call me on 9123 4567 after six”')
  await holds('Is there a phone number in “La sedia 402 758 331 è rotta”?')
  await page.locator(importIt).click()
  await holds('Say where “Wishes” goes: there may be a phone number.')
  await picture('dataset-phones')
  // The researcher's answer settles it: the digits are kept as they are. Comments stays private
  // without a question, so the file below has just plan and wishes.
  await page.locator('[aria-label="Where “Wishes” goes"] ::-p-text(In the data)').click()
  await page.locator(importIt).click()
  await page.waitForSelector('.qm-survey-import', { hidden: true })
  expect(await read('studies/pricing/surveys/chairs/data.csv')).toBe(
    'respondent,plan,wishes\nR0001,Free,La sedia 402 758 331 è rotta\nR0002,Pro,Too few lamps\n',
  )
})

/**
 * Fast and Cheap use some points of a common scale, with one “Not sure” among them. Steak has
 * points whose order can't be looked up, and Tools has no order at all.
 */
const SCALES = `Fast,Cheap,Steak,Tools
Agree,Agree,Medium,a
Strongly agree,Strongly agree,Rare,b
Strongly agree,Agree,Well done,a
Not sure,Agree,As the cook likes,b
`

test('an import asks once which points a scale has, and an unknown one for its order', async () => {
  const { page, home, read, picture } = await openPricing()
  const file = join(home, 'scales.csv')
  await writeFile(file, SCALES)
  await dropSurvey(page, file)
  await page.waitForSelector('.qm-survey-import ::-p-text(4 respondents, 4 columns)')
  // Steak is made ordinal by hand, which is what brings up the question about its order later.
  await page.select('[aria-label="Type of “Steak”"]', 'ordinal')
  await page.locator(importIt).click()
  await page.waitForSelector('[role=alert] ::-p-text(which points the scale of “Fast” has)')
  await picture('dataset-scales')

  // The answer holds for “Cheap” too.
  await page.select('[aria-label="Scale of “Fast”"]', '0')
  await page.locator(importIt).click()
  await page.waitForSelector('[role=alert] ::-p-text(which points the scale of “Steak” has)')
  // The order of the presses becomes the order of the scale, so the calls below must run from
  // lowest to highest.
  const press = (answer: string) =>
    page.locator(`[aria-label="Order of “Steak”"] button ::-p-text(${answer})`).click()
  await press('Rare')
  await fill(page, '[aria-label="Add a point of “Steak” that nobody chose"]', 'Medium rare')
  await page.keyboard.press('Enter')
  await press('Medium')
  await press('Well done')
  // An answer that is no point must be set aside by hand. It ends up among the missing values, not
  // in the scale.
  const leaveOut = '.qm-survey-scale button ::-p-text(“As the cook likes” is no point of the scale)'
  await page.locator(leaveOut).click()
  await page.locator(importIt).click()
  await page.waitForSelector('.qm-survey-import', { hidden: true })
  const schema = await read('studies/pricing/surveys/scales/schema.yaml')
  // Takes the list under each “values:” key and joins its items to one line. Each item begins with
  // the split text, so the first piece is empty and slice(1) drops it.
  const values = [...schema.matchAll(/values:((?:\n {6}- .*)+)/g)].map(([, list = '']) =>
    list.split('\n      - ').slice(1).join(', '),
  )
  const agreement = 'Strongly disagree, Disagree, Neither agree nor disagree, Agree, Strongly agree'
  // The lookbehind takes the first item of each “missing:” list: “Not sure” from Fast and the
  // steak answer from Steak. Cheap and Tools have none.
  expect(schema.match(/(?<=missing:\n {6}- ).*/g)).toEqual(['Not sure', 'As the cook likes'])
  // The agreement scale has all five points, though the answers used just two of them. “Medium
  // rare” is there too, although nobody chose it.
  expect(values).toEqual([agreement, agreement, 'Rare, Medium rare, Medium, Well done', 'a, b'])
})

test('rows that seem to be no answers are told of, and one press takes them as some', async () => {
  const { page, home, read, picture } = await openPricing()
  // Nine rows from “Tea,1,2” to “Tea,9,2”. Cups add up to 45 and Guests to 18, which makes the
  // last row of the file a plausible total.
  const answers = Array.from({ length: 9 }, (_, n) => `Tea,${n + 1},2\n`).join('')
  const file = join(home, 'stall.csv')
  // A title stands above the headings and a total below the answers. Both are left out at first,
  // hence 9 respondents.
  await writeFile(file, `Summer fair,,\nDrink,Cups,Guests\n${answers}Total,45,18\n`)
  await dropSurvey(page, file)
  await page.waitForSelector('.qm-survey-import ::-p-text(9 respondents, 3 columns)')
  await picture('dataset-asides')
  // The third column is Guests. It is made private before the file is read again, to see whether
  // that choice lasts.
  const guests = '.qm-survey-columns > :nth-child(3) button'
  await page.locator(`${guests}::-p-text(Private)`).click()
  // Pressing the label takes back the leaving out, so the total counts as a tenth respondent.
  await page.locator('.qm-survey-import label ::-p-text(Leave out “Total · 45 · 18”)').click()
  await page.waitForSelector('.qm-survey-import ::-p-text(10 respondents, 3 columns)')
  await page.locator(importIt).click()
  await page.waitForSelector('.qm-survey-import', { hidden: true })
  const lines = (await read('studies/pricing/surveys/stall/data.csv')).trim().split('\n')
  // One heading line and ten respondents make 11 lines. Guests is absent, because it stayed
  // private.
  expect([lines[0], lines.length, lines.at(-1)]).toEqual([
    // What was said before the file was read again holds.
    'respondent,drink,cups',
    11,
    'R0010,Total,45',
  ])
})

/**
 * Three answers stored as the numbers 1 and 2 with labels, and the question as the variable's
 * label. R takes the path to write from its arguments.
 */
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
  // The wrapper hides R's libraries until it is called with install.packages. That call just
  // leaves a marker file beside the script and exits, so nothing is downloaded. Later calls go to
  // the real R with its usual libraries. It has to be executable to be started by path.
  await writeFile(rscript, BARE_R, { mode: 0o755 })
  const file = join(folder, 'plans.sav')
  // The file is made with the real Rscript, so the machine running this test needs haven. The
  // wrapper hides it from the app alone.
  execFileSync(findRscript()!, ['-e', SPSS, file])

  // The variable must be set when the app starts, so this test needs an app of its own.
  const { page, read } = await openPricing(startApp({ files, env: { QUILLMOOR_RSCRIPT: rscript } }))
  await dropFiles(page, file)
  await page.locator('.qm-survey-import ::-p-text(Install haven…)').click()
  await page.locator('.qm-survey-install .qm-button-primary').click()
  await page.waitForSelector('.qm-survey-import ::-p-text(3 respondents, 1 column)')
  await page.locator(importIt).click()
  await page.waitForSelector('.qm-survey-import', { hidden: true })
  const schema = await read('studies/pricing/surveys/plans/schema.yaml')
  expect(schema).toContain('question: Which plan do you use?')
})
