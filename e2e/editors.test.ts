import { readdir, readFile, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { afterAll, afterEach, beforeAll, describe, expect, test } from 'vitest'
import { EDITORS, type Editor, files } from './editors'
import { openAsAgent, openFromSidebar, pressKeys, type RunningApp, startApp } from './harness'

/**
 * Between two keys, as people type: the window draws what others write in between. One scene an editor
 * is enough, as that takes most of these tests' time.
 */
const TYPING = { delay: 30 }

let app: RunningApp
const start = async () => {
  app = await startApp({ files })
  await app.page.setViewport({ width: 1440, height: 900 })
  // What is opened before the Workspace is there goes nowhere.
  await app.page.waitForSelector('[role=treeitem] ::-p-text(Trips)')
  app.page.setDefaultTimeout(8000)
}
beforeAll(start)
// An editor that a failed test left open would fail the next ones too.
afterEach(async ({ task }) => {
  if (task.result?.state !== 'fail') return
  await app.picture(`failed-${task.name.replace(/\W+/g, '-')}`)
  await app.quit()
  await start()
})
afterAll(() => app?.quit())

const FRONT = '.qm-view:not([hidden])'
/** The buttons of a row come with the pointer: they are pressed wherever it is. */
const press = async (selector: string) => {
  const button = await app.page.waitForSelector(`${FRONT} ${selector}`)
  await button?.evaluate((found) => (found as HTMLElement).click())
}

/** As the researcher does: from another program it would be an old text, without what was just saved. */
const putBack = (file: string) =>
  app.page.evaluate(
    async (path, text) => void (await quillmoor.workspace.editFile(path, text, null)),
    file,
    files[file]!,
  )

/** Opens an editor on its file as it was, with the caret behind what stands in the field. */
async function begin({
  open: target,
  begin: steps = [],
  field,
  file,
  text,
}: Editor): Promise<void> {
  const place = `${FRONT} ${field}`
  const isBegun = async () => {
    // The last test's editor may save after this; and what is opened before the window has read the
    // file closes again.
    const now = await app.read(file).catch(() => null)
    if (now !== files[file]) await putBack(file)
    await openAsAgent(app.page, target)
    if (!(await app.page.$(place))) for (const step of steps) await press(step)
    await app.page.locator(place).setTimeout(2000).click()
    // A busy window may still show what the last test wrote behind it. Or the field moved, and became
    // narrower, as it was pressed: then the press went beside it, and so would all that is typed.
    const shown = await app.page.$eval(`${place}:focus`, (found) =>
      'value' in found ? `${found.value}` : found.textContent,
    )
    const isNew = shown.split('\n').includes(text)
    if (!isNew) await app.page.keyboard.press('Escape')
    return isNew
  }
  await expect.poll(() => isBegun().catch(() => false)).toBe(true)
  await pressKeys(app.page, 'Control+End')
}

async function finish({ done }: Editor): Promise<void> {
  if (done) await press(done)
  else await app.page.evaluate(() => (document.activeElement as HTMLElement).blur())
}

/** As another program does, which knows nothing of the window. */
const change = async ({ file }: Editor, ...changes: [from: string | RegExp, to: string][]) =>
  app.write(
    file,
    changes.reduce((text, [from, to]) => text.replace(from, to), await app.read(file)),
  )

const written = async (): Promise<string> => {
  const paths = await readdir(app.root, { recursive: true })
  const texts = paths.map((path) => readFile(join(app.root, path), 'utf8').catch(() => ''))
  return (await Promise.all(texts)).join('\n')
}
const missing = async (...words: string[]) => {
  const text = await written()
  return words.filter((word) => !text.includes(word))
}

/** What can be read and copied in the front view, and in the bars above it. */
const shown = () =>
  app.page.$$eval(`.qm-notice, ${FRONT}, ${FRONT} :is(input, textarea)`, (found) =>
    found.map((each) => ('value' in each ? each.value : each.textContent)).join('\n'),
  )

let count = 0

test.each(EDITORS)('the keyboard stays where $name is written', async (editor) => {
  const { begin: steps = [], field, done } = editor
  const { page } = app
  const find = (selector: string) => page.waitForSelector(`${FRONT} ${selector}`)
  const withEnter = async (selector: string) => {
    await (await find(selector))?.focus()
    await page.keyboard.press('Enter')
  }
  await begin(editor)
  await page.keyboard.press('Escape')
  if (done) {
    // What opened the editor has the keyboard again.
    const opener = steps.at(-1)!
    const isBack = async () =>
      (await find(opener))?.evaluate((button) => button === document.activeElement)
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
    const isNext = await left?.evaluate((field) => {
      const now = document.activeElement
      const follows = field.compareDocumentPosition(now!) & Node.DOCUMENT_POSITION_FOLLOWING
      return Boolean(follows && now?.closest('.qm-view, .qm-terminal'))
    })
    expect(isNext).toBe(true)
  }
})

describe.each(EDITORS)('while $name is written', (editor) => {
  const { text, other, file, record, keep } = editor

  test('another program changes the same field and another one', async () => {
    const mine = `mine${++count}`
    await begin(editor)
    await app.page.keyboard.type(` and ${mine}`, TYPING)
    await change(editor, [text, `Theirs first ${text}`], [other, `${other} theirs`])
    await app.page.keyboard.type(' too', TYPING)
    await finish(editor)
    await expect
      .poll(() => missing(`${mine} too`, `Theirs first ${text}`, `${other} theirs`))
      .toEqual([])
  })

  test('another program writes back what it read before that', async () => {
    const mine = `mine${++count}`
    await begin(editor)
    const before = await app.read(file)
    await app.page.keyboard.type(` and ${mine}`)
    await finish(editor)
    await expect.poll(() => missing(mine)).toEqual([])
    await app.write(file, before.replace(other, `${other} theirs`))
    await expect.poll(() => missing(mine, `${other} theirs`)).toEqual([])
  })

  test('another program changes the same words', async () => {
    const mine = `mine${++count}`
    await begin(editor)
    await pressKeys(app.page, 'Control+a')
    await app.page.keyboard.type(`${mine} instead`)
    await change(editor, [text, 'Theirs instead'])
    await finish(editor)
    if (editor.isList) {
      await expect.poll(() => missing(`${mine} instead`, 'Theirs instead')).toEqual([])
      return
    }
    await app.page.waitForSelector(`${FRONT} .qm-clash ::-p-text(${mine} instead)`)
    await app.page.waitForSelector(`${FRONT} .qm-clash ::-p-text(Theirs instead)`)
    await app.picture(`editor-${editor.name.replace(/\W+/g, '-')}`)
    await press('.qm-clash ::-p-text(Yours)')
    await finish(editor)
    await expect.poll(() => missing(`${mine} instead`)).toEqual([])
  })

  const isRecord = file.endsWith('.yaml') || files[file]!.startsWith('---\n')
  test.runIf(isRecord)('another program saves half a line of the file', async () => {
    const mine = `mine${++count}`
    await begin(editor)
    await app.page.keyboard.type(` and ${mine}`)
    const before = await app.read(file)
    await app.write(
      file,
      file.endsWith('.yaml') ? `${before}half` : before.replace('---\n', '---\nhalf\n'),
    )
    await app.page.waitForSelector(`.qm-views-above ::-p-text(${file})`)
    await app.page.keyboard.type(' too')
    await app.write(file, before)
    await app.page.waitForFunction(() => !document.querySelector('.qm-views-above .qm-notice'))
    await finish(editor)
    await expect.poll(() => missing(`${mine} too`)).toEqual([])
  })

  test('the Workspace’s folder goes, and comes back after the page was closed', async () => {
    const mine = `mine${++count}`
    await begin(editor)
    await app.page.keyboard.type(` and ${mine}`)
    await rename(app.root, `${app.root} away`)
    await finish(editor)
    await app.page.waitForSelector("::-p-text(The Workspace isn't at)")
    await app.page.click('.qm-tab-front .qm-tab-close')
    await rename(`${app.root} away`, app.root)
    await change(editor, [text, `Theirs first ${text}`], [other, `${other} theirs`])
    await expect
      .poll(() => missing(mine, `Theirs first ${text}`, `${other} theirs`), { timeout: 5000 })
      .toEqual([])
  })

  test('another program deletes the record', async () => {
    const mine = `mine${++count}`
    await begin(editor)
    await app.page.keyboard.type(` and ${mine}`)
    if (record) await change(editor, [record, ''])
    else await rm(join(app.root, file))
    if (keep) {
      await app.page.waitForSelector(`${FRONT} .qm-gone-note`)
      await press(keep)
    } else await finish(editor)
    await expect
      .poll(async () => (await missing(mine)).length === 0 || (await shown()).includes(mine))
      .toBe(true)
  })
})

test('the list names every component with such a field', async () => {
  const ui = join(import.meta.dirname, '../ui')
  const paths = (await readdir(ui, { recursive: true })).filter((path) => path.endsWith('.tsx'))
  const texts = await Promise.all(paths.map((path) => readFile(join(ui, path), 'utf8')))
  const found = paths.filter((_, at) => /\buseDraft\b|<InlineField\b|\bwords: '/.test(texts[at]!))
  expect(found.sort()).toEqual(
    [...new Set(EDITORS.map(({ source }) => source)), 'kit/InlineField.tsx'].sort(),
  )
})

test('a question that nobody answered is asked again in the next tab and the next window', async () => {
  const editor = EDITORS[0]!
  await begin(editor)
  await pressKeys(app.page, 'Control+a')
  await app.page.keyboard.type('Mine at last')
  await change(editor, [editor.text, 'Theirs at last'])
  await app.page.click('.qm-tab-front .qm-tab-close')
  await wait(300)
  await openAsAgent(app.page, editor.open)
  await app.page.waitForSelector(`${FRONT} .qm-clash ::-p-text(Mine at last)`)

  await app.closeWindow()
  app = await startApp({ home: app.home, workspace: app.root })
  await openFromSidebar(app.page, 'Synthesis')
  await app.page.waitForSelector(`${FRONT} .qm-clash ::-p-text(Mine at last)`)
  await press('.qm-clash ::-p-text(Keep both)')
  await press(editor.done!)
  await expect.poll(() => missing('Theirs at last', 'Mine at last')).toEqual([])
})
