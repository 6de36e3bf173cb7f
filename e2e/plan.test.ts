/*
 * Edits a plan, a discussion guide and a survey in the app and compares the result with their
 * Markdown files on disk. The tests open an app on the same small Workspace, sometimes with one
 * file replaced, and work in the text, in the cards beside it, or in both. As saving takes a
 * moment, the files are polled. The common concern is that words and question IDs survive whoever
 * else writes: a card, another program, a folder that moves, or Undo.
 */
import { readdir, rename } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { PLAN_STARTER } from '../core/records/model/plan-starter'
import { fill, openFromSidebar, pressKeys, sharedApp } from './harness'

const open = sharedApp()

/**
 * The ID of a question stands in an HTML comment behind it. The guide refers to questions by these
 * IDs, so the tests choose and look for them by name. The text ends in a line break, which the
 * test that adds a question counts on.
 */
const PLAN = `# Plan

## Research questions

- Where do teams stop? <!-- rq-a1b2c3d4e5 -->
- What brings them back? <!-- rq-f6g7h8j9k0 -->
`
/**
 * One question with options and one with a scale, so that a change in the upper card makes it
 * longer while the lower one is being edited.
 */
const SURVEY = `# Survey questions

## About you

### What is your role?

Type: single choice

- IT admin
- Team lead

## Setting up

### How clear were the roles?

Type: scale 1–5
`

const FILES = {
  '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
  'studies/onboarding/study.yaml': 'id: study-0123456789\nname: Onboarding\n',
  'studies/onboarding/plan/plan.md': PLAN,
  'studies/onboarding/plan/survey.md': SURVEY,
}

