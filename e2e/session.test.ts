/*
 * Drives the page of an interview with keys, mouse and changed files, and checks what is then
 * shown and saved. Tests that call `open` without files work on the sample Study; the others hand
 * over a workspace as paths and contents. Results are read through `quillmoor.run` in the page or
 * from the files themselves, and mostly polled, because saving goes on behind the keys. Where a
 * test is about that gap, it holds a save back, or types, reloads or closes without waiting;
 * elsewhere the waits between the steps keep them in order.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test } from 'vitest'
import { EDITORS, files } from './editors'
import { holdBack, openAsAgent, openFromSidebar, pressKeys, sharedApp, startApp } from './harness'

const open = sharedApp()

const STUDY = 'Why teams stall in onboarding'

/** Opens a Session of the Study as a researcher would, from the sidebar. */
async function openSession(page: Page, study: string, session: string) {
  // Each click waits for its row, so a row may appear only once the one above it has been opened.
  // Part of a name is enough to find it.
  for (const name of [study, 'Sessions', session])
    await page.locator(`.qm-dock-explorer [role=treeitem] ::-p-text(${name})`).click()
  await page.waitForSelector('.qm-session .qm-composer')
}

/** The tags of the open Note, as its chips say them. */
const chips = (page: Page) =>
  page.$$eval('.qm-note-open .qm-chip-code', (all) => all.map((chip) => chip.textContent))

test('an interview is watched, noted, tagged and undone without the mouse', async () => {
  const { page, quit } = await open()
  onTestFinished(quit)
  await openFromSidebar(page, STUDY, 'Sessions', 'IT admin interview')
  await page.waitForSelector('.qm-session .qm-composer')
  const notes = () => page.evaluate(() => quillmoor.run('research', 'readNotes', 'S02'))
  // State 4 means that enough is loaded to play on; a key pressed earlier could meet a video that
  // isn't ready.
  await page.waitForFunction(() => document.querySelector('video')?.readyState === 4)

  await page.keyboard.press('Space')
  await page.waitForFunction(() => document.querySelector('video')!.currentTime > 0.3)
  // The arrow skips five seconds: from a little over 0.3 the time gets past 5.3. It is read after
  // the pause, when it stands still and can be compared with the Note's.
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('Space')
  await page.waitForFunction(() => document.querySelector('video')!.paused)
  const currentTime = await page.$eval('video', (video) => video.currentTime)
  expect(currentTime).toBeGreaterThan(5.3)

  // Who gives up a Note can have its words back.
  await page.keyboard.press('n')
  await page.keyboard.type('Hesitates')
  // This empties the box but doesn't leave it: after the second Escape below, the next words get
  // in without another `n`.
  await page.keyboard.press('Escape')
  await page.waitForSelector('[aria-label="New note"]:placeholder-shown')
  await pressKeys(page, 'Control+z')
  const typed = await page.$eval('textarea[aria-label="New note"]', ({ value }) => value)
  expect(typed).toBe('Hesitates')
  await page.keyboard.press('Escape')

  await page.keyboard.type('Waits for somebody else #inv')
  await page.waitForSelector('[role=option][aria-selected=true] ::-p-text(Invite timing)')
  // The first Enter takes the proposed code, the second saves the Note. Waiting for the proposal
  // keeps the first from saving too early.
  await page.keyboard.press('Enter')
  await page.keyboard.press('Enter')
  await page.waitForSelector('.qm-note ::-p-text(Waits for somebody else)')
  const added = (await notes()).notes.find(({ text }) => text === 'Waits for somebody else')
  // A Note's time is kept to a tenth of a second, so 5.37 becomes 5.4. A Note on a moment has the
  // same start and end.
  const start = Math.round(currentTime * 10) / 10
  expect(added).toMatchObject({ anchor: { start, end: start }, tags: [expect.any(String)] })

  // The box is left, and the window's Undo takes the whole Note back.
  await page.keyboard.press('Escape')
  await pressKeys(page, 'Control+z')
  await page.waitForFunction(
    () => !document.querySelector('.qm-session')?.textContent?.includes('Waits for somebody else'),
  )
  expect(await notes()).toMatchObject({ notes: { length: 3 } })

  // The same key leads to the box where only the recording and the Notes show.
  await page.keyboard.press('f')
  await page.waitForSelector('.qm-session-focus')
  await page.keyboard.press('n')
  await page.waitForSelector('[aria-label="New note"]:focus')
})

