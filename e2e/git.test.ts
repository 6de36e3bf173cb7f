/*
 * Drives the real app through sharing a Workspace over git, with a bare repository in the app's
 * temporary home folder as the remote. Both tests share first, then change files, then sync. In
 * one, a second clone pushes a competing change and the sync runs as a command-line tool, whose
 * exit code and words are compared. In the other, the sync is pressed in the window and its
 * questions about names are answered there. The remote and the clone go with the home folder when
 * the app quits.
 */
import { mkdir, readdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { runProgram } from '../core/system/run-program'
import { barriers } from './axe'
import { startApp } from './harness'

const NOTES = 'studies/calls/sessions/ana/notes.yaml'
/**
 * The id is the same in each version, so two versions differ in their text alone and clash on the
 * same line.
 */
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
  // Registered before anything can fail, so a failed expectation still ends the app and removes
  // its home folder.
  onTestFinished(app.quit)
  const { page, read, root } = app
  const sync = async () => {
    const shell = { cwd: root, env: { HOME: app.home, PATH: process.env.PATH } }
    const tool = join(app.home, 'data/bin/quillmoor')
    const { code, out, err } = await runProgram(tool, ['sync'], shell)
    // Output comes before errors, whichever was written first, and without the last line break, so
    // the whole message can be compared.
    return { code, said: `${out}${err}`.trim() }
  }
  const git = async (folder: string, ...args: string[]) => {
    // Given with each command, so a commit also works where git has no user set up. `-c` belongs
    // to git itself and must stand before the subcommand.
    const identity = ['-c', 'user.name=Ben', '-c', 'user.email=ben@example.com']
    const cwd = join(app.home, folder)
    expect(await runProgram('git', [...identity, ...args], { cwd })).toMatchObject({ code: 0 })
  }
  // Bare, as git by default refuses a push to the branch that a repository has checked out.
  await git('.', 'init', '-q', '--bare', '-b', 'main', 'remote')
  await page.waitForSelector('::-p-text(Calls)')
  const remote = `file://${join(app.home, 'remote')}`
  // This function runs in the page, which can't see the test's variables, so the address is handed
  // over as an argument.
  await page.evaluate(async (address) => {
    await quillmoor.app.setMe({ name: 'Ana', email: 'ana@example.com' })
    await quillmoor.workspace.shareWithGit(address)
  }, remote)
  // Must follow the sharing: an empty remote would give Ben no notes to overwrite, and `commit -a`
  // takes in only files that git already tracks.
  await git('.', 'clone', '-q', remote, 'ben')
  await writeFile(join(app.home, 'ben', NOTES), note('Gives up'))
  await git('ben', 'commit', '-qam', 'Notes')
  await git('ben', 'push', '-q')

  // Both sides now differ from the state they shared: "Closes the laptop" became "Gives up" on the
  // remote and "Calls a friend" here.
  await writeFile(join(root, NOTES), note('Calls a friend'))
  expect(await sync()).toEqual({
    code: 1,
    said: `You and your team both changed the same thing in ${NOTES}. Pick what to keep… to finish the pull, or Undo the pull, then Sync again.`,
  })
  // The tool ran as a process of its own, so the window may show the clash a little later. The
  // locator waits for it.
  await page.locator('::-p-text(Pick what to keep…)').click()
  await page.locator('.qm-clash-side ::-p-text(Gives up)').click()
  await app.picture('git-clash')
  expect(await barriers(page, 'dialog[open]')).toEqual([])
  await page.locator('dialog .qm-button-primary ::-p-text(Merge)').click()
  // A click doesn't wait for what it sets off, so the file is read only once the dialog has gone.
  await page.waitForFunction(() => !document.querySelector('dialog[open]'))
  expect(await read(NOTES)).toContain('Gives up')
  expect(await sync()).toEqual({ code: 0, said: 'Sent 2.' })
})

