/*
 * Brings files into the real app and checks what becomes of them. The first test is one chain in
 * one window: a dropped recording, a file already in the Workspace, a transcript and a broken
 * transcript. Each step waits for its result before the next begins, as they share the same
 * dialog. The second test calls the sorting of a dropped folder directly through the page, with
 * one file that is very slow to read.
 */
import { copyFile, mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, onTestFinished, test } from 'vitest'
import { dropFiles, openAsAgent, startApp } from './harness'

/**
 * Resolved from this module's own place, so the folder the tests are started in doesn't matter.
 */
const RECORDING = fileURLToPath(new URL('../resources/sample/team-lead.mp4', import.meta.url))

test('an interview dropped on the window becomes a Session and plays', async () => {
  const app = await startApp({
    files: {
      '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
      'studies/calls/study.yaml': 'id: study-0123456789\nname: Calls\n',
    },
  })
  onTestFinished(app.quit)
  const { page, home, read } = app
  const importIt = '.qm-import [type=submit]'

  const transcript = join(home, 'talk.vtt')
  // One cue by one speaker, from second 1 to second 2. The dialog later shows "0:02", which is
  // where the cue ends and not how long it lasts.
  await writeFile(transcript, 'WEBVTT\n\n00:01.000 --> 00:02.000\n<v Ben>Hello there\n')

  // The Workspace may still be opening.
  await dropFiles(page, RECORDING)
  await page.waitForSelector('.qm-import ::-p-text(Video · )')
  // The file's name is selected, so typing replaces it.
  await page.keyboard.type('Ana, second call')
  await page.locator('.qm-import ::-p-text(Transcribe after import)').click()
  await page.locator(importIt).click()
  await page.waitForSelector('.qm-session h1 ::-p-text(Ana, second call)')
  // 4 means that enough has loaded to play through. Without a video element the comparison is
  // false, and the wait goes on.
  await page.waitForFunction(() => document.querySelector('video')?.readyState === 4)
  // The folder's name comes from the typed title: "Ana, second call" in lower case, with hyphens
  // for the comma and spaces. The recording's own name survives as `original`.
  const folder = 'studies/calls/sessions/ana-second-call'
  expect(await read(`${folder}/session.yaml`)).toContain('original: team-lead.mp4')

  // One that lies in the folder already is moved, and its tab goes with it.
  await copyFile(RECORDING, join(app.root, 'kim.mp4'))
  await openAsAgent(page, { file: 'kim.mp4' })
  // Views of other tabs can stay in the page hidden, so only the one in front is searched.
  await page.locator('.qm-view:not([hidden]) ::-p-text(Import into a Study…)').click()
  await page.locator('dialog [type=submit]').click()
  await page.waitForSelector('.qm-session h1 ::-p-text(kim)')
  const tabs = () => page.$$eval('[role=tab]', (all) => all.map((tab) => tab.textContent))
  await expect.poll(tabs).not.toContain('kim.mp4')

  // A transcript alone becomes a Session without a recording.
  await dropFiles(page, transcript)
  await page.waitForSelector('.qm-import ::-p-text(WebVTT transcript · 1 line · 1 speaker · 0:02)')
  // Enter does nothing useful until the form can be submitted, so the enabled button is waited for
  // first.
  await page.waitForSelector(`${importIt}:enabled`)
  await page.keyboard.press('Enter')
  await page.waitForSelector('[data-line="0"] ::-p-text(Hello there)')

  // What can't become one says so, and can't be imported.
  const other = join(home, 'numbers.vtt')
  // The ending promises WebVTT, but the text lacks the WEBVTT line at its start: the content
  // decides, not the name.
  await writeFile(other, 'not a transcript')
  await dropFiles(page, other)
  await page.waitForSelector('.qm-import [role=alert]')
  expect(await page.$eval(importIt, (button) => (button as HTMLButtonElement).disabled)).toBe(true)
  await page.keyboard.press('Escape')
  await page.waitForSelector('.qm-import', { hidden: true })
})

/** Its reader takes a minute for so many pages. */
function endlessPdf(): string {
  // Object numbers 3 to 100002, since 1 is the catalog and 2 the page tree.
  const pages = Array.from({ length: 100_000 }, (_, n) => n + 3)
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    `<</Type/Pages/Count ${pages.length}/Kids[${pages.map((n) => `${n} 0 R`).join(' ')}]>>`,
    ...pages.map(() => '<</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]>>'),
  ]
  // Numbers follow the position: the first page is `objects[2]` and becomes object 3, as the page
  // tree's list expects. Reordering the array would break these references.
  const written = objects.map((object, n) => `${n + 1} 0 obj\n${object}\nendobj\n`)
  return `%PDF-1.5\n${written.join('')}trailer\n<</Root 1 0 R>>\n`
}

test('a file that keeps its reader busy doesn’t hold up the others of a drop', async () => {
  const app = await startApp({ files: { '.quillmoor/workspace.json': '{"id":"ws-1","format":1}' } })
  onTestFinished(app.quit)
  await app.page.waitForSelector('.qm-terminal-tab')
  const folder = join(app.home, 'drop')
  await mkdir(folder)
  await writeFile(join(folder, 'endless.pdf'), endlessPdf())
  await writeFile(join(folder, 'talk.txt'), 'Ana: Hello there\n'.repeat(9))
  const sort = () =>
    app.page.evaluate(async (path) => {
      const items = await quillmoor.run('research', 'detectDrop', [path])
      return items.map(({ name, kind }) => `${name} ${kind}`)
    }, folder)
  expect(await sort()).toEqual(['endless.pdf source', 'talk.txt transcript'])
  // Not awaited yet, as it is the cancelling below that makes it settle. The expectation is
  // attached at once so that the rejection finds a handler, and the sorting is asked for before
  // the cancelling.
  const cancelled = expect(sort()).rejects.toThrow('Cancelled')
  await app.page.evaluate(() => quillmoor.run('research', 'cancelDetectDrop'))
  await cancelled
})
