/*
 * Checks by keyboard alone where the focus goes when an editor is left, that EDITORS covers the
 * components that need it, and that an open question outlives its tab and window. The first test
 * takes one of two paths: an editor with a done button returns to its opener, and one without lets
 * Tab go on behind its field.
 */
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { app, begin, change, FRONT, missing, openNextWindow, press } from './editing'
import { EDITORS } from './editors'
import { openAsAgent, openFromSidebar, pressKeys } from './harness'

test.each(EDITORS)('the keyboard stays where $name is written', async (editor) => {
  const { begin: steps = [], field, done } = editor
  const { page } = app
  const find = (selector: string) => page.waitForSelector(`${FRONT} ${selector}`)
  const withEnter = async (selector: string) => {
    await (await find(selector))?.focus()
    await page.keyboard.press('Enter')
  }
  await begin(editor)
  // Leaves the editor that begin opened, so that its opener can be pressed again below.
  await page.keyboard.press('Escape')
  if (done) {
    // What opened the editor has the keyboard again.
    const opener = steps.at(-1)!
    // Looks the button up anew at each poll, since the one pressed earlier may have been replaced
    // while the editor was open.
    const isBack = async () =>
      (await find(opener))?.evaluate((button) => button === document.activeElement)
    // Both ways out, the done button and Escape, have to lead to the same place.
    for (const end of [() => withEnter(done), () => page.keyboard.press('Escape')]) {
      await withEnter(opener)
      await (await find(field))?.focus()
      await page.keyboard.type('x')
      await end()
      await expect.poll(isBack).toBe(true)
    }
  } else {
    // Tab goes on behind the field that Enter or Escape left.
    const left = await find(field)
    await left?.focus()
    await page.keyboard.type('x')
    await page.keyboard.press(editor.isList ? 'Escape' : 'Enter')
    await page.keyboard.press('Tab')
    // compareDocumentPosition returns a set of bits, and this one is set when the focused element
    // comes after the field. The body contains the field and so doesn't follow it, which makes a
    // lost focus fail here.
    const isNext = await left?.evaluate((field) => {
      const now = document.activeElement
      const follows = field.compareDocumentPosition(now!) & Node.DOCUMENT_POSITION_FOLLOWING
      return Boolean(follows && now?.closest('.qm-view, .qm-terminal'))
    })
    expect(isNext).toBe(true)
  }
})

test('the list names every component with such a field', async () => {
  const ui = join(import.meta.dirname, '../ui')
  const paths = (await readdir(ui, { recursive: true })).filter((path) => path.endsWith('.tsx'))
  const texts = await Promise.all(paths.map((path) => readFile(join(ui, path), 'utf8')))
  const found = paths.filter((_, at) => /\buseDraft\b|<InlineField\b|\bwords: '/.test(texts[at]!))
  // Works in both directions: a component that uses such a field without an entry fails, and so
  // does an entry whose component no longer does. The Set folds entries that share a component,
  // and InlineField.tsx is added because it mentions the field without being an entry.
  expect(found.sort()).toEqual(
    [...new Set(EDITORS.map(({ source }) => source)), 'kit/InlineField.tsx'].sort(),
  )
})

test('a question that nobody answered is asked again in the next tab and the next window', async () => {
  // The first entry has to have a done button and to show under Synthesis, as both are used below.
  const editor = EDITORS[0]!
  await begin(editor)
  await pressKeys(app.page, 'Control+a')
  await app.page.keyboard.type('Mine at last')
  await change(editor, [editor.text, 'Theirs at last'])
  await app.page.locator('.qm-tab-front .qm-tab-close').click()
  // The old field has to be gone first, or the search after reopening could find the tab that is
  // closing.
  await app.page.waitForSelector(`${FRONT} ${editor.field}`, { hidden: true })
  await openAsAgent(app.page, editor.open)
  await app.page.waitForSelector(`${FRONT} .qm-clash ::-p-text(Mine at last)`)

  await openNextWindow()
  await openFromSidebar(app.page, 'Synthesis')
  await app.page.waitForSelector(`${FRONT} .qm-clash ::-p-text(Mine at last)`)
  await press('.qm-clash ::-p-text(Keep both)')
  await press(editor.done!)
  await expect.poll(() => missing('Theirs at last', 'Mine at last')).toEqual([])
})
