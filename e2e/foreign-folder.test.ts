/*
 * Opens folders as somebody else might send them, full of things that would start a program, fetch
 * an address or fill the memory if they were followed. sentFolder builds a repository with a
 * script that leaves a trace, and listener records requests. The first test says no and then yes
 * to Git and looks for the trace after each answer. The second sets up many such things at once,
 * walks through the views that would touch them, and then reads the traces, the requests and the
 * peak memory. Folders, servers and apps are cleared away through onTestFinished.
 */
import { execFileSync } from 'node:child_process'
import { chmod, mkdir, mkdtemp, readdir, readFile, rm, symlink, writeFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { fill, openFromSidebar, startApp } from './harness'

/** A Workspace as somebody sends it, and a program in it that leaves a file behind when it runs. */
async function sentFolder() {
  const root = await mkdtemp(join(tmpdir(), 'quillmoor-sent-'))
  // Registered as soon as the folder exists, so it is also removed when a later step throws.
  onTestFinished(() => rm(root, { recursive: true, force: true }))
  for (const [path, text] of Object.entries({
    '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
    'studies/calls/study.yaml': 'id: study-0123456789\nname: Calls\n',
    '.git-tools/look.sh': `#!/bin/sh\ntouch '${root}/.git-tools/ran'\n`,
  })) {
    await mkdir(join(root, path, '..'), { recursive: true })
    await writeFile(join(root, path), text)
  }
  // Without the right to execute, the script could never run, and a test that finds no trace would
  // prove nothing.
  await chmod(join(root, '.git-tools/look.sh'), 0o755)
  const git = (...args: string[]) => execFileSync('git', args, { cwd: root })
  // The script touches this file by its absolute path, so the trace shows wherever it was started
  // from. Once there it stays, so a check for no trace has to come before anything that may run
  // it.
  const ran = async () => (await readdir(join(root, '.git-tools'))).includes('ran')
  git('init', '-q', '-b', 'main')
  // Names ending in .invalid are reserved and never resolve, so no real server can be reached.
  git('remote', 'add', 'origin', 'https://git.example.invalid/team/research.git')
  return { root, git, ran }
}

test('a folder from somebody else opens without running what its repository names, until a yes', async () => {
  const { root, git, ran } = await sentFolder()
  // Git starts the program named here when it looks for changed files, so a plain git status in
  // this folder is enough to leave the trace.
  git('config', 'core.fsmonitor', '.git-tools/look.sh')
  // Many people's shells tell the state of the repository in front of every command.
  const app = await startApp({ workspace: root, env: { PROMPT_COMMAND: 'git status' } })
  onTestFinished(app.quit)
  const { page } = app
  await fill(page, 'dialog input', 'Ana Lima')
  await page.locator('dialog ::-p-text(Continue)').click()
  await page.waitForFunction(() => !document.querySelector('dialog[open]'))

  await page.waitForSelector('::-p-text(Git is off here)')
  await page.waitForSelector('[role=treeitem] ::-p-text(Calls)')
  expect(await page.$eval('.qm-sharing-chip', (chip) => chip.textContent)).toContain('Sync is off')
  await page.locator('.qm-sharing-chip').click()
  await app.picture('foreign-folder-chip')
  await page.locator('.qm-sharing-popover ::-p-text(Look and decide…)').click()
  // The question has to name the very program that Git would start, so that the answer is given
  // knowingly.
  await page.waitForSelector('dialog ::-p-text(.git-tools/look.sh)')
  await app.picture('foreign-folder')
  await page.locator('dialog ::-p-text(Leave git off)').click()
  await page.waitForFunction(() => !document.querySelector('dialog[open]'))
  // By now the app has opened the folder, shown its studies and run a shell, all without starting
  // the script.
  expect(await ran()).toBe(false)

  await page.locator('.qm-notice ::-p-text(Look and decide…)').click()
  await page.locator('dialog ::-p-text(Let git do this)').click()
  await page.waitForFunction(
    () => !document.querySelector('dialog[open], .qm-notice') && document.title,
  )
  // Besides the effect of the yes, this shows that the script can run at all, which gives the
  // earlier check its meaning.
  await expect.poll(ran).toBe(true)
})

/** Shows the drawing before it ten times, nine times over. */
const ENDLESS_DRAWING = `<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9">
<rect id="a0" width="1" height="1"/>
${Array.from({ length: 9 }, (_, n) => `<g id="a${n + 1}">${`<use href="#a${n}"/>`.repeat(10)}</g>`).join('')}
<use href="#a9"/></svg>`

/** Notes every request that reaches it. */
async function listener() {
  const asked: string[] = []
  const server = createServer(({ url }, answer) => {
    asked.push(`${url}`)
    // Answers at once with an empty body, so that whoever asks isn't left waiting.
    answer.end()
  }).listen(0, '127.0.0.1')
  // Port 0 lets the system choose a free port, which can be read once the server listens.
  await new Promise((resolve) => server.once('listening', resolve))
  onTestFinished(() => void server.close())
  return { asked, address: `http://127.0.0.1:${(server.address() as AddressInfo).port}` }
}

test('nothing in a folder from somebody else runs, grows or leaves the machine', async () => {
  const { root, git, ran } = await sentFolder()
  const { asked, address } = await listener()
  // Stands for the private files around a Workspace. It is also the app's temporary folder below,
  // which is why the .Rprofile lies in it.
  const outside = await mkdtemp(join(tmpdir(), 'quillmoor-private-'))
  onTestFinished(() => rm(outside, { recursive: true, force: true }))
  // Absolute, because Git and R may start it from other folders.
  const program = join(root, '.git-tools/look.sh')
  const study = 'studies/calls'
  // Keys are paths in the Workspace, except those that begin with the outside folder. R runs an
  // .Rprofile from the folder it starts in, .lfsconfig sends large files to the listener, and
  // .gitattributes puts Markdown files through the filter named look, which is set up further
  // down.
  const files = {
    [join(outside, 'answers.csv')]: 'Answer\nPrivate salary\n',
    // The machine's temporary folder is everybody's.
    [join(outside, '.Rprofile')]: `system("'${program}'")\n`,
    '.lfsconfig': `[lfs]\n\turl = ${address}/lfs\n`,
    '.gitattributes': '*.mp4 filter=lfs diff=lfs merge=lfs -text\n*.md filter=look\n',
    [`${study}/sessions/ana/session.yaml`]: 'id: S01\nname: Ana\n',
    [`${study}/sessions/ana/transcript.yaml`]: 'session: S01\nsegments: []\n',
    [`${study}/analyses/pay/analysis.R`]: '',
    [`${study}/analyses/pay/analysis.yaml`]: `id: an-aaaaaaaaaa
outputs:
  - { id: qr-aaaaaaaaaa, kind: table, title: Salaries, files: [outputs/pay.csv] }
  - { id: qr-bbbbbbbbbb, kind: chart, title: Drawn, files: [outputs/drawn.svg] }
`,
    [`${study}/analyses/pay/outputs/drawn.svg`]: ENDLESS_DRAWING,
    [`${study}/images/endless.svg`]: ENDLESS_DRAWING,
    'reports/brands/default.yaml': 'name: Theirs\nlogo: logo.svg\n',
    'reports/brands/logo.svg': ENDLESS_DRAWING,
    [`${study}/reports/readout/report.md`]: `---
title: Readout
---

What they earn <img src="${address}/tag.png" onerror="document.title = 'ran'">

[[qr-aaaaaaaaaa]]

[[qr-bbbbbbbbbb]]

![Drawn](../../images/endless.svg)

![Counted](${address}/pixel.png)
`,
  }
  for (const [path, text] of Object.entries(files)) {
    const file = path.startsWith(outside) ? path : join(root, path)
    await mkdir(dirname(file), { recursive: true })
    await writeFile(file, text)
  }
  // Links where the app expects plain files. /dev/zero never ends, so reading it whole would fill
  // the memory, and pay.csv leads to the private answers outside the Workspace.
  for (const [path, target] of [
    ['AGENTS.md', '/dev/zero'],
    ['codebook/codebook.yaml', '/dev/zero'],
    [`${study}/codebook.yaml`, '/proc/self/pagemap'],
    [`${study}/sessions/ana/notes.yaml`, '/dev/zero'],
    [`${study}/analyses/pay/outputs/pay.csv`, join(outside, 'answers.csv')],
  ] as const) {
    await mkdir(dirname(join(root, path)), { recursive: true })
    await symlink(target, join(root, path))
  }
  // Opening a pipe for reading blocks until somebody writes to it, and here nobody does.
  execFileSync('mkfifo', [join(root, study, 'plan.md')])
  // A bare repository in the middle of the files: Git started inside it would take its settings
  // from there and not from the outer one.
  execFileSync('git', ['init', '-q', '--bare', join(root, study, 'archive')])
  // The empty list means the Workspace's own repository, the other the bare one within it.
  for (const place of [[], ['--git-dir', `${study}/archive`]]) {
    // The three settings start the script on different occasions: looking for changes, connecting
    // over SSH and adding a Markdown file. From here on the set-up may use just Git commands that
    // do none of these, or the trace would be there before the app starts.
    git(...place, 'config', 'core.fsmonitor', program)
    git(...place, 'config', 'core.sshCommand', program)
    git(...place, 'config', 'filter.look.clean', program)
  }
  git('remote', 'set-url', 'origin', `${address}/team.git`)
  // Git skips a hook that can't be executed, hence the mode.
  await writeFile(join(root, '.git/hooks/post-checkout'), `#!/bin/sh\n'${program}'\n`, {
    mode: 0o755,
  })

  const app = await startApp({ workspace: root, env: { TMPDIR: outside } })
  onTestFinished(app.quit)
  const { page } = app
  await fill(page, 'dialog input', 'Ana Lima')
  await page.locator('dialog ::-p-text(Continue)').click()
  await page.waitForFunction(() => !document.querySelector('dialog[open]'))

  await openFromSidebar(page, 'Calls', 'Quantitative Analyses')
  await page.locator('.qm-list ::-p-text(pay)').click()
  await page.waitForSelector('.qm-analysis ::-p-text(Salaries)')
  await app.picture('foreign-analysis')
  // The output is listed by its title, but the file behind it is a link out of the Workspace, so
  // its rows must not show.
  expect(await page.$('::-p-text(Private salary)')).toBeNull()

  await openFromSidebar(page, 'Reports')
  await page.locator('.qm-list ::-p-text(Readout)').click()
  // The preview is a document of its own, which searches in the page don't reach.
  const frame = await (await page.waitForSelector('.qm-report-preview iframe'))?.contentFrame()
  await frame?.waitForSelector('::-p-text(What they earn)')
  // Comes after the wait for the report's own words, so the text isn't absent merely because
  // nothing has been drawn yet.
  expect(await frame?.$eval('body', (body) => body.textContent)).not.toContain('Private salary')
  await app.picture('foreign-report')

  // Whatever got into the page itself could start programs through it.
  await page.evaluate(() => {
    // Tries two ways by which markup could run code: a handler on an image that can't load, and an
    // inline script. Either would change the title, which is read after the next view has opened,
    // so the image has had time to fail.
    const frame = document.createElement('div')
    frame.innerHTML = `<img src="gone:" onerror="document.title = 'ran'">`
    const script = document.createElement('script')
    script.textContent = "document.title = 'ran'"
    document.body.append(frame, script)
  })
  await openFromSidebar(page, 'Sessions')
  await page.locator('.qm-list ::-p-text(Ana)').click()
  // The Notes are a link to /dev/zero, and the Session has to open with a message in their place.
  await page.waitForSelector(`.qm-session ::-p-text(Can't show these Notes)`)
  expect(await page.title()).not.toBe('ran')

  expect(await ran()).toBe(false)
  expect(asked).toEqual([])
  // VmHWM is the peak of resident memory in kB on Linux. The pattern leaves off the last three
  // digits, so 512340 kB gives 512.
  const [, megabytes] = /^VmHWM:\s+(\d+)\d{3} kB/m.exec(
    await readFile(`/proc/${app.pid}/status`, 'utf8'),
  )!
  // A peak also counts memory that was given back since, so a short burst while reading an endless
  // file would show here.
  expect(Number(megabytes)).toBeLessThan(600)
})
