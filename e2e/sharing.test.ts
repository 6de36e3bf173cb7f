import { expect, onTestFinished, test } from 'vitest'
import { startApp } from './harness'

const NOTES = 'studies/calls/sessions/ana/notes.yaml'
const note = (text: string) => `notes:\n  - id: note-0123456789\n    text: ${text}\n`

test('a newcomer to a Workspace in a drive gives a name, and decides what two Macs changed at once', async () => {
  const app = await startApp({
    place: 'Library/CloudStorage/Dropbox/Team',
    files: {
      '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
      'studies/calls/study.yaml': 'id: study-0123456789\nname: Calls\n',
      'studies/calls/sessions/ana/session.yaml': 'id: session-0123456789\nname: Ana\n',
      [NOTES]: note('Closes the laptop'),
      [NOTES.replace('.yaml', " (Ben's conflicted copy 2026-05-01).yaml")]: note('Gives up'),
    },
  })
  onTestFinished(app.quit)
  const { page, read } = app

  await page.waitForSelector('dialog ::-p-text(This Workspace is shared in Dropbox.)')
  await app.picture('sharing-join')
  await page.locator('dialog input[placeholder="Maya Okafor"]').fill('Ana Lima')
  await page.locator('dialog ::-p-text(Continue)').click()

  await page.locator('.qm-sharing-chip ::-p-text(Shared in Dropbox)').click()
  await page.waitForSelector('.qm-sharing-popover ::-p-text(On this Mac only)')
  await app.picture('sharing-chip')
  await page.locator('.qm-sharing-popover ::-p-text(How to invite…)').click()
  await page.waitForSelector('dialog ::-p-text(It appears in their Dropbox once they accept.)')
  await app.picture('sharing-guide')
  await page.locator('dialog ::-p-text(Done)').click()

  await page.locator('::-p-text(Pick what to keep…)').click()
  await page.waitForSelector(
    'dialog ::-p-text(One thing was changed both here and in Dropbox’s copy from Ben.)',
  )
  await page.locator('.qm-clash-side ::-p-text(Gives up)').click()
  await app.picture('sharing-conflict')
  await page.locator('dialog .qm-button-primary ::-p-text(Merge)').click()
  await page.waitForFunction(() => !document.querySelector('dialog[open]'))
  expect(await read(NOTES)).toContain('Gives up')
})
