/*
 * Drops files on the window and follows them through the import dialogs into a Study, checking the
 * files written, the tabs and the status bar. The tests differ in what comes between: a file that
 * can't be read, somebody typing, a dialog already closed, an undo. For the cases that depend on
 * timing, `holdBack` stops one named call of the app, and the function it gives lets that call go
 * on. It must be set before the step that makes the call. Each test opens its own Workspace and
 * quits it when it is finished.
 */
import { mkdir, readdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { dropFiles, fill, holdBack, openFromSidebar, pressKeys, sharedApp } from './harness'

const open = sharedApp()

const CALLS = {
  '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
  'studies/calls/study.yaml': 'id: study-0123456789\nname: Calls\n',
}

/**
 * One file for each case: a plan, a transcript and field notes, and a .docx that is plain text
 * inside, so its import fails.
 */
const OLD_PROJECT = {
  'research-plan.md':
    '# Research plan\n\n## Research questions\n\n- Where do teams stop?\n- What brings them back?\n',
  'call with Ben.vtt': 'WEBVTT\n\n00:01.000 --> 00:02.000\n<v Ben>Hello there\n',
  'field notes.md': '# Two days at the clinic\n\nThe setup list hangs on the fridge.\n',
  'broken.docx': 'not a Word file',
}

test('the files of an old project become what each is, and one that fails can be retried', async () => {
  const app = await open(CALLS)
  onTestFinished(app.quit)
  const { page, home, read } = app
  const folder = join(home, 'old')
  await mkdir(folder)
  for (const [name, text] of Object.entries(OLD_PROJECT)) await writeFile(join(folder, name), text)
  await page.waitForSelector('::-p-text(Calls)')

  await dropFiles(page, folder)
  await page.waitForSelector('.qm-dropped ::-p-text(Import 4 files)')
  await app.picture('drop')
  await page.locator('.qm-dropped [type=submit]').click()
  // Appears because broken.docx failed. The other three files are in by then, which the check of
  // the plan below relies on.
  await page.locator('.qm-dropped ::-p-text(Retry the rest)').wait()
  await app.picture('drop-failed')
  // The plan may lie under its old name or as plan.md. Either will do, as long as its questions
  // are in it.
  expect(
    await read('studies/calls/plan/research-plan.md').catch(() =>
      read('studies/calls/plan/plan.md'),
    ),
  ).toContain('Where do teams stop?')
  // With the failed file set to be skipped, nothing is left to retry and the dialog can be closed.
  await page.select('[aria-label="Type of broken.docx"]', 'skip')
  await page.locator('.qm-dropped ::-p-text(Close)').click()
  await page.waitForSelector('.qm-dropped', { hidden: true })
  await page.waitForSelector('.qm-dock-explorer ::-p-text(Calls)')

  // A text dropped where one types is imported too, not typed.
  await openFromSidebar(page, 'Calls', 'Plan')
  await page.waitForSelector('.cm-content ::-p-text(Where do teams stop?)')
  await dropFiles(page, join(folder, 'field notes.md'))
  await page.waitForSelector('dialog ::-p-text(field notes.md)')
  // "fridge" stands in the dropped notes and not in the plan, so finding it here would mean that
  // the text went into the editor.
  expect(await page.$eval('.cm-content', (text) => text.textContent)).not.toContain('fridge')
})

test('a document is added with its kind, and opens', async () => {
  const app = await open(CALLS)
  onTestFinished(app.quit)
  const { page, home } = app
  // The date in the name is part of the test: the form should offer it as the date of the
  // document.
  const talk = join(home, 'interview 2024-03-05.txt')
  await writeFile(
    talk,
    Array.from(
      { length: 12 },
      (_, turn) => `${turn % 2 ? 'Ben' : 'Ana'}  0:${10 + turn}\nThe list hangs on the fridge.\n`,
    ).join('\n'),
  )
  await page.waitForSelector('::-p-text(Calls)')

  // It reads like a transcript, but the researcher knows better.
  await dropFiles(page, talk)
  // The dialog grows once the file has been read.
  await page.waitForSelector('.qm-import ::-p-text(2 speakers)')
  await app.picture('drop-one')
  await page.locator('.qm-import ::-p-text(Add as a document instead)').click()
  // The select is found by one of its options, since the form has other fields around it.
  const kind = 'form select:has(> option[value="diary-entry"])'
  await page.waitForSelector(kind)
  // Chosen while the file is still being read, it stays.
  await page.select(kind, 'diary-entry')
  // The date is filled in from the file's name. Waiting for it comes after the choice of kind, so
  // a late answer has had its chance to overwrite that choice.
  await page.waitForSelector('.qm-import [type=date][value="2024-03-05"]')
  await app.picture('add-document')
  await page.locator('.qm-import [type=submit]').click()
  await page.waitForSelector('.qm-view:not([hidden]) ::-p-text(The list hangs on the fridge.)')
})

test('whoever fills in a field while the file is still being read goes on there', async () => {
  const app = await open(CALLS)
  onTestFinished(app.quit)
  const { page, home } = app
  const file = join(home, 'handbook.txt')
  await writeFile(file, 'Ana: Hello there\n'.repeat(9))
  await page.waitForSelector('::-p-text(Calls)')
  await dropFiles(page, file)
  // Set before the press that switches to the document form, because that is where the file is
  // probed.
  const goOn = await holdBack(page, 'probeSource')
  await page.locator('.qm-import ::-p-text(Add as a document instead)').click()
  await page.select('.qm-import select:has([value="plan"])', 'stakeholder-notes')
  await page.locator('.qm-import [placeholder^="e.g. Head"]').click()
  await page.keyboard.type('Head ')
  await goOn()
  // The button is enabled once the probe has answered. The rest is typed only then, without
  // another click, so it arrives in the field only if that kept the focus.
  await page.waitForSelector('.qm-import [type=submit]:enabled')
  await page.keyboard.type('of Sales')
  const fields = () => page.$$eval('.qm-import input', (all) => all.map(({ value }) => value))
  // The title comes from the file's name. "Head of Sales" was typed in two halves, one before and
  // one after the answer, and both must be there.
  expect(await fields()).toEqual(['handbook', 'Head of Sales'])
})

test('an import that is refused after its dialog has closed says so', async () => {
  const app = await open(CALLS)
  onTestFinished(app.quit)
  const { page, home } = app
  const talk = join(home, 'recorder.vtt')
  await writeFile(talk, 'WEBVTT\n\n00:01.000 --> 00:02.000\n<v Ben>Hello there\n')
  await page.waitForSelector('::-p-text(Calls)')
  await dropFiles(page, talk)
  const goOn = await holdBack(page, 'importSession')
  await page.locator('.qm-import [type=submit]').click()
  await page.waitForSelector('.qm-import', { hidden: true })
  // The file has to be gone before the import goes on. The dialog is closed by now, so the failure
  // can't be shown there.
  await rm(talk)
  await goOn()
  await page.waitForSelector('.qm-status-bar [role=alert] ::-p-text(recorder.vtt)')
})

test('a document that is in at last leaves the page to whoever writes there', async () => {
  const app = await open({
    ...CALLS,
    'studies/calls/sessions/ana/session.yaml': 'id: S01\nname: Ana\n',
  })
  onTestFinished(app.quit)
  const { page, home } = app
  const file = join(home, 'handbook.txt')
  await writeFile(file, 'Ana: Hello there\n'.repeat(9))
  await openFromSidebar(page, 'Calls', 'Sessions', 'Ana')
  await page.waitForSelector('.qm-session .qm-composer')
  await dropFiles(page, file)
  await page.locator('.qm-import ::-p-text(Add as a document instead)').click()
  await page.waitForSelector('.qm-import ::-p-text(Add document)')
  // Another call than for a transcript: a file added as a document goes through importSource, one
  // added as a Session through importSession.
  const goOn = await holdBack(page, 'importSource')
  await page.locator('.qm-import [type=submit]').click()
  await page.waitForSelector('.qm-import', { hidden: true })
  await page.locator('[aria-label="New note"]').click()
  await page.keyboard.type('Half a ')
  await goOn()
  await page.waitForSelector('.qm-status-bar ::-p-text(Added 1 file to Calls)')
  await page.keyboard.type('word')
  // Read from whatever has the focus. If the new document had opened its page, "word" would have
  // gone elsewhere.
  expect(await page.$eval(':focus', (field) => (field as HTMLTextAreaElement).value)).toBe(
    'Half a word',
  )

  // Whoever imports from there, and waits, isn't writing, though the dialog gives the keyboard back.
  await dropFiles(page, file)
  await page.waitForSelector('.qm-import [type=submit]:enabled')
  const comeIn = await holdBack(page, 'importSession')
  await page.keyboard.press('Enter')
  await page.waitForSelector('.qm-import', { hidden: true })
  await page.waitForSelector('.qm-composer :focus')
  // Pressing a key that types nothing must not count as writing. The focus is back in the
  // composer, yet the new Session may still open its page.
  await page.keyboard.press('Meta')
  await comeIn()
  await page.waitForSelector('.qm-session h1 ::-p-text(handbook)')
})

test('a plan that is in at last closes no dialog but its own', async () => {
  const app = await open(CALLS)
  onTestFinished(app.quit)
  const { page, home } = app
  const file = join(home, 'words.txt')
  await writeFile(file, 'Ana: Hello there\n'.repeat(9))
  await openFromSidebar(page, 'Calls')
  const addDocument = async () => {
    await dropFiles(page, file)
    await page.locator('.qm-import ::-p-text(Add as a document instead)').click()
    await page.waitForSelector('.qm-import [type=submit]:enabled')
  }
  await addDocument()
  // Choosing the kind "plan" sends the file through importPlanDoc. Escape then closes the dialog
  // while that call is still held back.
  const goOn = await holdBack(page, 'importPlanDoc')
  await page.select('.qm-import label:last-of-type select', 'plan')
  await page.locator('.qm-import [type=submit]').click()
  await page.keyboard.press('Escape')
  await page.waitForSelector('.qm-import', { hidden: true })
  await addDocument()
  await fill(page, '.qm-import input', 'Next')
  // The first import ends while the second dialog is open. The status bar tells when it is done,
  // so the check after it can't come too early.
  await goOn()
  await page.waitForSelector('.qm-status-bar ::-p-text(Added 1 file to Calls)')
  expect(await page.$eval('.qm-import input', (field) => field.value)).toBe('Next')
})

test('a folder that turned up is sorted into a new Study, its tables one by one', async () => {
  const app = await open({ '.quillmoor/workspace.json': '{"id":"ws-1","format":1}' })
  onTestFinished(app.quit)
  const { page, root, read } = app
  await page.waitForSelector('.qm-terminal-tab')
  const table = 'Q1,Q2\nYes,No\nNo,No\n'
  // Two tables with the same content, so that one can be cancelled and the other imported in a
  // single run.
  const files = { 'field notes.md': '# The fridge\n', 'a.csv': table, 'b.csv': table }
  for (const [name, text] of Object.entries(files)) await app.write(`Wave one/${name}`, text)

  await page.locator('.qm-status-bar ::-p-text(Sort into a Study…)').click()
  await page.waitForSelector('.qm-dropped ::-p-text(Name of the new Study)')
  // Typed at once, it takes the place of the folder's name.
  await page.keyboard.type('Fridge visits')
  for (const name of ['a.csv', 'b.csv'])
    await page.select(`[aria-label="Type of ${name}"]`, 'survey')
  await app.picture('sort-arrival')
  await page.locator('.qm-dropped [type=submit]').click()

  // While a table is read, its dialog still grows.
  await page.waitForSelector('.qm-survey-import:has([type=submit]) ::-p-text(a.csv)')
  // Cancelling one table skips that table alone: the dialog for b.csv comes next.
  await page.locator('.qm-survey-import ::-p-text(Cancel)').click()
  await page.waitForSelector('.qm-survey-import:has([type=submit]) ::-p-text(b.csv)')
  await app.picture('sort-table')
  await page.locator('.qm-survey-import [type=submit]').click()
  // Two of the three files: the field notes and b.csv. The cancelled a.csv isn't counted.
  await page.waitForSelector('.qm-status-bar ::-p-text(Added 2 files to Fridge visits)')
  await page.waitForSelector('[role=tab] ::-p-text(Fridge visits · Datasets)')
  await app.picture('sort-done')
  // The folders are named after the Study and the file: "Fridge visits" becomes fridge-visits, and
  // b.csv becomes b.
  expect(await read('studies/fridge-visits/surveys/b/data.csv')).toContain('Yes,No')
  // Sorting moves files out of the folder. What was cancelled stays where it was.
  expect(await readdir(join(root, 'Wave one'))).toEqual(['a.csv'])
})

test('an old project goes into a new Study; what can’t be read doesn’t hold up its tables', async () => {
  const app = await open({ '.quillmoor/workspace.json': '{"id":"ws-1","format":1}' })
  onTestFinished(app.quit)
  const { page, home, read } = app
  await page.waitForSelector('.qm-terminal-tab')
  // A name without Latin letters. The Study keeps it as its name, but its folder is called
  // `study`, as the path at the end shows.
  const folder = join(home, 'Опрос')
  await mkdir(folder)
  const files = { 'broken.docx': 'not a Word file', 'answers.csv': 'Q1,Q2\nYes,No\nNo,No\n' }
  for (const [name, text] of Object.entries(files)) await writeFile(join(folder, name), text)
  await dropFiles(page, folder)
  // While a table has no type, this stands in place of a plain import. Pressing it puts the focus
  // on the select that is still open, which the next line uses.
  await page.locator('.qm-dropped ::-p-text(Choose a type for each table first)').click()
  await page.select('select:focus', 'survey')
  await page.locator('.qm-dropped [type=submit]').click()
  // The .docx fails first, and the table waits behind it. Going on without the failed file brings
  // up the dialog for answers.csv.
  await page.locator('.qm-dropped ::-p-text(Go on without them)').click()
  await page.locator('.qm-survey-import [type=submit]').click()
  await page.waitForSelector('.qm-status-bar ::-p-text(Added 1 file to Опрос)')
  expect(await read('studies/study/surveys/answers/data.csv')).toContain('Yes,No')
})

test('with an import that is undone, or lies in the Trash, its page goes for good', async () => {
  const app = await open(CALLS)
  onTestFinished(app.quit)
  const { page, home } = app
  await openFromSidebar(page, 'Calls', 'Sessions')
  const tabs = () => page.$$eval('.qm-tabs [role=tab]', (all) => all.map((tab) => tab.textContent))
  // Imports one Session and checks that exactly one tab was added behind the others. It reads
  // `others`, which is declared further down, so it must not be called before that line has run.
  const bring = async (name: string, words: string) => {
    const source = join(home, `${name}.vtt`)
    await writeFile(source, `WEBVTT\n\n00:01.000 --> 00:02.000\n<v Ana>${words}\n`)
    await dropFiles(page, source)
    await page.waitForSelector('.qm-import [type=submit]:enabled')
    await page.keyboard.press('Enter')
    await page.waitForSelector(`[data-line="0"] ::-p-text(${words})`)
    expect(await tabs()).toEqual([...others, name])
  }
  await page.waitForSelector('.qm-view:not([hidden]) ::-p-text(Sessions)')
  const others = await tabs()
  await bring('First', 'So many words')
  await page.locator('.qm-view:not([hidden]) ::-p-text(Open as file)').click()
  await page.waitForSelector('.cm-content:focus')
  // The keyboard was in the file's editor, where Control+z would concern its text. From the
  // Session's own tab it undoes the import.
  await page.locator('[role=tab] ::-p-text(First)').click()
  await pressKeys(page, 'Control+z')
  // Back to the tabs from before the import: the page opened on the Session's file has to go as
  // well, not just the Session's.
  await expect.poll(tabs).toEqual(others)

  // Undone by an agent, its page stays. The next Session gets its id, and none of its words.
  await bring('Second', 'Other words')
  await page.evaluate(async () => quillmoor.history.undo((await quillmoor.history.list())[0]!.id))
  await page.waitForSelector('::-p-text(stays as it was)')
  // The check inside expects Third directly behind the others, so the page left over from Second
  // must have made way.
  await bring('Third', 'The last words')
  await page.waitForSelector('::-p-text(Other words)', { hidden: true })

  await page.locator('.qm-composer textarea').fill('half a thought')
  await openFromSidebar(page, 'Sessions')
  const row = await page.waitForSelector('[role=treeitem] ::-p-text(Third)')
  await row?.click({ button: 'right' })
  await page.locator('.qm-menu ::-p-text(Move to Trash…)').click()
  await page.locator('dialog button ::-p-text(Move to Trash)').click()
  // The tab closes although its composer holds unsaved words. They aren't lost: the notice shows
  // them, where they can be copied.
  await expect.poll(tabs).toEqual(others)
  await page.waitForSelector('.qm-notice ::-p-text(“half a thought”)')
})