test('words are quoted from the transcript, found again by their mark, and tagged quickly', async () => {
  const { page, quit } = await open()
  onTestFinished(quit)
  await openFromSidebar(page, STUDY, 'Sessions', 'Team lead interview')
  await page.waitForSelector('.qm-session .qm-composer')
  await page.locator('[role=tab] ::-p-text(Transcript)').click()

  // A double click takes a word, one with Shift whatever lies between.
  const line = await page.waitForSelector('[data-line="0"] [data-text]')
  const { x, y } = (await line!.boundingBox())!
  await page.mouse.click(x + 4, y + 10, { count: 2 })
  await page.waitForSelector('.qm-selection-bar')
  // The selection is changed by keyboard while the bar is showing and read afterwards: the quote
  // must match what is selected at the press, not the word first taken.
  await pressKeys(page, 'Shift+ArrowDown', 'Shift+ArrowUp', 'Shift+ArrowRight')
  const word = await page.evaluate(() => String(getSelection()).trim())
  await page.locator('.qm-selection-bar button').click()
  await page.keyboard.type('The first word')
  await page.keyboard.press('Enter')
  await page.locator('[data-line="0"] .qm-note-mark').click()
  await page.waitForSelector('.qm-note-open')
  expect(await page.$eval('[aria-label=Quote]', (field) => field.textContent)).toBe(word)

  // The second key comes before the first tag is saved.
  await page.keyboard.press('1')
  await page.keyboard.press('2')
  await page.keyboard.press('3')
  // The chips come in as the tags are saved, so three are waited for before the order is compared:
  // it must be that of the keys 1, 2, 3.
  await page.waitForFunction(
    () => document.querySelectorAll('.qm-note-open .qm-chip-code').length === 3,
  )
  expect(await chips(page)).toEqual(['Single sign-on', 'Invite timing', 'Experienced colleague'])

  // A double click asks, and doesn't answer.
  const press = await page.waitForSelector('.qm-note-open footer ::-p-text(Delete)')
  await press?.click({ count: 2 })
  await page.waitForSelector('.qm-note-open ::-p-text(Delete note)')

  // A code made on the way goes with its Note, however soon that is saved.
  await page.locator('[aria-label="New note"]').click()
  await page.keyboard.type('Asks around #networks')
  for (const key of ['Enter', 'Enter'] as const) await page.keyboard.press(key)
  await page.waitForSelector('.qm-note ::-p-text(networks)')
  expect(await page.$('.qm-composer .qm-chip')).toBeNull()

  // A code's name is typed to its end, blanks and all; and a sentence that begins like one is none.
  await page.keyboard.type('Nobody asked #Invite timing')
  for (const key of ['Enter', 'Enter'] as const) await page.keyboard.press(key)
  // Two codes are open at once. The last one, `#single`, is proposed first, then the one before
  // it, and the third Enter saves the Note with both tags.
  await page.keyboard.type('Both #Invite timing #single')
  for (const name of ['Single sign-on', 'Invite timing']) {
    await page.waitForSelector(`.qm-composer [aria-selected=true] ::-p-text(${name})`)
    await page.keyboard.press('Enter')
  }
  await page.keyboard.press('Enter')
  await page.keyboard.type('Came too early #invite t')
  for (const key of ['Tab', 'Enter'] as const) await page.keyboard.press(key)
  // The blank after `#invite` means that no code is taken: a single Enter saves, the words stay in
  // the text, and the number of tags is 0.
  await page.keyboard.type('Sent the first #invite ')
  await page.keyboard.press('Enter')
  const tagged = async () => {
    const { notes } = await page.evaluate(() => quillmoor.run('research', 'readNotes', 'S03'))
    return notes.map(({ text, tags }) => `${text}: ${tags.length}`)
  }
  await expect
    .poll(tagged)
    .toEqual(
      expect.arrayContaining([
        'Nobody asked: 1',
        'Both: 2',
        'Came too early: 1',
        'Sent the first #invite: 0',
      ]),
    )
})

