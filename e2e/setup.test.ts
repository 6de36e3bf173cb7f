/*
 * Drives the app through its first start: one test goes on without an agent, the other installs a
 * fake one midway and checks that the chosen request reaches it. Each test starts an app of its
 * own and registers its quit at once, so a failed expectation still closes it. The steps can't be
 * reordered, since each press needs the screen that the one before it brought up.
 */
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { agentLog, installFakeAgents } from '../test/fake-agent/install'
import { startApp } from './harness'

test('the first start leads to a Workspace with a Study, and doesn’t come again', async () => {
  const app = await startApp({ firstStart: true, env: { SHELL: '/bin/sh' } })
  onTestFinished(app.quit)
  const { page, home } = app
  // Looks inside the overlay alone, so a button with the same text behind it is never hit. The
  // locator waits for its button, which lets presses follow each other directly.
  const press = (label: string) =>
    page.locator(`.qm-setup-overlay button ::-p-text(${label})`).click()

  await page.waitForSelector('.qm-welcome ::-p-text(Version)')
  await app.picture('setup-welcome')
  await press('Create a workspace')
  await page.waitForSelector('.qm-folder-tree ::-p-text(first-study)')
  // Nothing is clicked first, so the name field must already have the focus.
  await page.keyboard.type('Calls and visits')
  await page.waitForSelector('.qm-folder-tree ::-p-text(Documents/Calls and visits/)')
  await app.picture('setup-workspace')
  await page.keyboard.press('Enter')

  await page.waitForSelector('.qm-setup-title ::-p-text(Step 2 of 3 · Optional)')
  await page.waitForSelector('.qm-agent-card ::-p-text(Not found)')
  await app.picture('setup-agent')
  await press('Continue without an agent')
  await page.waitForSelector('.qm-summary-row ::-p-text(Documents/Calls and visits)')
  await app.picture('setup-ready')
  await press('Import survey data')
  await press('Open workspace')

  // What was chosen to start with begins at once.
  await page.waitForSelector('dialog ::-p-text(Cancel)')
  await app.picture('setup-done')
  // The typed name is the folder's name on disk, spaces kept.
  expect(await readdir(join(home, 'Documents/Calls and visits/studies'))).toEqual(['first-study'])
})

test('an agent installed during the set-up starts with what was asked of it', async () => {
  const app = await startApp({ firstStart: true, env: { SHELL: '/bin/sh' } })
  onTestFinished(app.quit)
  const { page, home } = app
  const press = (label: string) =>
    page.locator(`.qm-setup-overlay button ::-p-text(${label})`).click()
  await press('Explore a sample study')
  await page.waitForSelector('.qm-agent-card ::-p-text(Not found)')
  // Comes after "Not found" was shown, so only the new scan can find it.
  await installFakeAgents(home, 'claude')
  await press('Scan again')
  await press('Use Claude Code')
  await press('Plan a Study with your agent')
  await press('Open workspace')
  // An entry in the log may have no request. Polled, because the agent starts some time after the
  // last press.
  const requests = async () => (await agentLog(home)).map(({ request }) => request?.trim())
  await expect.poll(requests).toContain('/hello')
})