test('a Sync that finds names asks in the window whom they mean, also with the keyboard', async () => {
  const app = await startApp({
    files: {
      '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
      'studies/calls/study.yaml': 'id: study-0123456789\nname: Calls\n',
    },
  })
  onTestFinished(app.quit)
  const { page, root, home } = app
  // Gives back the result unchecked, unlike its namesake in the test above, because the poll
  // further down reads the output.
  const git = (...args: string[]) => runProgram('git', args, { cwd: root })
  await runProgram('git', ['init', '-q', '--bare', '-b', 'main', 'remote'], { cwd: home })
  const survey = join(home, 'Customers.csv')
  await writeFile(
    survey,
    'First name,Country,Rating\nRose,Germany,1\nGrace,Germany,2\nWill,Germany,3\n',
  )
  await page.waitForSelector('::-p-text(Calls)')
  await page.evaluate(
    async (remote, source) => {
      await quillmoor.app.setMe({ name: 'Ana', email: 'ana@example.com' })
      await quillmoor.workspace.shareWithGit(remote)
      // One entry for each column, in the order of the header: first name and country are private,
      // the rating is data. Spreading it below makes a mutable copy of the readonly tuple.
      const columns = [{ keep: 'private' }, { keep: 'private' }, { keep: 'data' }] as const
      const asked = { study: 'studies/calls', source, columns: [...columns], keepRaw: true }
      await quillmoor.run('research', 'importDataset', asked)
    },
    `file://${join(home, 'remote')}`,
    survey,
  )
  // Holds the survey's private words in different roles: Rose as a person, Grace in "Grace
  // period", and "will" as a verb. The survey has "Will", so the search ignores case, and the
  // heading shows the word as written here.
  await writeFile(
    join(root, 'studies/calls/ideas.md'),
    'Errors are the worst. Rose gave up after the second one.\nGrace period: 14 days\n\nPeople will pay for it in Germany. Others will not.\n',
  )
  // Thirty lines, from "Rose from 3 to 4" up to "Rose from 3 to 33", make the list long enough to
  // test its scrolling.
  const many = Array.from({ length: 30 }, (_, n) => `Rose from 3 to ${n + 4} in May.`)
  await writeFile(join(root, 'more.md'), `${many.join('\n')}\nMade in Germany\n`)

  const sync = async () => {
    // The panel may still be open from an earlier call, and the chip is then left alone.
    if (!(await page.$('.qm-git-sync'))) await page.click('.qm-sharing-chip')
    await page.locator('.qm-git-sync .qm-button-primary').click()
  }
  await sync()
  await page.waitForSelector('.qm-names section')
  const words = () => page.$$eval('.qm-names h3', (all) => all.map((each) => each.textContent))
  expect(await words()).toEqual(['Rose', 'Grace', 'Germany', 'will'])
  await app.picture('names')
  const top = () => page.$eval('dialog[open] h2', (title) => title.getBoundingClientRect().top)
  expect(await top()).toBeGreaterThan(0)
  expect(await barriers(page, 'dialog[open]')).toEqual([])
  await page.emulateMediaFeatures([{ name: 'prefers-color-scheme', value: 'dark' }])
  await app.picture('names-dark')

  // Focus scrolls a button into view, so each is measured right after its own focus. Its lower
  // edge must not reach below the top of the dialog's foot, which would cover it.
  const reached = await page.$$eval('.qm-names-list button', (all) => {
    const foot = document.querySelector('.qm-dialog-buttons')!
    return all.map((each) => {
      each.focus()
      return each.getBoundingClientRect().bottom <= foot.getBoundingClientRect().top
    })
  })
  expect(reached).not.toContain(false)
  // The loop left the focus on the last button, where Enter would press that button.
  await page.focus('.qm-names-list')

  // Whoever was typing when it opened has said nothing.
  await page.keyboard.press('Enter')
  expect(await page.$$('.qm-names [data-answered=true]')).toHaveLength(0)
  // This answer lasts: the next sync asks about Grace, Germany and will, but no longer about Rose.
  await page.locator('.qm-names section[aria-label=Rose] ::-p-text(These name nobody)').click()
  // Pressing a place closes the dialog with questions still open, and leads to that line in the
  // editor.
  await page.locator('.qm-names-place ::-p-text(Grace)').click()
  await page.waitForFunction(() => !document.querySelector('dialog[open]'))
  await page.waitForSelector('.qm-tab ::-p-text(ideas.md)')
  await page.waitForSelector('.cm-activeLine ::-p-text(Grace period)')
  await app.picture('names-bar')

  await sync()
  await page.waitForSelector('.qm-names section')
  expect(await words()).toEqual(['Grace', 'Germany', 'will'])
  // `nth-of-type` counts from 1, so n = 0 is the first section. Answered sections have to keep
  // their place for the count to hold. The third answer closes the dialog.
  for (let n = 0; n < 3; n++) {
    await page.focus(`.qm-names section:nth-of-type(${n + 1}) header button`)
    await page.keyboard.press('Space')
  }
  await page.waitForFunction(() => !document.querySelector('dialog[open]'))
  // Sending goes on after the dialog has closed, hence the poll. A push also updates `origin/main`
  // in the Workspace's own repository, so no fetch is needed.
  await expect
    .poll(async () => (await git('show', 'origin/main:more.md')).out.toString())
    .toContain('Rose')

  // After a power cut nobody knows the names: they come back from the survey's export.
  const store = join(home, 'data/private/ws-0123456789')
  const [kept = ''] = (await readdir(store)).filter((name) => name.endsWith('.json'))
  await writeFile(join(store, kept), '')
  // Names are looked for in paths too: the only heading to come is "rose", spelled as this folder
  // is.
  await mkdir(join(root, 'rose'))
  await writeFile(join(root, 'rose/x.md'), 'x')
  await sync()
  await page.waitForSelector('dialog ::-p-text(Customers)')
  await app.picture('names-lost')
  await page.locator('dialog ::-p-text(Import again)').click()
  await page.waitForSelector('.qm-names section[aria-label=rose]')
  // Grace, Germany and will were answered before the store was emptied, and aren't asked about
  // again.
  expect(await words()).toEqual(['rose'])
  await app.picture('names-file')
  await page.locator('.qm-names-place').click()
  await page.waitForSelector('[role=treeitem] ::-p-text(rose)')
})
