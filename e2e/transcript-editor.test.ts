/*
 * Checks that corrections to a transcript reach the right lines and the file, while an agent
 * writes, saves overlap, tabs close or the Workspace changes. `editing` opens a session with its
 * lines in fields, `typeInto` finds a field by its present words, and `saved` reads the transcript
 * back in the short `speaker:text` form it was written in. Lines are found by words because their
 * places shift. Tests that don't press Enter do so on purpose: leaving the field has to save.
 */
import { expect, onTestFinished, test } from 'vitest'
import { sessionFiles } from '../test/study-files'
import { openFromSidebar, pressKeys, type RunningApp, sharedApp } from './harness'

const open = sharedApp()

const FILE = 'studies/a/sessions/s01/transcript.yaml'

/** Lines of two seconds each, one after the other: `A:Hello`. */
const transcript = (...lines: string[]) =>
  `segments:\n${lines
    .map((line, at) => {
      const [speaker, text] = line.split(':')
      return `  - { start: ${at * 2}, end: ${at * 2 + 2}, speaker: ${speaker || null}, text: "${text}" }\n`
    })
    .join('')}`

/**
 * Returns once the first field is there. The transcript comes after the session's files in the
 * map, so it wins if they bring one too, and the `next` folder serves as a second Workspace to
 * leave for.
 */
async function editing(...lines: string[]): Promise<RunningApp> {
  const app = await open({
    '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
    'next/other.md': 'Another Workspace',
    'studies/a/study.yaml': 'id: study-0123456789\nname: Talks\n',
    ...sessionFiles('a', 'S01'),
    [FILE]: transcript(...lines),
  })
  onTestFinished(app.quit)
  await openFromSidebar(app.page, 'Talks', 'Sessions', 'Interview S01')
  await app.page.locator('.qm-segments ::-p-text(Edit)').click()
  await app.page.waitForSelector('[aria-label="Text of this line"]')
  return app
}

/** What the file says, as the lines were written above. */
const saved = (app: RunningApp) =>
  app.page.evaluate(async () => {
    // Asks the app for the transcript. A line without a speaker comes back as `:Four`, just as it
    // was given.
    const read = await quillmoor.run('research', 'readTranscript', 'S01')
    return read?.segments.map(({ speaker, text }) => `${speaker ?? ''}:${text}`)
  })

/** Types at the end of the line that has these words. */
async function typeInto(app: RunningApp, words: string, more: string, delay = 0) {
  await app.page.waitForFunction(
    (words) => {
      // Words in a field are its value, so they are compared there, and in full. Finding and
      // focusing happen in one step, which is tried again until the line exists.
      const fields = document.querySelectorAll<HTMLTextAreaElement>('.qm-edit-line-text')
      const field = [...fields].find(({ value }) => value === words)
      field?.focus()
      return field
    },
    {},
    words,
  )
  await app.page.keyboard.press('End')
  await app.page.keyboard.type(more, { delay })
}

test('words being typed stay in their line whatever an agent does to the others', async () => {
  const app = await editing('A:One', 'B:Two', 'A:Three')
  await typeInto(app, 'Two', ' and')
  // The agent puts a line on top and corrects another, so "Two" moves from second to third place
  // while it is being edited.
  await app.write(FILE, transcript('A:Zero', 'A:One, corrected', 'B:Two', 'A:Three'))
  await app.page.waitForFunction(() => document.querySelectorAll('.qm-edit-line-text').length === 4)
  // No field is focused again first: the words land in "Two and" only if the keyboard went along
  // with the line.
  await app.page.keyboard.type(' a half')
  await app.page.keyboard.press('Enter')
  await expect
    .poll(() => saved(app))
    .toEqual(['A:Zero', 'A:One, corrected', 'B:Two and a half', 'A:Three'])

  // What can't be saved now stays there to be saved later.
  const file = await app.read(FILE)
  // An unclosed list can't be read as YAML, so the save fails. The words must stay in their field,
  // marked as invalid, until the file is whole again and Enter saves them.
  await app.write(FILE, 'segments: [')
  await typeInto(app, 'Three', ' and more')
  await app.page.keyboard.press('Enter')
  await app.page.waitForSelector('.qm-edit-line-text[aria-invalid=true] ::-p-text(Three and more)')
  await app.write(FILE, file)
  await typeInto(app, 'Three and more', '')
  await app.page.keyboard.press('Enter')
  await expect.poll(async () => (await saved(app))?.at(-1)).toBe('A:Three and more')
})

