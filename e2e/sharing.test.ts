/*
 * Takes a Workspace through the ways of sharing it: found in a synced drive, joined or shared
 * through git, and moved into a drive while a Note is half typed. The tests play the other side
 * themselves, by writing files, making repositories in the app's home or answering on a local
 * port. They then check what the dialogs say and, where it matters, what is on disk or still in
 * the field. Each test has its own app, and its steps build on each other.
 */
import { execFileSync } from 'node:child_process'
import { once } from 'node:events'
import { mkdir, writeFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { barriers } from './axe'
import { files } from './editors'
import { fill, openAsAgent, pressKeys, startApp } from './harness'

const NOTES = 'studies/calls/sessions/ana/notes.yaml'
/**
 * The id is the same in each text made here, so 'Sighs', 'Closes the laptop' and 'Gives up' are
 * versions of one Note. That is why the dialog later speaks of one thing changed, and not of
 * several.
 */
const note = (text: string) => `notes:\n  - id: note-0123456789\n    text: ${text}\n`

test('a newcomer to a Workspace in a drive gives a name, and decides what two Macs changed at once', async () => {
  // The place is what makes this Workspace a shared one: nothing in its files says so.
  const app = await startApp({
    place: 'Library/CloudStorage/Dropbox/Team',
    files: {
      '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
      'studies/calls/study.yaml': 'id: study-0123456789\nname: Calls\n',
      'studies/calls/sessions/ana/session.yaml': 'id: session-0123456789\nname: Ana\n',
      [NOTES]: note('Sighs'),
    },
  })
  onTestFinished(app.quit)
  const { page, read } = app

  await page.waitForSelector('dialog ::-p-text(This Workspace is shared in Dropbox.)')
  await app.picture('sharing-join')
  await fill(page, 'dialog input[placeholder="Maya Okafor"]', 'Ana Lima')
  await page.locator('dialog ::-p-text(Continue)').click()
  // An open dialog could take the click meant for the chip, so this waits until none is open.
  await page.waitForFunction(() => !document.querySelector('dialog[open]'))

  await page.locator('.qm-sharing-chip ::-p-text(Shared in Dropbox)').click()
  await page.waitForSelector('.qm-sharing-popover ::-p-text(On this )')
  await app.picture('sharing-chip')
  await page.locator('.qm-sharing-popover ::-p-text(How to invite…)').click()
  await page.waitForSelector('dialog ::-p-text(It appears in their Dropbox once they accept.)')
  await app.picture('sharing-guide')
  await page.locator('dialog ::-p-text(Done)').click()

  // Ben's change comes first, and the drive keeps what was written here beside it.
  const mine = note('Closes the laptop')
  // Written through the app's page, unlike the two files after it. In the end the conflicted copy
  // has 'Closes the laptop' as well, while notes.yaml itself has 'Gives up'.
  await page.evaluate((...file) => quillmoor.workspace.writeFile(...file), NOTES, mine)
  // The copy has to lie in the same folder and be named as the drive names it: 'notes (…
  // conflicted copy …).yaml'.
  await app.write(NOTES.replace('.yaml', " (Ana's conflicted copy 2026-05-01).yaml"), mine)
  await app.write(NOTES, note('Gives up'))
  await page.locator('::-p-text(Pick what to keep…)').click()
  await page.waitForSelector(
    'dialog ::-p-text(One thing was changed both here and in Dropbox’s copy from Ana.)',
  )
  await page.locator('.qm-clash-side ::-p-text(Gives up)').click()
  await app.picture('sharing-conflict')
  // Has to come before Merge, which closes the dialog that is examined.
  expect(await barriers(page, 'dialog[open]')).toEqual([])
  await page.locator('dialog .qm-button-primary ::-p-text(Merge)').click()
  await page.waitForFunction(() => !document.querySelector('dialog[open]'))
  // Read once, without polling: the merged file must be on disk by the time the dialog is closed.
  expect(await read(NOTES)).toContain('Gives up')
  // Said after the dialog too, which may have closed in the middle of it.
  await page.waitForSelector('body > [data-says] ::-p-text(is merged)')
})

test('who joins a team through the welcome is asked for a name once', async () => {
  // Git runs this in place of ssh. It prints a refusal to stderr and ends with 255, the status ssh
  // itself gives for an error, so the git@ address below fails at once and without a network.
  const noKey = `sh -c 'echo "Permission denied (publickey)." >&2; exit 255'`
  const app = await startApp({ env: { GIT_SSH_COMMAND: noKey } })
  onTestFinished(app.quit)
  const { page, home } = app
  // An ordinary repository on disk can be joined by its path. Its workspace.json must be
  // committed, since a clone brings only what is in a commit.
  const remote = join(home, 'team')
  await mkdir(join(remote, '.quillmoor'), { recursive: true })
  await writeFile(join(remote, '.quillmoor/workspace.json'), '{"id":"ws-0123456789","format":1}')
  const git = (...args: string[]) => execFileSync('git', args, { cwd: remote })
  git('init', '-q')
  git('add', '.')
  // The name and email are given for this commit alone, so git needs no identity set up on the
  // machine.
  git('-c', 'user.name=Ben', '-c', 'user.email=', 'commit', '-qm', 'Start')

  // This app isn't at its first start, so the welcome is called up by its command.
  await page.locator('::-p-text(Search or run a command)').click()
  await page.keyboard.type('Show the welcome')
  await page.keyboard.press('Enter')
  const press = (text: string) =>
    page.locator(`.qm-setup-overlay button ::-p-text(${text})`).click()
  for (const text of ['Work in a team space', 'Join your team’s space', 'Git repository'])
    await press(text)
  const address = '#onb-git input'
  await fill(page, address, 'git@example.org:team/research.git')
  await page.keyboard.press('Enter')
  await page.waitForSelector('#onb-git ::-p-text(Paste the address that begins with https://)')
  await app.picture('join-ssh')
  // This is no address of any kind, so the answer differs from the one for ssh: it shows what an
  // address looks like.
  await fill(page, address, 'research')
  await page.keyboard.press('Enter')
  await page.waitForSelector('#onb-git ::-p-text(it looks like https://)')
  // A private repository asks here, where no terminal is.
  const host = createServer((_, answer) =>
    answer.writeHead(401, { 'WWW-Authenticate': 'Basic realm="x"' }).end(),
  ).listen(0, '127.0.0.1')
  // Port 0 lets the system pick a free port, which is known only once the server listens. The
  // event can't be missed below, as nothing is awaited between listen and once.
  onTestFinished(() => void host.close())
  await once(host, 'listening')
  const { port } = host.address() as AddressInfo
  // Typographic quotes around a pasted address must not spoil it. The path further down comes in
  // straight ones.
  await fill(page, address, `“http://127.0.0.1:${port}/team.git”`)
  await page.keyboard.press('Enter')
  await page.locator('#onb-git ::-p-text(Your name there)').click()
  await app.picture('join-sign-in')
  await page.keyboard.type('ana')
  const refused = '#onb-git ::-p-text(That sign-in wasn’t accepted)'
  // The server has answered 401 already, but nobody has tried to sign in yet, so nothing may be
  // called refused. This looks just once and doesn't wait; after the wrong password the same
  // selector is waited for.
  expect(await page.$(refused)).toBeNull()
  await fill(page, '#onb-git input[type=password]', 'wrong')
  await page.keyboard.press('Enter')
  await page.waitForSelector(refused)
  await page.emulateMediaFeatures([{ name: 'prefers-color-scheme', value: 'dark' }])
  await app.picture('join-sign-in-dark')

  await fill(page, address, `"${remote}"`)
  await page.keyboard.press('Enter')
  await fill(page, '#onb-name input', 'Ana Lima')
  for (const text of ['Continue', 'Continue without an agent', 'Open workspace']) await press(text)
  await page.waitForFunction(() => !document.querySelector('.qm-setup-overlay'))
  // The timeout is the success here: the name was given in the welcome, so no dialog may ask for
  // it again. The test therefore spends this second whenever it passes.
  await expect(page.waitForSelector('dialog[open]', { timeout: 1000 })).rejects.toThrow()
})

test('a Workspace is shared through a repository, and synced from the chip', async () => {
  const app = await startApp({
    files: {
      '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
      'studies/calls/study.yaml': 'id: study-0123456789\nname: Calls\n',
    },
  })
  onTestFinished(app.quit)
  const { page, home } = app
  // The space becomes a hyphen wherever the path is used, but the apostrophe stays in it. A string
  // given to replace changes the first match only, so the path of home must have no space itself.
  const remote = join(home, "Ana's repository.git")
  // Bare, because git by default refuses a push to the branch that is checked out. Naming the
  // branch makes it independent of the machine's git settings.
  execFileSync('git', ['init', '-q', '--bare', '-b', 'main', remote.replace(' ', '-')])

  await page.locator('.qm-sharing-chip ::-p-text(Not shared)').click()
  await page.locator('.qm-sharing-popover ::-p-text(Share this Workspace…)').click()
  await page.locator('dialog ::-p-text(Use a git repository…)').click()
  await fill(page, 'dialog input', '-')
  // Until git is found, Enter does nothing.
  await page.waitForSelector('dialog [type=submit]:enabled')
  await page.keyboard.press('Enter')
  await page.waitForSelector('dialog ::-p-text(That isn’t a repository address.)')
  // This has the form of a path, so it gets past the check that stopped '-', and fails only when
  // git finds nothing there.
  await fill(page, 'dialog input', join(home, 'nobody’s'))
  await page.keyboard.press('Enter')
  await page.waitForSelector('dialog ::-p-text(Sign in in the terminal)')
  await fill(page, 'dialog input', remote.replace(' ', '-'))
  await app.picture('sharing-git-form')
  await page.keyboard.press('Enter')
  await page.waitForSelector('dialog ::-p-text(How working through git goes)')
  await app.picture('sharing-git-guide')
  // "Done" has the focus; Tab goes round in the dialog, past nothing.
  const focused = () => page.evaluate(() => document.activeElement?.textContent)
  await page.keyboard.press('Tab')
  expect(await focused()).toBe('How working through git goes')
  // Goes back to "Done", so that Enter presses it.
  await pressKeys(page, 'Shift+Tab')
  await page.keyboard.press('Enter')
  await page.locator('dialog ::-p-text(Continue)').click()
  await page.waitForFunction(() => !document.querySelector('dialog[open]'))

  // One new file is one change: the chip counts 1 to send, and after the sync 1 is reported as
  // sent.
  await app.write('studies/calls/plan/plan.md', '# Plan\n')
  const chip = () => page.$eval('.qm-sharing-chip', (chip) => chip.textContent)
  await expect.poll(chip).toContain('1 to send')
  await page.locator('.qm-sharing-chip').click()
  // A disabled button can't take the focus, and Enter would then go elsewhere.
  await page.waitForSelector('.qm-git-sync .qm-button-primary:enabled')
  await page.focus('.qm-git-sync .qm-button-primary')
  await page.keyboard.press('Enter')
  await expect.poll(chip).not.toContain('to send')
  await page.waitForSelector('.qm-git-sync ::-p-text(Committed your changes, sent 1.)')
  // Who syncs by keyboard must find the focus on the button again, though it may be lost while the
  // sync runs.
  await expect.poll(focused).toBe('Sync')
  await app.picture('sharing-git-chip')
})

test('a half-written Note is there again once its Workspace was moved into a drive', async () => {
  const app = await startApp({ files })
  onTestFinished(app.quit)
  const { page, home } = app
  const box = '.qm-composer textarea'
  const openSession = () =>
    openAsAgent(page, { view: { id: 'research.session', ref: 'S01', title: 'Ana' } })
  await page.waitForSelector('[role=treeitem] ::-p-text(Trips)')
  await openSession()
  await page.locator(box).click()
  await page.keyboard.type('Half a thought')
  const drive = join(home, 'Library/CloudStorage/Dropbox')
  // The drive's folder must exist before the Workspace is shared into it.
  await mkdir(drive, { recursive: true })
  await page.evaluate((folder) => quillmoor.workspace.share(folder), drive)
  // The old field has to be gone first. Otherwise the next wait could find it with its text still
  // in it, and the test would pass without anything having been brought back.
  await page.waitForSelector(box, { hidden: true })
  await openSession()
  const typed = await page.waitForSelector(box)
  // The check for 'value' is needed for the type, as the handle stands for any element. Without a
  // value it gives false, which fails the comparison.
  expect(await typed?.evaluate((field) => 'value' in field && field.value)).toBe('Half a thought')
})
