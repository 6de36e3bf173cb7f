/*
 * Drives the app without a real window and checks what its menus offer and what choosing an item
 * does: Open Recent and Open Folder… in the menu bar, the context menu of a path, and the request
 * that moves a path to the Trash. The platform here is scripted: a test pushes answers to
 * `platform.script` before the step that asks for them, and they are used in that order. What the
 * app asked or did is then read from `platform.calls`, whose entries start with the name of the
 * call, so the order of steps in a test matters.
 */
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { appWithoutWindow, folderWith, write } from '../../test/app-without-window'
import { sessionFiles } from '../../test/study-files'
import { openAsWorkspace } from '../open-workspace'
import type { MenuItem } from '../platform/platform'

/**
 * Separators and items with an empty label drop out, so the expected lists hold labelled items
 * only, in menu order.
 */
const labels = (items: readonly MenuItem[]) =>
  items.flatMap((item) => ('label' in item && item.label ? [item.label] : []))

test('Open Recent lists the Workspaces opened lately, and opens them', async () => {
  const { app, platform } = await appWithoutWindow()
  const recent = () => {
    const file = platform.menuBar.find(({ label }) => label === 'File')
    const item = file?.items.find((each) => 'submenu' in each)
    return item && 'submenu' in item ? item.submenu : []
  }
  // `recent` gives undefined until there is a File menu, so the first look is polled.
  await expect.poll(recent).toMatchObject([{ label: 'No recent Workspaces', disabled: true }])
  const first = await folderWith({})
  const second = await folderWith({})
  await openAsWorkspace(app, first)
  // What the window shows as open is in the menus already.
  const shown = vi.spyOn(app.window!, 'setTitle').mockImplementation(() => {
    // `replaceWith` waits for `remember`, which shows the menus anew, before it sets the title. So
    // the second folder has to be on top by now.
    expect(labels(recent())).toEqual([second, first])
  })
  await openAsWorkspace(app, second)
  // Without this count the test would pass even if the expectation inside the mock never ran.
  expect(shown).toHaveBeenCalledOnce()

  await platform.choose('File', 'Open Recent', first)
  await expect.poll(() => labels(recent())).toEqual([first, second])
  // Opening a folder that is gone fails in `prepare`, before `app.workspace` is replaced, so the
  // first one stays open. The choice doesn't wait for the opening, hence `idle`.
  await rm(second, { recursive: true })
  await platform.choose('File', 'Open Recent', second)
  await app.switches.idle()
  expect(app.workspace?.root).toBe(first)
})

test('a folder that the menu couldn’t open is told in a box', async () => {
  const { home, platform } = await appWithoutWindow()
  platform.script.pickFolder.push(join(home, 'gone'))
  await expect.poll(() => platform.menuBar.length).toBe(7)
  await platform.choose('File', 'Open Folder…')
  expect(platform.calls.at(-1)?.[1]).toMatchObject({
    message: 'Couldn’t open the folder',
    detail: expect.stringContaining('There is no '),
  })
})

const REVEAL = ['Reveal in Finder', 'Copy Path', 'Copy Relative Path']
const CHANGE = ['Rename…', 'Move to Trash…']
const ASK = 'Ask Agent About This File'

// New items are for folders only. The root lacks Rename and Trash, and Run Skill stands at the
// skill's folder and its SKILL.md, but not at another file beside it.
test.each([
  ['', 'dir', ['New File…', 'New Folder…', ASK, ...REVEAL]],
  ['studies/a', 'dir', ['New File…', 'New Folder…', ASK, ...REVEAL, ...CHANGE]],
  ['skills/hello', 'dir', ['New File…', 'New Folder…', 'Run Skill', ASK, ...REVEAL, ...CHANGE]],
  ['skills/hello/SKILL.md', 'file', ['Run Skill', ASK, ...REVEAL, ...CHANGE]],
  ['skills/hello/notes.md', 'file', [ASK, ...REVEAL, ...CHANGE]],
])('the context menu of %j', async (path, kind, expected) => {
  const { app, platform, window } = await appWithoutWindow()
  const root = await folderWith({})
  await openAsWorkspace(app, root)
  // One answer for each of the two requests: the first choice is handed back to the window, the
  // second is carried out by the app, which gives null.
  platform.script.showMenu.push(ASK, 'Copy Path')
  expect(await window.request('workspace:itemMenu', [path, kind])).toBe('ask-agent')
  expect(labels(platform.calls.at(-1)?.[1] as MenuItem[])).toEqual(expected)
  expect(await window.request('workspace:itemMenu', [path, kind])).toBeNull()
  expect(platform.calls.at(-1)).toEqual(['copy', { text: join(root, path) }])
})

test('a Study in a synced drive offers to free its recordings’ space, or says why not', async () => {
  const { app, home, platform, window } = await appWithoutWindow()
  const root = join(home, 'Library/CloudStorage/Dropbox/Research')
  // The recording is 1500 bytes on this disk, so nothing is left to download (0 B) and 1.5 KB
  // could be freed. That item is still disabled, as `freeUp` holds a reason.
  const files = {
    ...sessionFiles('a', 'S01', {}, 'recording:\n  file: talk.mp4\n'),
    'studies/a/sessions/s01/talk.mp4': 'x'.repeat(1500),
  }
  for (const [path, text] of Object.entries(files)) await write(join(root, path), text)
  await openAsWorkspace(app, root)
  await window.request('workspace:itemMenu', ['studies/a', 'dir'])
  const [, items] = platform.calls.at(-1) as [string, MenuItem[]]
  expect(items.slice(3, 6)).toMatchObject([
    { label: 'Download All Recordings (0 B)', disabled: true },
    {
      label: 'Free Up Space for All Recordings (1.5 KB)',
      disabled: true,
      detail: 'Use Finder → Remove Download for this drive (Dropbox).',
    },
    { separator: true },
  ])
})

test('only what the researcher agreed to goes to the Trash, and never the whole Workspace', async () => {
  const { app, platform, window } = await appWithoutWindow()
  const root = await folderWith({ 'drafts/a.md': '' })
  await openAsWorkspace(app, root)
  // Four spellings of the root: `entryOf` has to bring each down to an empty path, on which
  // `trash` throws before it asks.
  for (const path of ['', '.', 'drafts/..', root])
    await expect(window.request('workspace:trash', [path])).rejects.toThrow(
      'Cannot delete the Workspace root',
    )
  await expect(window.request('workspace:trash', ['../x'])).rejects.toThrow('outside the Workspace')
  expect(platform.calls.filter(([name]) => name === 'ask')).toEqual([])

  // No answer is scripted here, and anything but button 0 counts as a no.
  expect(await window.request('workspace:trash', ['drafts/a.md'])).toBe(null)
  platform.script.ask.push('Move to Trash')
  expect(await window.request('workspace:trash', ['drafts/a.md'])).not.toBe(null)
  // The last three calls are the question without an answer, the one with, and the move. Had the
  // first request moved the file too, a `trash` call would stand in the place of `question`.
  const [question, , answered] = platform.calls.slice(-3)
  expect(question).toMatchObject(['ask', { message: 'Move "a.md" to the Trash?' }, undefined])
  expect(answered).toEqual(['trash', join(root, 'drafts/a.md')])
})
