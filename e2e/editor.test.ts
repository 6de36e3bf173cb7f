/*
 * Drives one running app over a folder of text files and checks what reaches the disk after
 * typing, undo, outside writes, a reload and a change of Workspace. The app starts once and is
 * shared, and the tests depend on their order: the last one expects text in shared.md that the
 * test about an agent's writes left there. open, see and type act on whichever editor is visible,
 * found by EDITOR. Saving follows typing with a delay, so results on disk are mostly polled for,
 * while a file that must stay as it is gets read once.
 */
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { pressKeys, type RunningApp, startApp, typeAtOnce } from './harness'

/**
 * In Latin-1 the é is the single byte E9. UTF-8 expects more bytes after that one, so this file
 * can't be decoded as UTF-8.
 */
const LATIN = Buffer.from('Caf\xe9', 'latin1')

let app: RunningApp
beforeAll(async () => {
  // The line breaks are part of the cases: mixed.md holds all three kinds and ends without one.
  // big.csv is padded to exactly 5,000,000 characters: 14 of header and 166,666 rows of 30 leave
  // room for 6, so it ends in "12,yes" without a line break.
  app = await startApp({
    files: {
      '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
      'windows.md': 'One\r\nTwo\r\n',
      'mixed.md': 'One\r\nTwo\nThree\rFour',
      'shared.md': 'One\nTwo\n',
      'undone.md': 'One\n',
      'arabic.md': 'لماذا يغادر الناس\nهل تستخدم Excel\n',
      'big.csv': 'id,answer,why\n'.padEnd(5_000_000, '12,yes,"Because it was quick"\n'),
      'next/shared.md': 'Another Workspace\n',
    },
  })
  // Written here and not among the files above because those are strings, and this one has to be
  // these exact bytes.
  await writeFile(join(app.root, 'latin.md'), LATIN)
  await app.page.setViewport({ width: 1440, height: 900 })
  // Every file shows in the sidebar's Files.
  await (await app.page.waitForSelector('.qm-rail button:nth-of-type(5):enabled'))?.click()
})
afterAll(() => app.quit())

const EDITOR = '.qm-editor:not([hidden])'

/** Opens a file from the sidebar, and waits until it shows. */
async function open(path: string) {
  const { page } = app
  const row = await page.waitForSelector(`[data-path="${path}"]`)
  await row?.click()
  // The click only starts the opening. An editor counts as open once it names the path and its
  // first line, or its error panel, has text. A file whose first line is empty would therefore
  // wait until the timeout. The function runs in the page, which can't see this module, so path
  // and EDITOR go in as arguments.
  await page.waitForFunction(
    (path, editor) => {
      const shown = document.querySelector(editor)
      const text = shown?.querySelector('.cm-line, .qm-error-panel')?.textContent
      return shown?.querySelector('.qm-mono')?.textContent === path && text
    },
    {},
    path,
    EDITOR,
  )
}
/**
 * Searches the whole visible editor, so it finds notices and questions as well as lines of the
 * document.
 */
const see = (text: string) =>
  app.page.waitForFunction(
    (text, editor) => document.querySelector(editor)?.textContent?.includes(text),
    {},
    text,
    EDITOR,
  )
/** Puts the cursor at the start of the text and types. */
async function type(...keys: string[]) {
  // Control+Home works on what has the focus, so the focus comes first. An empty string types no
  // characters and leaves just the caret at the start, which the Arabic test uses.
  await app.page.focus(`${EDITOR} .cm-content`)
  await pressKeys(app.page, 'Control+Home')
  for (const key of keys)
    if (key === 'Enter') await app.page.keyboard.press(key)
    else await typeAtOnce(app.page, key)
}

test('the app’s keys hold in an editor, and closing what they open leads back into it', async () => {
  const { page } = app
  await open('shared.md')
  // As in every field, and not the History.
  await type('Mine ')
  for (const [key, text] of [
    ['z', ''],
    ['y', 'Mine '],
    ['z', ''],
  ])
    await pressKeys(page, `Control+${key}`).then(() => see(`${text}One`))
  await pressKeys(page, 'Control+,')
  // The :focus in these selectors is the check: Settings has to take the keyboard, and closing it
  // has to give the keyboard back to the text.
  await page.waitForSelector('.qm-view-scroll:focus ::-p-text(Settings)')
  await pressKeys(page, 'Control+w')
  await page.waitForSelector(`${EDITOR} .cm-content:focus`)
  await pressKeys(page, 'Control+i')
  await page.waitForSelector('dialog ::-p-text(Import Recording or Transcript)')
  await page.keyboard.press('Escape')
  // The import behind it goes once it knows that no file was picked.
  await page.waitForSelector('dialog', { hidden: true })
})

// A new line takes \r\n in windows.md and \n in mixed.md, where the kinds are mixed. The breaks
// that were there already stay as they are.
test.each([
  ['windows.md', 'New\r\nOne\r\nTwo\r\n'],
  ['mixed.md', 'New\nOne\r\nTwo\nThree\rFour'],
])('%s keeps its line breaks, and stays as it is until somebody types', async (path, edited) => {
  const before = await app.read(path)
  await open(path)
  // Going to another file and back covers both showing and leaving: neither may write anything.
  await open('shared.md')
  expect(await app.read(path)).toBe(before)
  await open(path)
  await type('New', 'Enter')
  await expect.poll(() => app.read(path)).toBe(edited)
})

test('a file that is no text is refused and left alone', async () => {
  await open('latin.md')
  await see("Can't open this file")
  await see('It isn’t a text file')
  await open('shared.md')
  // Compared as bytes, since decoding them to text first could hide a change.
  expect(await readFile(join(app.root, 'latin.md'))).toEqual(LATIN)
})

