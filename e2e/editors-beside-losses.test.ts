/*
 * Takes away what an open editor saves into, be it the file's readable form, the whole folder or
 * the record itself, and checks that the typed words survive. As in the tests of outside changes,
 * each test types a numbered word between begin and finish. The last one accepts the word on disk
 * or still in view.
 */
import { rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { describe, expect, test } from 'vitest'
import { app, begin, change, FRONT, finish, missing, press, shown } from './editing'
import { EDITORS, files } from './editors'

let count = 0

describe.each(EDITORS)('while $name is written', (editor) => {
  const { text, other, file, record, keep } = editor
  // A file counts if it is YAML or opens with a YAML header. survey.md is neither, so its options
  // sit out the test of half a line.
  const isRecord = file.endsWith('.yaml') || files[file]!.startsWith('---\n')
  test.runIf(isRecord)('another program saves half a line of the file', async () => {
    const mine = `mine${++count}`
    await begin(editor)
    await app.page.keyboard.type(` and ${mine}`)
    const before = await app.read(file)
    // The loose word goes at the end of a YAML file, or right behind the first --- of a Markdown
    // file, since replace with a string changes the first match only.
    await app.write(
      file,
      file.endsWith('.yaml') ? `${before}half` : before.replace('---\n', '---\nhalf\n'),
    )
    await app.page.waitForSelector(`.qm-views-above ::-p-text(${file})`)
    await app.page.keyboard.type(' too')
    // This copy was read before " too" was typed, so those words can come back from the editor
    // alone.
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
    // The field is left while there is no folder to save into, and then its tab is closed, so the
    // words have to be kept somewhere other than the file.
    await finish(editor)
    await app.page.waitForSelector("::-p-text(The Workspace isn't at)")
    await app.page.locator('.qm-tab-front .qm-tab-close').click()
    await rename(`${app.root} away`, app.root)
    await change(editor, [text, `Theirs first ${text}`], [other, `${other} theirs`])
    await expect.poll(() => missing(mine, `Theirs first ${text}`, `${other} theirs`)).toEqual([])
  })

  test('another program deletes the record', async () => {
    const mine = `mine${++count}`
    await begin(editor)
    await app.page.keyboard.type(` and ${mine}`)
    // Where several records share a file, just the one being edited is cut out; otherwise the file
    // goes.
    if (record) await change(editor, [record, ''])
    else await rm(join(app.root, file))
    // What was put back moments ago may stand again before the page has missed it.
    const isBack = async () => (await app.read(file).catch(() => '')).includes(text)
    // The selector of the note that a record is gone, or undefined for an editor that has no
    // button to keep its text.
    const gone = keep && `${FRONT} .qm-gone-note`
    if (gone)
      await expect.poll(async () => !!(await app.page.$(gone)) || (await isBack())).toBe(true)
    // The note may not appear if the record came back first. Then there is nothing to press and
    // the field is left as usual.
    if (gone && (await app.page.$(gone))) await press(keep)
    else await finish(editor)
    await expect
      .poll(async () => (await missing(mine)).length === 0 || (await shown()).includes(mine))
      .toBe(true)
  })
})