test('plan, guide and survey are edited as cards while their files stay plain Markdown', async () => {
  const app = await open(FILES)
  const { page } = app
  onTestFinished(app.quit)
  // Limited to the view that isn't hidden, as views behind it stay in the page and may hold the
  // same text.
  const press = (text: string) => page.locator(`.qm-view:not([hidden]) ::-p-text(${text})`).click()
  await openFromSidebar(page, 'Onboarding', 'Plan')
  await page.locator('::-p-text(Where do teams stop?)').wait()
  await app.picture('plan')

  // A guide begins from its template, and choosing a question joins what is being typed.
  await openFromSidebar(page, 'Discussion Guide')
  await press('Start blank')
  await page.waitForSelector('.qm-view:not([hidden]) .qm-plan-item select')
  await page.select('.qm-view:not([hidden]) .qm-plan-item select', 'rq-a1b2c3d4e5')
  const guide = () => app.read('studies/onboarding/plan/discussion-guide.md')
  // Choosing a question has to write its ID at the end of a heading line. The other question of
  // the plan then has no section, which is what the message below is about.
  await expect.poll(guide).toMatch(/^## .* <!-- rq-a1b2c3d4e5 -->$/m)
  await page.locator('::-p-text(No section covers this research question:)').wait()
  await app.picture('guide')

  await openFromSidebar(page, 'Survey Questions')
  const field = (label: string) => `[aria-label="${label}"]`
  // A scale from 7 to 5 can't be, so the field answers with a message. The comparison of the whole
  // file further down shows that 1–5 was kept.
  await fill(page, field('Scale start of How clear were the roles?'), '7')
  await page.keyboard.press('Enter')
  await page.locator('::-p-text(A scale runs from a whole number)').wait()
  const survey = () => app.read('studies/onboarding/plan/survey.md')
  // A card keeps the keyboard while the one above it gets longer.
  await fill(page, field('Answer options of What is your role?'), 'IT admin\n\nFounder\nTeam lead')
  // Leaves the options for a field in the card below. The empty line typed among the options makes
  // no item: four lines become three.
  await page.focus('[aria-label="Label of the scale end of How clear were the roles?"]')
  await expect.poll(survey).toContain('- IT admin\n- Founder\n- Team lead\n')
  await page.keyboard.type('Very clear', { delay: 50 })
  await page.keyboard.press('Enter')
  await expect.poll(survey).toContain('Type: scale 1–5 (5 = Very clear)')
  await app.picture('survey')
  // All that nothing named stays as it was written.
  expect(await survey()).toBe(
    SURVEY.replace('scale 1–5', 'scale 1–5 (5 = Very clear)').replace(
      '- Team lead',
      '- Founder\n- Team lead',
    ),
  )

  // With both docks open in a small window, the text and its cards both have room to work in.
  await page.setViewport({ width: 900, height: 650 })
  await app.picture('survey-small')
  const heights = await page.$$eval('.qm-view:not([hidden]) .qm-plan-columns > *', (parts) =>
    parts.map((part) => part.clientHeight),
  )
  // Measured in pixels, for the lowest of the parts that stand side by side or one above the
  // other.
  expect(Math.min(...heights)).toBeGreaterThan(200)
})

test('a question that is reworded keeps its card, whoever rewords it and whatever is typed there', async () => {
  const app = await open(FILES)
  const { page } = app
  onTestFinished(app.quit)
  const survey = () => app.read('studies/onboarding/plan/survey.md')
  await openFromSidebar(page, 'Onboarding', 'Survey Questions')
  const options = 'textarea[aria-label^="Answer options of"]'
  await page.waitForSelector(options)
  const typeAfter = async (line: string, text: string) => {
    await page.locator(`.qm-view:not([hidden]) .cm-line ::-p-text(${line})`).click()
    await page.keyboard.press('End')
    await page.keyboard.type(text)
  }

  // Goes behind the question mark, so the heading in the editor reads 'What is your role? Your
  // main one' while the file is about to be changed by somebody else.
  await typeAfter('What is your role', ' Your main one')
  await page.focus(options)
  await page.keyboard.press('End')
  await page.keyboard.type('\nFounder', { delay: 60 })
  // Stands for another program that rewords the start of the same heading, while options are being
  // typed in its card. Both changes to the line must last: the new words at its start, the typed
  // ones at its end.
  await app.write(
    'studies/onboarding/plan/survey.md',
    (await survey()).replace('### What is your role?', '### Which role do you have?'),
  )
  // Typed into the card without focusing it again. The letters arrive only if the card was kept
  // through the new wording and not replaced by another.
  await page.keyboard.type('\nBoard member', { delay: 60 })
  await page.focus('.qm-view:not([hidden]) .cm-content')
  await expect.poll(survey).toContain('- Founder')
  const text = await survey()
  expect(text).toContain('### Which role do you have? Your main one\n')
  expect(text).toContain('- Board member')
  // Text written to a wrong place, such as the very start, would show here.
  expect(text.startsWith('# Survey questions\n')).toBe(true)
})

test('what a guide’s section serves is chosen beside it, and stays while somebody types there', async () => {
  // An ID that the plan doesn't have, as if its question had been deleted.
  const guide = '## Setting up <!-- rq-long-gone -->\n\nHow was it?\n'
  const path = 'studies/onboarding/plan/discussion-guide.md'
  const app = await open({ ...FILES, [path]: guide })
  const { page } = app
  onTestFinished(app.quit)
  await openFromSidebar(page, 'Onboarding', 'Discussion Guide')
  const choice = '.qm-view:not([hidden]) .qm-plan-item select'
  const chosen = () =>
    page.$eval(choice, (field) => (field as HTMLSelectElement).selectedOptions[0]!.text)
  await page.waitForSelector(choice)
  // The text doesn't show the question that is gone: here it can be let go.
  expect(await chosen()).toBe('rq-long-gone (not in the plan)')
  await app.picture('guide-unknown')
  // Pairs of what is chosen and how the heading then has to end. The empty choice removes the
  // comment, so the rounds go from the unknown ID to none, to one question, to the other, and to
  // none again.
  for (const [id, end] of [
    ['', ''],
    ['rq-a1b2c3d4e5', ' <!-- rq-a1b2c3d4e5 -->'],
    ['rq-f6g7h8j9k0', ' <!-- rq-f6g7h8j9k0 -->'],
    ['', ''],
  ]) {
    await page.select(choice, id!)
    await expect.poll(() => app.read(path)).toContain(`up${end}\n`)
    await page.locator('.qm-view:not([hidden]) .cm-line ::-p-text(Setting up)').click()
    // A letter typed and removed makes the heading an edited line without changing its words. Two
    // lines further down an exclamation mark is added. Neither may touch the ID that was just
    // chosen in the card.
    await pressKeys(page, 'End', 'x', 'Backspace', 'ArrowDown', 'ArrowDown', 'End', '!')
    await page.evaluate(() => (document.activeElement as HTMLElement).blur())
    await expect.poll(() => app.read(path)).toContain('!')
    const written = await app.read(path)
    expect(written).toContain(`## Setting up${end}\n`)
    await page.locator('.qm-view:not([hidden]) .cm-line ::-p-text(How was it?)').click()
    // Takes the exclamation mark away again, so that the next round begins with the same words.
    await pressKeys(page, 'End', 'Backspace')
  }
})

test('the editor of a plan goes along when its Study gets another folder', async () => {
  const app = await open(FILES)
  const { page } = app
  onTestFinished(app.quit)
  await openFromSidebar(page, 'Onboarding', 'Plan')
  await page.locator('.cm-line ::-p-text(Where do teams stop?)').click()
  await page.keyboard.press('End')
  await page.keyboard.press('Enter')
  await page.keyboard.type('Who', { delay: 40 }) // behind the next item's dash
  // Not awaited, so that the folder is renamed in the middle of it. The 41 characters at 60 ms
  // each take about two and a half seconds.
  const typing = page.keyboard.type(' helps them, and when do they ask for it?', { delay: 60 })
  await rename(join(app.root, 'studies/onboarding'), join(app.root, 'studies/first-weeks'))
  await typing
  await expect
    .poll(() => app.read('studies/first-weeks/plan/plan.md'))
    .toMatch(/^- Who helps them, and when do they ask for it\?/m)
  // Undo goes back to before the folder moved.
  const undone = async () => {
    // Each time the poll asks, it undoes one more step, until the typed question is gone from the
    // file in its new folder.
    await pressKeys(page, 'Control+z')
    return app.read('studies/first-weeks/plan/plan.md')
  }
  await expect.poll(undone).not.toContain('Who')
  // A late save to the old path would have made the old folder anew.
  expect(await readdir(join(app.root, 'studies'))).toEqual(['first-weeks'])
})

test('what is typed in a plan stays there: its words, and the ID of each question', async () => {
  const app = await open(FILES)
  const { page } = app
  onTestFinished(app.quit)
  const plan = () => app.read('studies/onboarding/plan/plan.md')
  await openFromSidebar(page, 'Onboarding', 'Plan')
  const text = '.qm-view:not([hidden]) .cm-content'
  await page.waitForSelector(`${text} ::-p-text(What brings them back?)`)
  await page.focus(text)
  // The file ends in a line break, so its end is an empty line. One line up is the last question,
  // and Enter behind it begins the next item.
  await pressKeys(page, 'Control+End', 'ArrowUp', 'End', 'Enter')
  await page.keyboard.type('Who pays?', { delay: 30 })
  // Without the m flag the pattern matches only the very end, behind the last line break, so the
  // new item gets a line of its own. The check uses toContain, as the app may put an ID behind the
  // question.
  const written = PLAN.replace(/$/, '- Who pays?')
  await expect.poll(plan).toContain(written.trim())

  // With nothing left to take back there, the key must not go on in the plan.
  await openFromSidebar(page, 'Synthesis')
  const takeaway = '.qm-view:not([hidden]) .qm-takeaway'
  const isBegun = async () => {
    // A page that is slow to come to the front takes the keys once more, which ends what was begun.
    if (!(await page.$(`${takeaway} textarea`))) await page.click(`${takeaway} header button`)
    return (await page.$(`${takeaway} textarea:focus`)) !== null
  }
  // A click on a button that isn't in the page yet throws. It counts as not begun, and the poll
  // tries again.
  await expect.poll(() => isBegun().catch(() => false)).toBe(true)
  // The takeaway has just been opened, so there is nothing to undo in it. The plan still has to
  // show the new question afterwards.
  await pressKeys(page, 'Control+z', 'Control+z')
  await openFromSidebar(page, 'Plan')
  await page.waitForSelector(`${text} ::-p-text(Who pays?)`)
  // But Edit › Undo does, in front of it.
  await page.focus(text)
  await page.locator('.qm-menu-bar ::-p-text(Edit)').click()
  await page.locator('.qm-menu ::-p-text(Undo)').click()
  await expect.poll(plan).not.toContain('Who pays?')
})

test('the first questions of a new plan are questions, also composed over its example', async () => {
  const file = 'studies/onboarding/plan/plan.md'
  const app = await open({ ...FILES, [file]: PLAN_STARTER('Onboarding') })
  const { page } = app
  onTestFinished(app.quit)
  await openFromSidebar(page, 'Onboarding', 'Plan')
  // Composed input, as with a Japanese keyboard, can't be made with plain key presses. It goes
  // through the browser's DevTools protocol.
  const devtools = await page.createCDPSession()
  const compose = async (words: string, line: string) => {
    // Three clicks select the line, so what is composed replaces it, as one would write over an
    // example.
    await page.locator(`.cm-line ::-p-text(${line})`).click({ count: 3 })
    // The text grows as it does while composing: for 'なぜ' first 'な', then both characters, with
    // the caret behind them. The insertText below then settles it.
    for (const text of [words.slice(0, 1), words])
      await devtools.send('Input.imeSetComposition', {
        text,
        selectionStart: text.length,
        selectionEnd: text.length,
      })
    await devtools.send('Input.insertText', { text: words })
  }
  await compose('なぜ', 'One question per list item')
  await page.keyboard.press('Enter')
  // Typed with a dash although Enter has begun an item already. The file must show one dash, not
  // two.
  await page.keyboard.type('- Who?')
  await compose('誰が', 'なぜ')
  // The comment with an ID is optional here. What counts is that both lines are list items right
  // under their heading, with nothing of the example left and the next heading in its place.
  await expect
    .poll(() => app.read(file))
    .toMatch(/## Research questions\n\n- 誰が(?: <!--.*-->)?\n- Who\?(?: <!--.*-->)?\n\n## Method/)
})