test('a Session’s page: Select All leaves the terminal out, a new detail is typed at once, its tab has its new name', async () => {
  const { page, quit } = await open()
  onTestFinished(quit)
  await openFromSidebar(page, STUDY, 'Sessions', 'IT admin interview')
  await page.waitForSelector('.qm-session .qm-composer')
  // The terminal has to hold its text first; otherwise the check that it isn't selected would pass
  // because there was nothing to select.
  await page.waitForSelector('.xterm-accessibility-tree ::-p-text(Quillmoor Sample)')
  await pressKeys(page, 'Control+a')
  const selected = await page.evaluate(() => String(getSelection()))
  expect(selected).toContain('IT admin interview')
  expect(selected).not.toContain('Quillmoor Sample')

  await page.locator('.qm-details-press').click()
  await page.waitForSelector('[aria-label^="Detail, e.g."]:focus')
  await page.keyboard.press('Escape')

  const name = 'IT admin interview'
  const rename = (from: string, to: string) =>
    page.evaluate(
      (from, to) => quillmoor.run('research', 'renameSession', 'S02', to, from),
      from,
      to,
    )
  await rename(name, 'Administrator')
  await page.waitForSelector('main [role=tab] ::-p-text(Administrator)')
  await rename('Administrator', name)
})

test('a date corrected while it is being saved is saved as corrected', async () => {
  const file = 'studies/calls/sessions/ana/session.yaml'
  const { page, read, quit } = await open({
    '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
    'studies/calls/study.yaml': 'id: study-0123456789\nname: Calls\n',
    [file]: 'id: S01\nname: Ana\ndate: 2026-03-05\n',
  })
  onTestFinished(quit)
  await openSession(page, 'Calls', 'Ana')
  await page.focus('[aria-label=Date]')
  // The save is held until `goOn` is called. Up changes the first part of the date, Enter sends it
  // off, and Right and Up change the second part meanwhile. With the month first, 03/05 is sent as
  // 04/05 and has to end as 04/06.
  const goOn = await holdBack(page, 'setSessionDate')
  await pressKeys(page, 'ArrowUp', 'Enter', 'ArrowRight', 'ArrowUp')
  // Read from the field instead of written down, as the order of day and month depends on the
  // language.
  const typed = await page.$eval('[aria-label=Date]', (field) => (field as HTMLInputElement).value)
  await goOn()
  await expect.poll(() => read(file)).toContain(typed)

  // Many people type the year's last two digits.
  await page.evaluate(() => (document.activeElement as HTMLElement).blur())
  await page.focus('[aria-label=Date]')
  // Day and month are both 01, so their order doesn't matter. The year typed as 25 is 0025 to the
  // field and has to be saved as 2025.
  await page.keyboard.type('010125')
  await page.click('.qm-session h1')
  await expect.poll(() => read(file)).toContain('2025-01-01')
})

test('the lines follow what is heard, but never under a held mouse', async () => {
  const { page, quit } = await open()
  onTestFinished(quit)
  await page.setViewport({ width: 1440, height: 560 })
  await openFromSidebar(page, STUDY, 'Sessions', 'IT admin interview')
  await page.locator('[role=tab] ::-p-text(Transcript)').click()
  const scrolled = () => page.$eval('.qm-lines', (lines) => lines.scrollTop)
  // Sets the time without starting the video and waits until the line is marked, then one frame
  // more, in which a scroll could begin to show.
  const play = async (time: number, line: number) => {
    await page.$eval('video', (video, time) => Object.assign(video, { currentTime: time }), time)
    await page.waitForSelector(`[data-line="${line}"][aria-current]`)
    await page.evaluate(() => new Promise(requestAnimationFrame))
  }

  const words = (await (await page.waitForSelector('[data-line="0"] [data-text]'))!.boundingBox())!
  await page.mouse.move(words.x + 4, words.y + 10)
  await page.mouse.down()
  await page.mouse.move(words.x + 60, words.y + 10)
  await play(32, 4)
  expect(await scrolled()).toBe(0)
  await page.mouse.up()
  // What was selected can be quoted until it no longer is.
  await play(40, 5)
  expect(await scrolled()).toBe(0)
  await page.evaluate(() => getSelection()?.removeAllRanges())
  await play(32, 4)
  await expect.poll(scrolled).toBeGreaterThan(0)

  // Without the mouse the arrows lead from line to line.
  await page.focus('.qm-lines [tabindex="0"]')
  await page.keyboard.press('ArrowUp')
  await page.keyboard.press('Enter')
  await page.waitForSelector('[data-line="3"][aria-current]')
})

