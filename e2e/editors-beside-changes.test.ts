/*
 * Types into each field listed in EDITORS while something else writes to the same file, and checks
 * that nobody's words are lost. A test opens the field with begin, lets the other write happen,
 * leaves the field with finish, and polls until missing returns an empty list. The app and its
 * Workspace come from editing.
 */
import { join } from 'node:path'
import { describe, expect, test } from 'vitest'
import { runProgram } from '../core/system/run-program'
import { app, begin, change, FRONT, finish, missing, press } from './editing'
import { EDITORS } from './editors'
import { pressKeys } from './harness'

/**
 * Between two keys, as people type: the window draws what others write in between. One scene an editor
 * is enough, as that takes most of these tests' time.
 */
const TYPING = { delay: 30 }

/**
 * Numbers the typed words across all tests here, so that a word found is this test's own and not
 * left over from an earlier one.
 */
let count = 0

/** As the agent's hook does: what was there at a request, it may write back for as long as that lasts. */
async function askAgent(): Promise<void> {
  const { code } = await runProgram(
    join(app.home, 'data/bin/quillmoor'),
    ['history', '--hook', 'prompt'],
    {
      cwd: app.root,
      env: { HOME: app.home, PATH: process.env.PATH },
      input: JSON.stringify({ session_id: 'one', cwd: app.root, prompt: 'Tidy up' }),
    },
  )
  // Stops here if the hook failed, as the agent's request is what the rest of that test builds on.
  expect(code).toBe(0)
}

describe.each(EDITORS)('while $name is written', (editor) => {
  const { text, other, file } = editor

  test('another program changes the same field and another one', async () => {
    const mine = `mine${++count}`
    await begin(editor)
    await app.page.keyboard.type(` and ${mine}`, TYPING)
    // Falls between two bursts of typing. The check for the word and " too" in one piece shows
    // that the caret stayed in place.
    await change(editor, [text, `Theirs first ${text}`], [other, `${other} theirs`])
    await app.page.keyboard.type(' too', TYPING)
    await finish(editor)
    await expect
      .poll(() => missing(`${mine} too`, `Theirs first ${text}`, `${other} theirs`))
      .toEqual([])
  })

  test('an agent writes back what it read before that', async () => {
    const mine = `mine${++count}`
    await begin(editor)
    await askAgent()
    // Read before the typing, so what is later written back from it lacks the typed words.
    const before = await app.read(file)
    await app.page.keyboard.type(` and ${mine}`)
    await finish(editor)
    // The typed words have to be on disk first, or the old copy would have nothing to overwrite.
    await expect.poll(() => missing(mine)).toEqual([])
    const theirs = before.replace(text, `Theirs first ${text}`).replace(other, `${other} theirs`)
    await app.write(file, theirs)
    await expect.poll(() => missing(mine, `Theirs first ${text}`, `${other} theirs`)).toEqual([])
  })

  test('another program changes the same words', async () => {
    const mine = `mine${++count}`
    await begin(editor)
    // Replaces all that the field holds, so the two versions have no common words to merge around.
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
    // Turns a name into a file name: "a Finding's headline" becomes editor-a-Finding-s-headline.
    await app.picture(`editor-${editor.name.replace(/\W+/g, '-')}`)
    await press('.qm-clash ::-p-text(Yours)')
    await finish(editor)
    await expect.poll(() => missing(`${mine} instead`)).toEqual([])
  })
})
