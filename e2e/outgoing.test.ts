/*
 * Checks what leaves a Workspace through git, what is held back and what the window says about it.
 * One side is the real app, the other a clone worked with plain git commands, and a bare
 * repository on disk stands between them. A test changes files on either side, syncs from the
 * window, and then reads the notices in the page and the list of files that reached the
 * repository.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { runProgram } from '../core/system/run-program'
import { barriers } from './axe'
import { startApp } from './harness'

const KIM = 'studies/calls/sessions/kim'

/** Ana's window, with a repository between her Workspace and Ben's clone. */
async function anaAndBen(files: Record<string, string>) {
  const app = await startApp({
    files: {
      '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
      'studies/calls/study.yaml': 'id: study-0123456789\nname: Calls\n',
      ...files,
    },
  })
  onTestFinished(app.quit)
  const { page, home, root } = app
  // The identity is given with each command, so that commits don't depend on the settings of the
  // machine. The code is checked here, so a command that fails stops the test where it happened.
  const git = async (folder: string, ...args: string[]) => {
    const identity = ['-c', 'user.name=Ben', '-c', 'user.email=ben@example.com']
    const result = await runProgram('git', [...identity, ...args], { cwd: join(home, folder) })
    expect(result).toMatchObject({ code: 0 })
    return result.out.toString()
  }
  // The order counts: the bare repository must be there before the Workspace is shared with it,
  // and the clone is made after that, so that it starts with what the window has sent.
  await git('.', 'init', '-q', '--bare', '-b', 'main', 'remote')
  await page.waitForSelector('::-p-text(Calls)')
  const remote = `file://${join(home, 'remote')}`
  await page.evaluate(async (address) => {
    await quillmoor.app.setMe({ name: 'Ana', email: 'ana@example.com' })
    await quillmoor.workspace.shareWithGit(address)
  }, remote)
  await git('.', 'clone', '-q', remote, 'ben')
  // Lists what the repository holds on main, not what the window believes it sent. The output ends
  // in a line break, so the list ends in an empty string; the checks therefore look for one path
  // or filter.
  const sent = async () => (await git('remote', 'ls-tree', '-r', '--name-only', 'main')).split('\n')
  const sync = async () => {
    // The panel may still be open from the sync before, so the chip is pressed only when the panel
    // isn't there.
    if (!(await page.$('.qm-git-sync'))) await page.click('.qm-sharing-chip')
    await page.locator('.qm-git-sync .qm-button-primary ::-p-text(Sync)').click()
  }
  const dark = (on: boolean) =>
    page.emulateMediaFeatures([{ name: 'prefers-color-scheme', value: on ? 'dark' : 'light' }])
  return { app, page, root, home, git, sent, sync, dark }
}