test('nothing that is being written goes with the sidebar, the tab or the window', async () => {
  const app = await startApp()
  const { page } = app
  // The second start puts its own `quit` here; the callback looks the variable up at the end, so
  // it ends the app that was started last.
  let quit = app.quit
  onTestFinished(() => quit())
  await page.locator('::-p-text(Try the sample Study)').click()
  await openSession(page, 'Why teams stall', 'IT admin interview')
  const notes = async () =>
    (await page.evaluate(() => quillmoor.run('research', 'readNotes', 'S02'))).notes.map(
      ({ text }) => text,
    )

  // The second Note is begun before the first is saved.
  await page.locator('[aria-label="New note"]').click()
  await page.keyboard.type('First')
  await page.keyboard.press('Enter')
  await page.keyboard.type('Half written #inv')
  await page.waitForSelector('[role=option] ::-p-text(Invite timing)')
  // Enter takes the code but doesn't save the Note, so from here on the box holds words and a tag
  // that aren't among the Session's Notes.
  await page.keyboard.press('Enter')
  await expect.poll(notes).toContain('First')
  const begun = (window = page) =>
    window.$eval('.qm-composer', (box) => [
      box.querySelector('textarea')?.value.trim(),
      box.querySelector('.qm-chip')?.textContent,
    ])
  const expected = ['Half written', 'Invite timing']
  await page.locator('[aria-label="Hide the sidebar"]').click()
  await page.locator('.qm-split-folded').click()
  expect(await begun()).toEqual(expected)

  await page.locator('.qm-note').click()
  await page.locator('.qm-note-open [aria-label=Note]').click()
  await page.keyboard.press('End')
  await page.keyboard.type(' and more')
  await pressKeys(page, 'Control+w')
  // Something must stand before “and more”: the addition alone would mean that the old words were
  // lost when the tab closed.
  await expect.poll(notes).toContainEqual(expect.stringMatching(/. and more$/))
  await page.locator('.qm-dock-explorer [role=treeitem] ::-p-text(IT admin interview)').click()
  await page.waitForSelector('.qm-composer .qm-chip')
  expect(await begun()).toEqual(expected)
  // Whoever goes on writes behind what is there.
  await page.focus('[aria-label="New note"]')
  await page.keyboard.type('still')
  // No blank is typed before `still`; the one expected here was left in the box where the code had
  // been typed.
  expected[0] = 'Half written still'
  expect(await begun()).toEqual(expected)

  await app.closeWindow()
  // The second app gets nothing but the home folder, so what was begun has to have been kept
  // there.
  const again = await startApp({ home: app.home })
  quit = again.quit
  await openFromSidebar(again.page, 'Sessions', 'IT admin interview')
  await again.page.waitForSelector('.qm-composer .qm-chip')
  expect(await begun(again.page)).toEqual(expected)
})

