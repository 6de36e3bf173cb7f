import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { runProgram } from '../core/system/run-program'
import { startApp } from './harness'

const NOTES = 'studies/calls/sessions/ana/notes.yaml'
const note = (text: string) => `notes:\n  - id: note-0123456789\n    text: ${text}\n`

test('a team’s clash in git is settled in the window, and the tool syncs as the button does', async () => {
  const app = await startApp({
    files: {
      '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
      'studies/calls/study.yaml': 'id: study-0123456789\nname: Calls\n',
      'studies/calls/sessions/ana/session.yaml': 'id: session-0123456789\nname: Ana\n',
      [NOTES]: note('Closes the laptop'),
    },
  })
  onTestFinished(app.quit)
  const { page, read, root } = app
  const sync = async () => {
    const shell = { cwd: root, env: { HOME: app.home, PATH: process.env.PATH } }
    const tool = join(app.home, 'data/bin/quillmoor')
    const { code, out, err } = await runProgram(tool, ['sync'], shell)
    return { code, said: `${out}${err}`.trim() }
  }
  const git = async (folder: string, ...args: string[]) => {
    const identity = ['-c', 'user.name=Ben', '-c', 'user.email=ben@example.com']
    const cwd = join(app.home, folder)
    expect(await runProgram('git', [...identity, ...args], { cwd })).toMatchObject({ code: 0 })
  }
  await git('.', 'init', '-q', '--bare', '-b', 'main', 'remote')
  await page.waitForSelector('::-p-text(Calls)')
  const remote = `file://${join(app.home, 'remote')}`
  await page.evaluate(async (address) => {
    await quillmoor.app.setMe({ name: 'Ana', email: 'ana@example.com' })
    await quillmoor.workspace.shareWithGit(address)
  }, remote)
  await git('.', 'clone', '-q', remote, 'ben')
  await writeFile(join(app.home, 'ben', NOTES), note('Gives up'))
  await git('ben', 'commit', '-qam', 'Notes')
  await git('ben', 'push', '-q')

  await writeFile(join(root, NOTES), note('Calls a friend'))
  expect(await sync()).toEqual({
    code: 1,
    said: `You and your team both changed the same thing in ${NOTES}. Pick what to keep… to finish the pull, or Undo the pull, then Sync again.`,
  })
  await page.locator('::-p-text(Pick what to keep…)').click()
  await page.locator('.qm-clash-side ::-p-text(Gives up)').click()
  await app.picture('git-clash')
  await page.locator('dialog .qm-button-primary ::-p-text(Merge)').click()
  await page.waitForFunction(() => !document.querySelector('dialog[open]'))
  expect(await read(NOTES)).toContain('Gives up')
  expect(await sync()).toEqual({ code: 0, said: 'Sent 2.' })
}, 180_000)
