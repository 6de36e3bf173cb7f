/*
 * Runs the launcher that the app puts in its data folder as a separate program, and compares its
 * exit code and words with what the window does. The app has to be running for the first calls and
 * ended before the last, which checks the refusal.
 */
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { runProgram } from '../core/system/run-program'
import { sessionFiles } from '../test/study-files'
import { startApp } from './harness'

test('the launcher that the app writes drives its window from any shell', async () => {
  const app = await startApp({
    files: {
      '.quillmoor/workspace.json': '{"id":"ws-1"}',
      'draft.md': 'Mine',
      ...sessionFiles('a', 'S01'),
    },
  })
  onTestFinished(app.quit)
  // Just a home and a path are passed on, and the folder is below the Workspace's root, so the
  // launcher has to find both app and Workspace from there.
  const shell = { cwd: join(app.root, 'studies'), env: { HOME: app.home, PATH: process.env.PATH } }
  const tool = async (...args: string[]) => {
    const { code, out, err } = await runProgram(join(app.home, 'data/bin/quillmoor'), args, shell)
    return { code, said: `${out}${err}`.trimEnd() }
  }
  await app.page.evaluate(() => {
    quillmoor.onNavigate((target) => {
      // The page keeps the latest target for the test to read later, as text.
      Object.assign(globalThis, { shown: JSON.stringify(target) })
    })
  })
  expect(await tool('open', 'S01')).toEqual({ code: 0, said: 'Opened Interview S01' })
  const shown = () => app.page.evaluate(() => (globalThis as { shown?: string }).shown)
  await expect.poll(shown).toContain('research.session')

  // Words for the agent mustn't end up in the file that it opens.
  await app.page.locator('.qm-terminal-screen').click()
  await tool('open', 'draft.md')
  await app.page.waitForSelector('.cm-content')
  expect(await app.page.evaluate(() => document.activeElement?.closest('.xterm') !== null)).toBe(
    true,
  )
  expect(await tool('studies')).toEqual({ code: 0, said: '(no id yet)\tA\tstudies/a' })

  // With the app gone, the same command must fail with code 3 and say why.
  await app.end()
  const closed = "The Quillmoor app isn't running. Open it on this Workspace, then try again."
  expect(await tool('open', 'S01')).toEqual({ code: 3, said: closed })
})