test('in a long transcript only the lines that begin and end to be current change', async () => {
  const lines = Array.from(
    { length: 5000 },
    (_, at) => `  - { start: ${at}, end: ${at + 1}, text: Line ${at + 1} of the talk }\n`,
  )
  const folder = 'studies/talks/sessions/long'
  const { page, quit } = await open({
    '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
    'studies/talks/study.yaml': 'id: study-0123456789\nname: Talks\n',
    [`${folder}/session.yaml`]:
      'id: S01\nname: A long talk\ntranscript: { file: talk.txt, original: talk.txt, format: txt }\n',
    [`${folder}/transcript.yaml`]: `timing: order\nsegments:\n${lines.join('')}`,
  })
  onTestFinished(quit)
  await openSession(page, 'Talks', 'A long talk')
  await page.waitForSelector('[data-line="0"][aria-current]')
  await page.evaluate(() => {
    const changed = new Set<string | undefined>()
    const watch = new MutationObserver((changes) => {
      for (const { target } of changes) {
        const line = (target as Element).closest<HTMLElement>('[data-line]')
        if (line) changed.add(line.dataset.line)
      }
    })
    watch.observe(document.querySelector('.qm-lines')!, { subtree: true, attributes: true })
    // Kept on the page's global object for the later call, which can't see this one's variables. A
    // Set doesn't cross over to the test, hence the copy into an array there.
    Object.assign(globalThis, { changed })
  })
  await page.locator('[data-line="7"]').click()
  await page.waitForSelector('[data-line="7"][aria-current]')
  expect(
    await page.evaluate(() => [...(globalThis as unknown as { changed: Set<string> }).changed]),
  ).toEqual(['0', '7'])

  // A Note goes on the line that was clicked, and who reads on meanwhile isn't taken back there.
  await page.keyboard.press('n')
  const top = await page.$eval('.qm-lines', async (lines) => {
    lines.scrollTo({ top: 9000, behavior: 'instant' })
    // The page's timers run in turn: longer than it waits for the second half of a double click.
    await new Promise((later) => setTimeout(later, 600))
    return lines.scrollTop
  })
  expect(top).toBeGreaterThan(8000)
  await page.keyboard.type('Here')
  await page.keyboard.press('Enter')
  await page.waitForSelector('.qm-note ::-p-text(Line 8)')

  // The browser's search finds what was said at the end too.
  await pressKeys(page, 'Control+f')
  // This is the last of the 5000, as numbers start at 0; the browser's search finds just what is
  // in the page.
  await page.waitForSelector('[data-line="4999"]')

  // Correcting goes on where one reads, and reading where one corrects.
  const isInView = async () =>
    (await page.waitForSelector('[data-line="3000"]'))?.isIntersectingViewport()
  await page.$eval('[data-line="3000"]', (line) => line.scrollIntoView())
  await page.locator('.qm-segments ::-p-text(Edit)').click()
  await page.waitForSelector('.qm-edit-line-text')
  await expect.poll(isInView).toBe(true)
  await page.locator('.qm-segments ::-p-text(Read)').click()
  await page.waitForSelector('.qm-lines')
  await expect.poll(isInView).toBe(true)
  await page.setViewport({ width: 900, height: 700 })
  await expect.poll(isInView).toBe(true)
})

test('a Session stays open and is noted when a pull brings an earlier one of the same id', async () => {
  // Both have the id S01. Ann is imported on 1 May and Eve on 2 May, so the newcomer is the
  // earlier one and Eve becomes the duplicate.
  const session = (name: string, day: number) => ({
    [`studies/calls/sessions/${name}/session.yaml`]: `id: S01\nname: ${name}\nimported: 2026-05-0${day}T10:00:00Z\n`,
    [`studies/calls/sessions/${name}/transcript.yaml`]: `segments:\n  - { start: 1, end: 5, speaker: ${name}, text: I paid twice. }\n`,
  })
  const app = await open({
    '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
    'studies/calls/study.yaml': 'id: study-0123456789\nname: Calls\n',
    ...session('Eve', 2),
  })
  onTestFinished(app.quit)
  const { page } = app
  await openSession(page, 'Calls', 'Eve')
  await page.locator('[aria-label="New note"]').click()
  await page.keyboard.type('Half ')
  // Reversed, so that session.yaml arrives last, when the transcript already lies beside it.
  for (const [path, text] of Object.entries(session('Ann', 1)).reverse())
    await app.write(path, text)

  await page.waitForSelector('.qm-session ::-p-text(Duplicate of S01)')
  await page.locator('[aria-label="New note"]').click()
  await page.keyboard.type('written')
  await page.keyboard.press('Enter')
  // Until a Note is saved there may be no such file; the empty string lets the poll go on instead
  // of failing.
  const notes = () => app.read('studies/calls/sessions/Eve/notes.yaml').catch(() => '')
  await expect.poll(notes).toContain('text: Half written')
})

