/*
 * Takes the disk with the Workspace away by renaming a folder above it, and follows what is typed
 * until it is either saved or discarded. Both tests rename the folder, type, close tabs and rename
 * it back, then look at the files and fields. The first stays in one Workspace; the second also
 * goes through a change of Workspace and a restart of the app.
 */
import { mkdir, rename } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { files } from './editors'
import { openAsAgent, openFromSidebar, type RunningApp, startApp } from './harness'

test('what is typed while a folder above the Workspace has another name is saved soon after', async () => {
  const plan = 'studies/trips/plan/plan.md'
  // The place puts the Workspace below Disk, so renaming Disk makes its path lead nowhere while
  // the files stay whole.
  const app = await startApp({
    files: { ...files, [plan]: '# Plan\n\nWhy they leave.\n' },
    place: 'Disk/Research',
  })
  onTestFinished(app.quit)
  const { page } = app
  const closeTab = () => page.locator('.qm-tab-front .qm-tab-close').click()
  await openFromSidebar(page, 'Trips', 'Plan')
  await page.locator('.cm-line ::-p-text(Why they leave.)').wait()
  await openAsAgent(page, {
    view: { id: 'research.session', ref: 'S01', title: 'Ana' },
    at: { time: 0, note: 'note-0000000001' },
  })
  await page.locator('.qm-note-open [aria-label=Note]').click()
  await page.keyboard.press('End')

  const disk = join(app.home, 'Disk')
  await rename(disk, `${disk} away`)
  await page.keyboard.type(' and went home')
  await page.locator('[aria-label="New note"]').click()
  await page.keyboard.type('Half a Note')
  await page.keyboard.press('Enter')
  await page.waitForSelector("::-p-text(The Workspace isn't at)")
  // Nobody deleted the Note: it can be read and written on.
  expect(await page.$('.qm-gone-note')).toBeNull()
  await app.picture('away')
  await page.locator('.qm-tab ::-p-text(Plan)').click()
  await page.locator('.cm-line ::-p-text(Why they leave.)').click()
  await page.keyboard.press('End')
  await page.keyboard.type(' And when.')
  // The tab closes with words that could not be written, so they have to be kept outside of it.
  await closeTab()
  await page.waitForSelector("::-p-text(Couldn't save plan.md)")

  await rename(`${disk} away`, disk)
  const written = async () => [
    await app.read('studies/trips/sessions/ana/notes.yaml'),
    await app.read(plan),
  ]
  // Nothing is pressed after the folder is back: the app has to write both files by itself, hence
  // the poll.
  await expect
    .poll(written)
    .toEqual([
      expect.stringContaining('in the queue and went home'),
      expect.stringContaining('Why they leave. And when.'),
    ])
  // A new Note waits in its box.
  expect(await page.$eval('[aria-label="New note"]', (box) => 'value' in box && box.value)).toBe(
    'Half a Note',
  )
})

const NOTE = '.qm-note-open [aria-label=Note]'

/**
 * Opens the session at the given Note and clicks into its field, so that the keys pressed next go
 * there.
 */
async function openNote({ page }: RunningApp, note: string): Promise<void> {
  const view = { id: 'research.session', ref: 'S01', title: 'Ana' }
  await openAsAgent(page, { view, at: { time: 0, note } })
  await page.locator(NOTE).click()
}

test('words typed meanwhile wait for their Workspace; discarded ones never come back', async () => {
  const first = await startApp({ files, place: 'Disk/Research' })
  const { home, page, root } = first
  const disk = join(home, 'Disk')
  // The cursor is set while the folder is still in place and the words come after the rename. Disk
  // stays away when this returns; the caller has to rename it back.
  const typeWhileAway = async (note: string, words: string) => {
    await openNote(first, note)
    await page.keyboard.press('End')
    await rename(disk, `${disk} away`)
    await page.keyboard.type(words)
    await page.locator('.qm-tab-front .qm-tab-close').click()
    await page.waitForSelector("::-p-text(What you wrote couldn't be saved)")
  }
  const open = (root: string) =>
    page.evaluate(async (root) => void (await quillmoor.workspace.openPath(root)), root)
  await page.waitForSelector('[role=treeitem] ::-p-text(Trips)')
  await typeWhileAway('note-0000000001', ' and went home')
  await mkdir(join(home, 'Other'))
  // Another Workspace is open when the disk returns, so the words must wait until their own is
  // opened again.
  await open(join(home, 'Other'))
  await rename(`${disk} away`, disk)
  await open(root)
  const notes = () => first.read('studies/trips/sessions/ana/notes.yaml')
  await expect.poll(notes).toContain('in the queue and went home')

  await typeWhileAway('note-0000000002', ' for good')
  // This time the app ends with the words unsaved, and the next one finds them through the same
  // home folder.
  await first.closeWindow()
  await rename(`${disk} away`, disk)
  const app = await startApp({ home, workspace: root })
  onTestFinished(app.quit)
  await app.page.locator('::-p-text(Discard)').click()
  await openNote(app, 'note-0000000002')
  // The Note has its old text, without " for good", so discarding held.
  expect(await app.page.$eval(NOTE, (field) => 'value' in field && field.value)).toBe('She left')
})