test('who has the recording of a Session that a teammate deleted is told, and can delete it', async () => {
  const { app, page, root, home, git, sent, sync, dark } = await anaAndBen({
    [`${KIM}/session.yaml`]: 'id: S01\nname: Kim\nrecording:\n  file: recording.mp4\n',
    [`${KIM}/recording.mp4`]: 'What Kim said',
  })
  // Removes what git tracks of the Session. The recording isn't sent, so it stays on the other
  // computer, and that is what the notice is about.
  await git('ben', 'rm', '-rq', KIM)
  // The team's usual lines, in place of the app's.
  await writeFile(join(home, 'ben/.gitignore'), 'node_modules/\n')
  await git('ben', 'commit', '-qam', 'Kim withdrew')
  await git('ben', 'push', '-q')
  await sync()
  await page.waitForSelector('.qm-notice ::-p-text(Ben deleted the Session “Kim”)')
  // Something harmless to send. Once it has arrived, the sync is known to be through, and the
  // check that no recording, state or history went along means something, even with the ignore
  // lines replaced.
  await writeFile(join(root, 'ideas.md'), 'Calls\n')
  await sync()
  await expect.poll(sent).toContain('ideas.md')
  expect((await sent()).filter((path) => /\.mp4$|state|history/.test(path))).toEqual([])
  await page.keyboard.press('Escape')
  await app.picture('left-recording')
  await dark(true)
  await app.picture('left-recording-dark')
  expect(await barriers(page, '.qm-notice')).toEqual([])
  await page.locator('.qm-notice ::-p-text(Delete the recording)').click()
  await page.waitForFunction(() => !document.querySelector('.qm-notice'))
  await expect(app.read(`${KIM}/recording.mp4`)).rejects.toThrow()
  // The newest change comes first in the list, here the deletion of the recording. Undoing it has
  // to bring back the file and the notice with it.
  await page.evaluate(async () => {
    const [last] = await quillmoor.history.list()
    await quillmoor.history.undo(last!.id)
  })
  expect(await app.read(`${KIM}/recording.mp4`)).toBe('What Kim said')
  await page.waitForSelector('.qm-notice ::-p-text(Ben deleted the Session “Kim”)')

  // Ben has the videos of his product in git LFS: Ana learns of it before her recordings go, too.
  await git('ben', 'pull', '-q')
  await writeFile(join(home, 'ben/.gitattributes'), '*.mp4 filter=lfs diff=lfs merge=lfs -text\n')
  // With -a, git commits only files that it tracks already. So the attributes file must have come
  // from the window's side: a new one would leave nothing to commit, and the command would fail.
  await git('ben', 'commit', '-qam', 'Videos')
  await git('ben', 'push', '-q')
  await sync()
  await page.waitForSelector('.qm-notice ::-p-text(Recordings go through git here)')
  await page.keyboard.press('Escape')
  await app.picture('recordings-go')
})

test('a survey export is imported before it goes out, or goes as it is', async () => {
  const { app, page, home, root, sent, sync, dark } = await anaAndBen({})
  const answers = 'Rose Ray,rose@example.com,31\nWill Fox,will@example.com,42\n'
  await writeFile(join(root, 'studies/calls/Customers.csv'), `Name,E-mail,Age\n${answers}`)
  await writeFile(join(root, 'panel.csv'), 'Phone\n+49 30 1234567\n+49 40 7654321\n')
  const tool = join(home, 'data/bin/quillmoor')
  const shell = { cwd: root, env: { HOME: home, PATH: process.env.PATH } }
  // The same rule holds on the command line: sync ends with code 1 and names the file on its error
  // output. The process gets only a home and a path to find programs.
  const { code, err } = await runProgram(tool, ['sync'], shell)
  expect([code, `${err}`]).toEqual([1, expect.stringContaining('Customers.csv are survey exports')])

  await page.locator('.qm-notice ::-p-text(Look and decide…)').click()
  await page.waitForSelector('dialog section[aria-label="Customers.csv"]')
  await app.picture('exports')
  await dark(true)
  await app.picture('exports-dark')
  // Back to light, so that the check for barriers and the later picture are made in light colours;
  // the test above checks its notice in dark ones.
  await dark(false)
  expect(await barriers(page, 'dialog[open]')).toEqual([])
  await page.locator('dialog section[aria-label="panel.csv"] ::-p-text(Send it as it is)').click()
  // The decision about one file takes away its section and leaves the other open.
  await page.waitForFunction(() => document.querySelectorAll('dialog[open] section').length === 1)
  await page.locator('dialog section[aria-label="Customers.csv"] ::-p-text(Import…)').click()
  await page.waitForSelector('dialog ::-p-text(Email addresses)')
  await app.picture('exports-import')
  await page.locator('dialog .qm-button-primary ::-p-text(Import 2 respondents)').click()
  // Both the dialog and the warning have to be gone before the sync, as open decisions hold it
  // back.
  await page.waitForFunction(() => !document.querySelector('dialog[open], .qm-notice-warning'))
  await sync()
  await expect.poll(sent).toContain('panel.csv')
  // The path of the export itself, studies/calls/Customers.csv, would match this pattern too. That
  // only three files are listed shows that it stayed behind and what the import made of it went
  // out.
  expect((await sent()).filter((path) => /customers/i.test(path))).toEqual([
    'studies/calls/surveys/customers/data.csv',
    'studies/calls/surveys/customers/dataset.yaml',
    'studies/calls/surveys/customers/schema.yaml',
  ])
})