test('a recording plays once it has been copied whole, also on a page that opened before', async () => {
  const folder = 'studies/calls/sessions/kim'
  const { page, root, quit } = await open({
    '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
    'studies/calls/study.yaml': 'id: study-0123456789\nname: Calls\n',
    [`${folder}/session.yaml`]: 'id: S01\nname: Kim\nrecording: { file: kim.wav, kind: audio }\n',
  })
  onTestFinished(quit)
  const seconds = 10
  const rate = 8000
  // Ten seconds of silence as WAV: a header of 44 bytes and 10 × 8000 samples of one byte, 80044
  // in all. In 8-bit sound silence is the middle value, 128, not 0.
  const sound = Buffer.alloc(44 + seconds * rate, 128)
  sound.write('RIFF\0\0\0\0WAVEfmt ', 'latin1')
  sound.writeUInt32LE(sound.length - 8, 4)
  sound.writeUInt32LE(16, 16)
  for (const [at, value] of [
    [20, 1],
    [22, 1],
    [32, 1],
    [34, 8],
  ] as const)
    sound.writeUInt16LE(value, at)
  for (const at of [24, 28]) sound.writeUInt32LE(rate, at)
  sound.write('data', 36)
  sound.writeUInt32LE(seconds * rate, 40)
  const copied = (bytes: number) =>
    writeFile(join(root, folder, 'kim.wav'), sound.subarray(0, bytes))
  const duration = (expected: number) =>
    page.waitForFunction(
      (expected) => document.querySelector('video')?.duration === expected,
      {},
      expected,
    )

  await copied(20)
  await openFromSidebar(page, 'Calls', 'Sessions', 'Kim')
  await page.waitForSelector("::-p-text(This recording can't be played in the app)")
  // The header already promises 80000 bytes of sound, but 32000 are there, after a first try that
  // broke off within the header. The player has to show 4 seconds.
  await copied(44 + 4 * rate)
  await duration(4)
  await page.$eval('video', (video) => {
    video.currentTime = 3
  })
  await copied(sound.length)
  await duration(seconds)
  // The longer file takes the place of the shorter one, and the listener's position at 3 seconds
  // has to outlast that.
  expect(await page.$eval('video', (video) => video.currentTime)).toBe(3)
})

test.each(
  EDITORS.filter(({ file }) => /\/sessions\/.*(?:summary\.md|transcript\.yaml)$/.test(file)),
)(
  'while $name is written its Study gets another name, and the page goes at once',
  async ({ open: target, begin = [], field, file }) => {
    const app = await open(files)
    onTestFinished(app.quit)
    const { page } = app
    await openAsAgent(page, target)
    for (const step of begin) await page.locator(`.qm-view ${step}`).click()
    await page.locator(`.qm-view ${field}`).click()
    await page.keyboard.type('mine ')
    // The Study's folder moves from trips to travels while the words may still be unsaved, and the
    // reload follows with no pause. They have to turn up under the new path.
    await page.evaluate(() =>
      quillmoor.run('research', 'renameStudy', 'study-0123456789', 'Travels', 'Trips'),
    )
    await page.reload()
    await expect.poll(() => app.read(file.replace('trips', 'travels'))).toContain('mine')
  },
)

