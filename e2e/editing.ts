import { readdir, readFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { afterAll, afterEach, beforeAll, expect } from 'vitest'
import { isTempName } from '../core/system/atomic-file'
import { type Editor, files } from './editors'
import { openAsAgent, pressKeys, type RunningApp, startApp } from './harness'

/** The app that a file's tests type in. */
export let app: RunningApp
const start = async () => {
  app = await startApp({ files })
  await app.page.setViewport({ width: 1440, height: 900 })
  // What is opened before the Workspace is there goes nowhere.
  await app.page.waitForSelector('[role=treeitem] ::-p-text(Trips)')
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

/** The next window, on the same Workspace. */
export async function openNextWindow(): Promise<void> {
  await app.closeWindow()
  app = await startApp({ home: app.home, workspace: app.root })
}

export const FRONT = '.qm-view:not([hidden])'

/** The buttons of a row come with the pointer: they are pressed wherever it is. */
export const press = async (selector: string) => {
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
export async function begin({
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

export async function finish({ done }: Editor): Promise<void> {
  if (done) await press(done)
  else await app.page.evaluate(() => (document.activeElement as HTMLElement).blur())
}

/** As another program does, which knows nothing of the window. */
export const change = async ({ file }: Editor, ...changes: [from: string | RegExp, to: string][]) =>
  app.write(
    file,
    changes.reduce((text, [from, to]) => text.replace(from, to), await app.read(file)),
  )

const written = async (): Promise<string> => {
  const paths = (await readdir(app.root, { recursive: true })).filter(
    // What is only on its way isn't saved: whoever writes the file now would come between.
    (path) => !isTempName(basename(path)),
  )
  const texts = paths.map((path) => readFile(join(app.root, path), 'utf8').catch(() => ''))
  return (await Promise.all(texts)).join('\n')
}
export const missing = async (...words: string[]) => {
  const text = await written()
  return words.filter((word) => !text.includes(word))
}

/** What can be read and copied in the front view, and in the bars above it. */
export const shown = () =>
  app.page.$$eval(`.qm-notice, ${FRONT}, ${FRONT} :is(input, textarea)`, (found) =>
    found.map((each) => ('value' in each ? each.value : each.textContent)).join('\n'),
  )
