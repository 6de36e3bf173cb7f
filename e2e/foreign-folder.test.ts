import { execFileSync } from 'node:child_process'
import { chmod, mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { startApp } from './harness'

/** A Workspace as somebody sends it, and a program in it that leaves a file behind when it runs. */
async function sentFolder() {
  const root = await mkdtemp(join(tmpdir(), 'quillmoor-sent-'))
  onTestFinished(() => rm(root, { recursive: true, force: true }))
  for (const [path, text] of Object.entries({
    '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
    'studies/calls/study.yaml': 'id: study-0123456789\nname: Calls\n',
    '.git-tools/look.sh': `#!/bin/sh\ntouch '${root}/.git-tools/ran'\n`,
  })) {
    await mkdir(join(root, path, '..'), { recursive: true })
    await writeFile(join(root, path), text)
  }
  await chmod(join(root, '.git-tools/look.sh'), 0o755)
  const git = (...args: string[]) => execFileSync('git', args, { cwd: root })
  const ran = async () => (await readdir(join(root, '.git-tools'))).includes('ran')
  git('init', '-q', '-b', 'main')
  git('remote', 'add', 'origin', 'https://git.example.invalid/team/research.git')
  return { root, git, ran }
}

test('a folder from somebody else opens without running what its repository names, until a yes', async () => {
  const { root, git, ran } = await sentFolder()
  git('config', 'core.fsmonitor', '.git-tools/look.sh')
  // Many people's shells tell the state of the repository in front of every command.
  const app = await startApp({ workspace: root, env: { PROMPT_COMMAND: 'git status' } })
  onTestFinished(app.quit)
  const { page } = app
  await page.locator('dialog input').fill('Ana Lima')
  await page.locator('dialog ::-p-text(Continue)').click()
  await page.waitForFunction(() => !document.querySelector('dialog[open]'))

  await page.waitForSelector('::-p-text(Git is off here)')
  await page.waitForSelector('[role=treeitem] ::-p-text(Calls)')
  expect(await page.$eval('.qm-sharing-chip', (chip) => chip.textContent)).toContain('Sync is off')
  await page.click('.qm-sharing-chip')
  await app.picture('foreign-folder-chip')
  await page.locator('.qm-sharing-popover ::-p-text(Look and decide…)').click()
  await page.waitForSelector('dialog ::-p-text(.git-tools/look.sh)')
  await app.picture('foreign-folder')
  await page.locator('dialog ::-p-text(Leave git off)').click()
  await page.waitForFunction(() => !document.querySelector('dialog[open]'))
  expect(await ran()).toBe(false)

  await page.locator('.qm-notice ::-p-text(Look and decide…)').click()
  await page.locator('dialog ::-p-text(Let git do this)').click()
  await page.waitForFunction(
    () => !document.querySelector('dialog[open], .qm-notice') && document.title,
  )
  await expect.poll(ran).toBe(true)
})