test('a quick hand notes what it meant', async () => {
  const { page, quit } = await open()
  onTestFinished(quit)
  await page.setViewport({ width: 1440, height: 800 })
  await openSession(page, STUDY, 'IT admin interview')
  const view = '.qm-view:not([hidden])'
  const boxOf = async (selector: string) =>
    (await (await page.waitForSelector(`${view} ${selector}`))!.boundingBox())!

  // Let go further on than the lane last saw it.
  const lane = await boxOf('.qm-lane')
  const at = (part: number) => ({ x: lane.x + lane.width * part, y: lane.y + lane.height - 2 })
  await page.mouse.move(at(0.2).x, at(0.2).y)
  await page.mouse.down()
  await page.mouse.move(at(0.4).x, at(0.4).y)
  const devtools = await page.createCDPSession()
  // Puppeteer's mouse lets go where it last moved to, so the release at 80 % is sent directly. A
  // recording of some 52 seconds gives 10.4 and 41.6, shown as 0:10–0:41; the place last seen, 40
  // %, would give 0:20.
  await devtools.send('Input.dispatchMouseEvent', {
    ...at(0.8),
    type: 'mouseReleased',
    button: 'left',
  })
  // Puppeteer still takes the button for pressed; this brings its own record in line before the
  // next click.
  await page.mouse.up()
  await page.waitForSelector('.qm-composer ::-p-text(0:10–0:41)')

  // The end is typed before the start is saved.
  await page.click(`${view} .qm-notes-pane .qm-note`)
  // Both times are changed while saving is held. The second change must build on the first and not
  // on the Note as last saved, or the start would fall back; so 2 and 9 are expected together.
  const letGo = await holdBack(page, 'updateNote')
  for (const [label, time] of [
    ['Start', '0:02'],
    ['End', '0:09'],
  ] as const) {
    await page.locator(`${view} .qm-note-times [aria-label=${label}]`).click({ count: 3 })
    await page.keyboard.type(time)
    await page.keyboard.press('Tab')
  }
  await letGo()
  const anchor = () =>
    page.evaluate(
      async () => (await quillmoor.run('research', 'readNotes', 'S02')).notes[0]?.anchor,
    )
  await expect.poll(anchor).toMatchObject({ start: 2, end: 9 })

  // The line plays, and stays where it is for the next press; a drag may begin beside its first letter.
  await page.locator(`${view} [role=tab] ::-p-text(Transcript)`).click()
  const words = await boxOf('[data-line="2"] [data-text]')
  await page.mouse.click(words.x + 40, words.y + 10)
  await page.waitForSelector('[data-line="2"][aria-current]')
  await page.evaluate(() => new Promise(requestAnimationFrame))
  // Compared to the pixel, one frame after the line is marked. The mouse steps below use the same
  // numbers again and rely on this.
  expect(await boxOf('[data-line="2"] [data-text]')).toEqual(words)
  // Begins five pixels left of the text and moves in three steps, so that the page sees a drag and
  // not one jump. The first letter must be in the selection all the same.
  await page.mouse.move(words.x - 5, words.y + 10)
  await page.mouse.down()
  await page.mouse.move(words.x + 90, words.y + 10, { steps: 3 })
  await page.mouse.up()
  expect(await page.evaluate(() => `${getSelection()}`)).toMatch(/^How did/)

  await page.mouse.click(words.x + 10, words.y + 10, { count: 2 })
  await page.keyboard.press('h')
  await page.waitForSelector('.qm-composer ::-p-text(“How”)')
})

test('words in a summary stay with their interview when a teammate’s gets its number', async () => {
  const [summary] = EDITORS.filter(
    ({ file }) => file.endsWith('/summary.md') && /sessions/.test(file),
  )
  const { open: target, begin = [], field, file } = summary!
  const record = file.replace('summary.md', 'session.yaml')
  const imported = `${files[record]}\nimported: 2026-05-02T10:00:00.000Z\n`
  const app = await open({ ...files, [record]: imported })
  onTestFinished(app.quit)
  const { page } = app
  await openAsAgent(page, target)
  for (const step of begin) await page.locator(`.qm-view ${step}`).click()
  await page.locator(`.qm-view ${field}`).click()
  await page.keyboard.type('mine ')

  const theirs = 'studies/trips/sessions/theirs'
  await app.write(`${theirs}/summary.md`, '- Theirs\n')
  await app.write(
    `${theirs}/session.yaml`,
    'id: S01\nname: Theirs\nimported: 2026-05-01T10:00:00.000Z\n',
  )
  const isOther = () =>
    page.evaluate(async () => (await quillmoor.run('research', 'readSession', 'S01')).name)
  // Theirs was imported on 1 May, a day before the one being written in, and so gets S01. Typing
  // goes on once that number is known to mean the other interview; earlier the test would prove
  // nothing.
  await expect.poll(isOther).toBe('Theirs')
  await page.keyboard.type('too ', { delay: 200 })
  await page.evaluate(() => (document.activeElement as HTMLElement).blur())
  // A save that went by S01 alone would land in the other summary, so both are read: this one has
  // the words from before and after the change, theirs is the same to the last character.
  await expect.poll(() => app.read(file)).toContain('mine too')
  expect(await app.read(`${theirs}/summary.md`)).toBe('- Theirs\n')
})
