/*
 * Drives one running app through its page and checks what a press of Undo takes back: typed text,
 * saved changes or whole Studies. The tests share the app started in `beforeAll`, so Studies, tabs
 * and History entries left by one are still there for the next. Most make changes with keys,
 * clicks or `quillmoor.run`, press Control+z, and then poll the page or the files on disk, since
 * the effect comes some time after the key. Where the order of steps is the point, `holdBack` is
 * set up first, and the function it gives is called only once the steps in between are done.
 */
import { existsSync } from 'node:fs'
import { copyFile, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { EDITORS, files } from './editors'
import { holdBack, openAsAgent, pressKeys, type RunningApp, startApp, typeAtOnce } from './harness'

let app: RunningApp
beforeAll(async () => {
  app = await startApp({ files })
  await app.page.setViewport({ width: 1440, height: 900 })
  await app.page.waitForSelector('[role=treeitem] ::-p-text(Trips)')
  // The terminal has the keyboard at first: there, Undo is its program's.
  await app.page.waitForSelector('.xterm textarea:focus')
  await pressKeys(app.page, 'Control+`')
  // The key press may return before the focus has moved. `closest` looks upwards from the focused
  // element, so this ends once the focus is outside the terminal.
  await app.page.waitForFunction(() => !document.activeElement?.closest('.xterm'))
})
// If the start fails, `app` is still unset here, hence the `?.`.
afterAll(() => app?.quit())

/**
 * Gives what `openAsAgent` opens: `view('brand', 'acme')` becomes the id `research.brand` with the
 * ref `acme` and the title `brand`.
 */
const view = (id: string, ref: string) => ({ view: { id: `research.${id}`, ref, title: id } })

test('Undo takes back what was typed last in the field with the keyboard, and nothing else', async () => {
  const { page } = app
  await openAsAgent(page, view('brand', 'acme'))
  const [cover, footer] = ['[aria-label="Cover line"] input', '[aria-label=Footer] input']
  // Reads both values in a fixed order, cover line first, so that one comparison also shows that
  // the other field was left alone.
  const both = () =>
    Promise.all(
      [cover, footer].map((each) =>
        page.$eval(each, (field) => `${'value' in field && field.value}`),
      ),
    )
  // A click may put the caret anywhere in the text. End moves it behind the last character, so
  // that the words are appended: "For the whole team" becomes "For the whole team here".
  const typeIn = async (field: string, text: string) => {
    await page.locator(field).click()
    await page.keyboard.press('End')
    await typeAtOnce(page, text)
  }
  await typeIn(cover, ' here')
  await typeIn(footer, ' yet')
  // The footer was typed in last, but the cover line has the keyboard now. So " here" must go and
  // " yet" must stay.
  await page.focus(cover)
  await pressKeys(page, 'Control+z')
  expect(await both()).toEqual(['For the whole team', 'Not for customers yet'])
  // With nothing typed left in this field, two more presses must change neither field.
  await pressKeys(page, 'Control+z', 'Control+z')
  expect(await both()).toEqual(['For the whole team', 'Not for customers yet'])
  await pressKeys(page, 'Control+Shift+Z')
  expect(await both()).toEqual(['For the whole team here', 'Not for customers yet'])

  // What others wrote into it meanwhile stays.
  await page.focus(footer)
  const brand = 'reports/brands/acme.yaml'
  // The `s` flag lets the dot match line breaks, so other lines may stand between the two. Both
  // texts must be in the file before it is read and written back below, or that write would drop
  // what wasn't saved yet.
  await expect.poll(() => app.read(brand)).toMatch(/whole team here\n.*customers yet\n/s)
  await app.write(brand, (await app.read(brand)).replace('For the', 'Made for the'))
  await expect.poll(both).toEqual(['Made for the whole team here', 'Not for customers yet'])
  await page.focus(cover)
  // The start of the line came from the file and its end from the keyboard. Undo must cut out "
  // here" alone: putting back the whole earlier value would lose "Made".
  await pressKeys(page, 'Control+z')
  expect(await both()).toEqual(['Made for the whole team', 'Not for customers yet'])
  await page.focus(footer)
  await expect.poll(() => app.read(brand)).toMatch(/Made for the whole team\n/)
})

test('Edit › Undo takes back what was typed in an editor whose button has the keyboard', async () => {
  const { page } = app
  await openAsAgent(page, view('synthesis', 'studies/trips'))
  await page.locator('.qm-takeaway ::-p-text(Edit)').click()
  // The element itself is kept, because the selector with `:focus` no longer matches once Tab has
  // moved on.
  const field = await page.waitForSelector('.qm-takeaway textarea:focus')
  await typeAtOnce(page, ' Typed last.')
  // Takes the keyboard out of the text but leaves the editor open, so Undo can't simply go by the
  // focused field.
  await page.keyboard.press('Tab')
  await page.locator('.qm-menu-bar ::-p-text(Edit)').click()
  await page.locator('.qm-menu ::-p-text(Undo)').click()
  await expect
    .poll(() => field!.evaluate((each) => 'value' in each && each.value))
    .toBe('People wait too long.')
})

test('Undo brings back what was given up with Escape, and nothing older in its stead', async () => {
  const { page } = app
  // A change that Undo could wrongly fall back on. If a press below reached it, the number of
  // entries in the History would no longer be what it was before the loop.
  await page.evaluate(() => quillmoor.run('research', 'createStudy', 'Older'))
  const changes = () => page.evaluate(async () => (await quillmoor.history.list()).length)
  const before = await changes()
  for (const { name, open, begin = [], field, file } of EDITORS) {
    // A form that is cancelled there is forgotten.
    if (file.startsWith('codebook/')) continue
    await openAsAgent(page, open)
    // Pages of other tabs can be in the document too, but hidden, so the clicks are limited to the
    // page that shows.
    for (const each of begin) await page.locator(`.qm-view:not([hidden]) ${each}`).click()
    await page.locator(field).click()
    await typeAtOnce(page, 'Given up')
    await page.keyboard.press('Escape')
    // Escape has worked once the field is gone or has lost the focus. The page is left only after
    // that.
    const isTypedIn = () => page.$(`${field}:focus`)
    await expect.poll(isTypedIn, { message: name }).toBeNull()
    // From another tab, too, it is at its place again.
    await openAsAgent(page, view('codebook', 'codebook'))
    await page.waitForSelector('.qm-view:not([hidden]) ::-p-text(Mood of people)')
    await pressKeys(page, 'Control+z')
    const shown = () => page.waitForSelector(field, { visible: true })
    // Looks the field up anew at each poll, since the editor that comes back needn't be the same
    // element. The text may stand beside what the field held before, hence `toContain` below.
    const typed = async () => (await shown())?.evaluate((each) => 'value' in each && each.value)
    await expect.poll(typed, { message: name }).toContain('Given up')
    // Gives the text up once more, so that this editor isn't left open for the next round.
    await page.keyboard.press('Escape')
  }
  expect(await changes()).toBe(before)
})

test('With a Study whose making is undone, its pages close', async () => {
  const { page, root } = app
  const tabs = () => page.$$eval('.qm-tabs [role=tab]', (all) => all.map((tab) => tab.textContent))
  await openAsAgent(page, view('synthesis', 'studies/trips'))
  await page.waitForSelector('.qm-takeaway')
  // Earlier tests have left tabs open, so the expected lists are built on those instead of being
  // written out.
  const others = await tabs()
  await page.locator('.qm-menu-bar ::-p-text(File)').click()
  await page.locator('.qm-menu ::-p-text(New Study…)').click()
  await page.waitForSelector('dialog input:focus')
  await page.keyboard.type('A slip')
  await page.keyboard.press('Enter')
  // Opens a second page of the same Study, to see that both tabs close and not just the one in
  // front.
  await page.locator('.qm-overview-links ::-p-text(Synthesis)').click()
  await expect.poll(tabs).toEqual([...others, 'A slip', 'A slip · Synthesis'])
  await pressKeys(page, 'Control+z')
  await expect.poll(tabs).toEqual(others)
  // Done again, it is the latest change once more.
  await page.evaluate(async () => {
    // An undo is itself an entry in the History, with `undoes` set. Undoing that entry makes the
    // Study again.
    const undoing = (await quillmoor.history.list()).find(({ undoes }) => undoes)
    await quillmoor.history.undo(undoing!.id)
  })
  expect(existsSync(join(root, 'studies/a-slip'))).toBe(true)
  // Puts the keyboard on no field, so that Control+z is about the latest change and not about
  // typed text.
  await page.locator('.qm-view:not([hidden]) h1').click()
  await pressKeys(page, 'Control+z')
  await expect.poll(() => existsSync(join(root, 'studies/a-slip'))).toBe(false)
  await page.waitForSelector('::-p-text(Undid “Create study”)')
})

test('Undo pressed twice leaves alone what is done before the second one begins', async () => {
  const { page, root } = app
  const create = (name: string) =>
    page.evaluate((name) => quillmoor.run('research', 'createStudy', name), name)
  for (const name of ['One', 'Two']) await create(name)
  await openAsAgent(page, view('synthesis', 'studies/trips'))
  await page.locator('.qm-view:not([hidden]) h1').click()
  // Must be in place before the keys are pressed, so that the first undo is still under way when
  // the second press comes.
  const letGo = await holdBack(page, 'history:undo')
  await pressKeys(page, 'Control+z', 'Control+z')
  // Gives both presses time to arrive before "Three" is made. Made earlier, it would rightly be
  // the latest change.
  await new Promise((next) => setTimeout(next, 100))
  await create('Three')
  await letGo()
  const isThere = () =>
    ['one', 'two', 'three'].map((each) => existsSync(join(root, 'studies', each)))
  // The two presses take "Two" and then "One". If the second chose its change only when its turn
  // came, it would take "Three" instead.
  await expect.poll(isThere).toEqual([false, false, true])
})

test('Undo takes back what is still being saved, and not the change before', async () => {
  const { page } = app
  // Was finished before the edit below. An Undo that knew only finished changes would take this
  // one.
  const older = await page.evaluate(() => quillmoor.run('research', 'createStudy', 'Before'))
  await openAsAgent(page, view('synthesis', 'studies/trips'))
  await page.locator('[data-finding=f-0000000001] ::-p-text(Edit)').click()
  await page.locator('.qm-finding-editor [aria-label=Headline]').click()
  await typeAtOnce(page, 'A slip: ')
  // Holds the save that Done sets off, so that Control+z comes before it is through.
  const letGo = await holdBack(page, 'updateFinding')
  await page.locator('.qm-finding-editor ::-p-text(Done)').click()
  // With a field focused, Control+z would be about its text and not about the saved change.
  await page.evaluate(
    () => document.activeElement instanceof HTMLElement && document.activeElement.blur(),
  )
  await pressKeys(page, 'Control+z')
  await letGo()
  await page.waitForSelector('::-p-text(Undid “Update finding”)')
  expect(await app.read('studies/trips/synthesis/findings/f-0000000001.md')).not.toContain('slip')
  // The headline alone went back; the Study made before it is still there.
  expect(existsSync(join(app.root, older.path))).toBe(true)
})

test('Undo leaves alone what is done while it waits for something that takes long', async () => {
  const { page, root } = app
  const create = (name: string) =>
    page.evaluate((name) => quillmoor.run('research', 'createStudy', name), name)
  await create('Until then')
  const letGo = await holdBack(page, 'markSummaryCurrent')
  // `void` keeps `evaluate` from waiting for the result. It can't come before `letGo`, which is
  // called at the very end, so waiting here would block the test.
  await page.evaluate(() => void quillmoor.run('research', 'markSummaryCurrent', 'S01'))
  await pressKeys(page, 'Control+z')
  await new Promise((next) => setTimeout(next, 100))
  await create('Meanwhile')
  const isThere = () =>
    ['until-then', 'meanwhile'].map((each) => existsSync(join(root, 'studies', each)))
  // Polled before `letGo`, so Undo must stop waiting at some point and go on by itself. It then
  // takes "Until then", the latest change when the key was pressed, although "Meanwhile" is newer
  // by that time.
  await expect.poll(isThere).toEqual([false, true])
  await letGo()
})

test('Undo says that a Study is in the Trash, and then goes on with what was changed elsewhere', async () => {
  const { page, root } = app
  await page.evaluate(() => quillmoor.run('research', 'createStudy', 'Elsewhere'))
  await page.evaluate(() => quillmoor.run('research', 'createStudy', 'Thrown away'))
  await pressKeys(page, 'Control+5')
  await page.locator('.qm-tree [data-path=studies]').click()
  await page.locator('.qm-tree [data-path="studies/thrown-away"]').click({ button: 'right' })
  await page.locator('.qm-menu ::-p-text(Move to Trash…)').click()
  await page.locator('dialog button ::-p-text(Move to Trash)').click()
  await expect.poll(() => existsSync(join(root, 'studies/thrown-away'))).toBe(false)
  // The same name again, now that the folder is gone. The History thus has two makings of
  // `studies/thrown-away`, with the move to the Trash between them.
  await page.evaluate(() => quillmoor.run('research', 'createStudy', 'Thrown away'))
  // Takes back the second making, which is the latest change.
  await pressKeys(page, 'Control+z')
  await expect.poll(() => existsSync(join(root, 'studies/thrown-away'))).toBe(false)
  // Comes to the first making, whose folder is in the Trash. The press gives a message and changes
  // nothing, so "Elsewhere" is still there after it.
  await pressKeys(page, 'Control+z')
  await page.waitForSelector('::-p-text(“thrown-away” went to the Trash: put it back from there.)')
  expect(existsSync(join(root, 'studies/elsewhere'))).toBe(true)
  // The entry that couldn't be undone doesn't block the way: this press goes on to the making of
  // "Elsewhere".
  await pressKeys(page, 'Control+z')
  await expect.poll(() => existsSync(join(root, 'studies/elsewhere'))).toBe(false)
  expect(existsSync(join(root, 'studies/thrown-away'))).toBe(false)
})

test('Undo says that a Study was deleted in the Finder, and then goes on with what was changed elsewhere', async () => {
  const { page, root, home } = app
  const plan = (study: string) => `studies/${study}/plan.md`
  // The order matters: "far" is edited last, so the first Undo below is about it.
  for (const study of ['near', 'far']) {
    // Written straight to disk; the edits through `editFile` are what Undo is to take back.
    await app.write(`studies/${study}/study.yaml`, `name: ${study}\n`)
    await app.write(plan(study), 'old')
    await page.evaluate((path) => quillmoor.workspace.editFile(path, 'new', null), plan(study))
  }
  // Moves the folder away without the app, as the Finder would.
  await rename(join(root, 'studies/far'), join(home, 'far'))
  await pressKeys(page, 'Control+z')
  await page.waitForSelector("::-p-text(studies/far, which isn't there any more)")
  // The press that gives the message must not also undo the next change, so "near" still has the
  // new text.
  expect(await app.read(plan('near'))).toBe('new')
  await pressKeys(page, 'Control+z')
  await expect.poll(() => app.read(plan('near'))).toBe('old')
  // The folder comes back under another name. Undo must find it there and put the old text into
  // `farther`, without making `far` again.
  await rename(join(home, 'far'), join(root, 'studies/farther'))
  await pressKeys(page, 'Control+z')
  await expect.poll(() => app.read(plan('farther'))).toBe('old')
  expect(existsSync(join(root, 'studies/far'))).toBe(false)
})

test('a half-written Note whose page is closed comes up again, also without its Session', async () => {
  const { page, root } = app
  const name = '.qm-view:not([hidden]) h1 ::-p-text(Ana)'
  const type = async (words: string) => {
    await openAsAgent(page, view('session', 'S01'))
    await page.waitForSelector(name)
    await page.locator('.qm-view:not([hidden]) .qm-composer textarea').click()
    await page.keyboard.type(words)
    await pressKeys(page, 'Control+w')
    // Opened again before that, the page would close behind it.
    await page.waitForSelector(name, { hidden: true })
  }
  // Two visits, one text: the second can only end in "Half a thought" if the first half was kept
  // when the page closed.
  await type('Half a')
  await type(' thought')
  // With the Session's folder gone there is no page left for the Note, so its text must come up in
  // a notice.
  await rm(join(root, 'studies/trips/sessions/ana'), { recursive: true })
  await page.waitForSelector('.qm-notice ::-p-text(“Half a thought”)')
})

test('a Note half written in an import that is undone is there again once that is done again', async () => {
  const { page, home } = app
  const source = join(home, 'Call.vtt')
  await writeFile(source, 'WEBVTT\n\n00:01.000 --> 00:02.000\n<v Kim>I left\n')
  const input = { study: 'studies/trips', source }
  const { id } = await page.evaluate(
    (given) => quillmoor.run('research', 'importSession', given),
    input,
  )
  const box = '.qm-view:not([hidden]) .qm-composer textarea'
  await openAsAgent(page, view('session', id))
  await page.locator(box).click()
  await page.keyboard.type('Half a call')
  // Takes the keyboard out of the Note. Otherwise Control+z would be about the typed words and not
  // about the import.
  await page.locator('.qm-view:not([hidden]) h1').click()
  await pressKeys(page, 'Control+z')
  await page.waitForSelector('.qm-notice ::-p-text(“Half a call”)')
  // The app may have kept something up since.
  await page.evaluate(async () => {
    // Earlier tests have left undos in the History as well, so this counts on the newest standing
    // first in the list.
    const undoing = (await quillmoor.history.list()).find(({ undoes }) => undoes)
    await quillmoor.history.undo(undoing!.id)
  })
  // Once the Session is back the notice must go, as the text has its place in the composer again.
  await page.waitForFunction(() => !document.body.textContent.includes('Half a call'))
  await openAsAgent(page, view('session', id))
  const typed = () => page.$eval(box, (field) => 'value' in field && field.value)
  await expect.poll(typed).toBe('Half a call')
})

test('Undo asks before it takes the last copy of a recording', async () => {
  const { page, home, root } = app
  const source = join(home, 'Wrong.mp4')
  await copyFile(new URL('../resources/sample/team-lead.mp4', import.meta.url), source)
  const input = { study: 'studies/trips', source, mode: 'copy', transcribe: false } as const
  await page.evaluate((given) => quillmoor.run('research', 'importSession', given), input)
  // With the source removed, the copy in the Session's folder is the last one, which is what makes
  // Undo ask.
  await rm(source)
  const folder = join(root, 'studies/trips/sessions/wrong')
  await page.locator('.qm-menu-bar ::-p-text(Edit)').click()
  await page.locator('.qm-menu ::-p-text(Undo)').click()
  await page.waitForSelector('dialog ::-p-text(recording.mp4)')
  // While the dialog asks, nothing has been removed yet.
  expect(existsSync(folder)).toBe(true)
  await page.locator('dialog ::-p-text(Undo anyway)').click()
  // The message is awaited first, so that the folder can then be checked without polling.
  await page.waitForSelector('::-p-text(Only the History has recording.mp4 now, for 30 days)')
  expect(existsSync(folder)).toBe(false)
})
