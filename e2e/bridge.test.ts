/*
 * Reads one file of the Workspace through the page, in an app that is started before the tests and
 * quit after them.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningApp, startApp } from './harness'

let app: RunningApp
beforeAll(async () => {
  app = await startApp({ files: { 'notes.md': 'First thoughts' } })
})
afterAll(() => app.quit())

test('a file is read through the window', async () => {
  const { page } = app
  // The window can be there before its Workspace is.
  await page.waitForFunction(async () => (await quillmoor.workspace.current()) !== null)
  const text = await page.evaluate(() => quillmoor.workspace.readFile('notes.md'))
  expect(text).toBe('First thoughts')
})