test('edits made faster than they are saved all reach the lines they were meant for', async () => {
  const app = await editing('A:One', 'B:Two', 'B:Three', ':Four', 'A:Five six')
  await app.page.evaluate(() => {
    // The buttons are collected once, before the first press, so the numbers mean the lines as
    // they were at the start. One and Four go and Two takes in Three, which leaves "Two Three" and
    // "Five six". Pressed in one go, the edits leave no time for a save in between.
    const buttons = [...document.querySelectorAll<HTMLElement>('li button')]
    const press = (line: number, label: string) =>
      buttons.filter(({ textContent }) => textContent?.trim() === label)[line]?.click()
    press(0, 'Delete')
    press(1, 'Join with next')
    press(3, 'Delete')
  })
  await typeInto(app, 'Five six', ' seven')
  await app.page.keyboard.press('Enter')
  await expect.poll(() => saved(app)).toEqual(['B:Two Three', 'A:Five six seven'])

  // A line is cut where the cursor is, and a voice heard twice becomes one.
  await typeInto(app, 'Five six seven', '')
  // Six steps back from the end pass "seven" and the space before it, so the cut falls after "Five
  // six". The space isn't kept at the start of the new line.
  for (let back = 0; back < 6; back++) await app.page.keyboard.press('ArrowLeft')
  await app.page.locator('.qm-edit-line-open ::-p-text(Split)').click()
  await expect.poll(() => saved(app)).toEqual(['B:Two Three', 'A:Five six', 'A:seven'])
  await app.page.locator('::-p-text(Merge speakers…)').click()
  await app.page.locator('[aria-label="Merge speakers"] ::-p-text(Merge)').click()
  await expect.poll(() => saved(app)).toEqual(['A:Two Three', 'A:Five six', 'A:seven'])
})

test('what stands in a field is saved when its tab closes and when the Workspace leaves', async () => {
  const app = await editing('A:One', 'B:Two')
  await typeInto(app, 'One', ' more')
  // No Enter before it: closing the tab has to save the field.
  await pressKeys(app.page, 'Control+w')
  await expect.poll(() => saved(app)).toEqual(['A:One more', 'B:Two'])

  await openFromSidebar(app.page, 'Interview S01')
  await app.page.locator('.qm-segments ::-p-text(Edit)').click()
  await typeInto(app, 'Two', ' more')
  await app.page.evaluate((root) => quillmoor.workspace.openPath(root), `${app.root}/next`)
  // Read from disk, since the app now has another Workspace open, and without polling: the words
  // must be saved by the time `openPath` is done.
  expect(await app.read(FILE)).toContain('Two more')
})

test('lines of a long transcript are typed in while others are saved, and come as they are scrolled to', async () => {
  const app = await editing(...Array.from({ length: 5000 }, (_, at) => `A:Line ${at} of the talk`))
  const more = ', and what was said next'
  // Going on to the next line leaves the one before it to be saved, so the typing runs alongside
  // saves of a 5,000-line file.
  for (const line of [1, 2, 3]) await typeInto(app, `Line ${line} of the talk`, more)

  // Lines far away come as they are scrolled to.
  await app.page.$eval('.qm-transcript-editor > ol', (list) => list.scrollTo(0, list.scrollHeight))
  await typeInto(app, 'Line 4999 of the talk', '.')
})

test('words are selected where they were pressed, before the lines’ buttons change places', async () => {
  const app = await editing('A:one', 'B:two', 'A:three', 'B:four', 'A:five')
  const { page } = app
  const line = (at: number) => `.qm-transcript-editor li:nth-child(${at})`
  await page.click(`${line(1)} textarea`)
  await page.waitForSelector(`${line(1)}.qm-edit-line-open`)
  // However slowly a busy machine takes the second press, it comes soon.
  const clock = await page.evaluateHandle(() => {
    // The page's clock stands still until the real function is put back, so no time seems to pass
    // between the two presses. The function is returned as a handle because it can't leave the
    // page.
    const { now } = performance
    const stopped = performance.now()
    performance.now = () => stopped
    return now
  })
  // Measured before the presses, while the first line is still open. Both presses go to this same
  // point, even if opening the fourth line moves things.
  const field = (await (await page.$(`${line(4)} textarea`))!.boundingBox())!
  await page.mouse.move(field.x + 12, field.y + 12)
  for (const clickCount of [1, 2]) {
    await page.mouse.down({ clickCount })
    await page.mouse.up({ clickCount })
    // A frame passes after each press, so whatever the first one changes on screen is there before
    // the second.
    await page.evaluate(() => new Promise(requestAnimationFrame))
  }
  await clock.evaluate((now) => {
    performance.now = now
  })
  await page.waitForSelector(`${line(4)}.qm-edit-line-open`)
  // The double click has selected "four", so the 4 replaces it. With the selection lost or in
  // another line, the result would differ.
  await page.keyboard.type('4')
  await page.keyboard.press('Enter')
  await expect.poll(() => saved(app)).toEqual(['A:one', 'B:two', 'A:three', 'B:4', 'A:five'])
})

test('where nothing plays, a Note belongs to the line that is being corrected', async () => {
  const app = await editing('A:One', 'B:Two', 'A:Three')
  await typeInto(app, 'Two', ' and a half')
  await app.page.type('[aria-label="New note"]', 'Not sure')
  await app.page.keyboard.press('Enter')
  // The file may not exist before the first Note is saved, and an empty text lets the poll go on.
  // "Two" is the second line, at index 1, so its two seconds run from 2 to 4.
  const notes = () => app.read('studies/a/sessions/s01/notes.yaml').catch(() => '')
  await expect.poll(notes).toContain('start: 2, end: 4')
})