test('what an agent writes joins what is being typed, and caret and undo stay the researcher’s', async () => {
  const text = () => app.read('shared.md')
  await open('shared.md')
  await app.write('shared.md', 'One\nTwo\nThree\n')
  await see('Three')
  await type('Mine ')
  await app.write('shared.md', 'Above\nOne\nTwo\nThree, longer\n')
  await see('longer')
  // Typed without moving the caret. The agent has put a line above meanwhile, and the caret has to
  // move along with its text, so that "too, " lands right behind "Mine ".
  await typeAtOnce(app.page, 'too, ')
  await expect.poll(text).toBe('Above\nMine too, One\nTwo\nThree, longer\n')
  // Two undos take back the two typed pieces, while "Above" and ", longer" stay, as the agent
  // wrote those.
  await pressKeys(app.page, 'Control+z', 'Control+z')
  await expect.poll(text).toBe('Above\nOne\nTwo\nThree, longer\n')

  // Only where both changed the same words is there a choice.
  await type('Mine ')
  // Both sides now put a word in front of "Above", so neither version can be taken without losing
  // the other.
  await app.write('shared.md', 'Their Above\nOne\nTwo\nThree, longer\n')
  await see('Somebody else changed these words too')
  await see('Mine Above')
  await app.page.keyboard.type('only ')
  // That nothing gets saved can't be polled for, so this leaves time in which a wrong save would
  // show.
  await wait(1500)
  // The file keeps theirs and the editor mine, also in its next tab.
  expect(await text()).toBe('Their Above\nOne\nTwo\nThree, longer\n')
  await app.page.locator('.qm-tab-front .qm-tab-close').click()
  await open('shared.md')
  await app.page.locator(`${EDITOR} .qm-clash ::-p-text(Mine only Above)`).click()
  await expect.poll(text).toBe('Mine only Above\nOne\nTwo\nThree, longer\n')
})

test('what is redone stands together when an agent writes beside it', async () => {
  const text = () => app.read('undone.md')
  await open('undone.md')
  await type('Mine ')
  // Typed at once, both would be undone at once.
  await wait(600)
  await typeAtOnce(app.page, 'too, ')
  await expect.poll(text).toBe('Mine too, One\n')
  // The two undos empty the history of typing and the redo brings back "Mine " alone, so "too, "
  // is still waiting to be redone when the agent writes.
  await pressKeys(app.page, 'Control+z', 'Control+z', 'Control+Shift+Z')
  await expect.poll(text).toBe('Mine One\n')
  await app.write('undone.md', 'Mine theirs One\n')
  await see('theirs')
  // The agent's "theirs " stands exactly where "too, " belongs. The redone words have to go in as
  // one piece before it, not split around it.
  await pressKeys(app.page, 'Control+Shift+Z')
  await expect.poll(text).toBe('Mine too, theirs One\n')
})

test('the End key leads behind the last word of a line in Arabic, whatever that word is', async () => {
  await open('arabic.md')
  await type('')
  // The second line ends in a Latin word, which runs left to right within right-to-left text, so
  // the visual edge of the line and the end of its text lie in different places. The question mark
  // in the file shows where the caret really was.
  await pressKeys(app.page, 'End')
  await app.page.keyboard.type('؟')
  await pressKeys(app.page, 'ArrowDown', 'End')
  await app.page.keyboard.type('؟')
  await expect.poll(() => app.read('arabic.md')).toBe('لماذا يغادر الناس؟\nهل تستخدم Excel؟\n')
})

test('a text of 5 MB can be typed in', async () => {
  await open('big.csv')
  await type('x'.repeat(100))
  await expect.poll(async () => (await app.read('big.csv')).startsWith('x'.repeat(100))).toBe(true)
})

test('an edited built-in skill can be compared with the app’s version and put back', async () => {
  const path = 'skills/hello/SKILL.md'
  const before = await app.read(path)
  // From the outside in, as a folder has to be unfolded before the rows inside it can be clicked.
  for (const folder of ['skills', 'skills/hello'])
    await (await app.page.waitForSelector(`[data-path="${folder}"]`))?.click()
  await open(path)
  await type('My own way', 'Enter')
  await see("You've edited this built-in skill")
  await (await app.page.waitForSelector(`${EDITOR} .qm-notice button`))?.click()
  await app.page.waitForFunction(() =>
    document.querySelector('dialog .qm-diff-added:not(span)')?.textContent?.includes('My own way'),
  )
  await (await app.page.waitForSelector('dialog .qm-button-primary'))?.click()
  // The notice goes once the edit is undone, so the file is read after that and has to equal what
  // stood there before.
  await app.page.waitForSelector(`${EDITOR} .qm-notice`, { hidden: true })
  expect(await app.read(path)).toBe(before)
})

test('what was typed just before the page loads again is kept', async () => {
  await open('windows.md')
  await type('Still here. ')
  // Follows the typing without a pause, so the words may not be on disk yet when the page goes.
  await app.page.reload()
  await expect.poll(() => app.read('windows.md')).toMatch(/^Still here/)
})

test('what was typed just before another Workspace opens stays in its own', async () => {
  await open('shared.md')
  await type('Last words. ')
  const next = join(app.root, 'next')
  // Both folders have a shared.md, so a late save that went by the relative path alone would land
  // in the wrong one.
  await app.page.evaluate((root) => quillmoor.workspace.openPath(root), next)
  await app.page.waitForFunction(() => document.title.startsWith('next'))
  // "Mine only Above" is what the test about an agent's writes left behind, so this test can't
  // pass on its own.
  expect(await app.read('shared.md')).toBe('Last words. Mine only Above\nOne\nTwo\nThree, longer\n')
  expect(await app.read('next/shared.md')).toBe('Another Workspace\n')
})
