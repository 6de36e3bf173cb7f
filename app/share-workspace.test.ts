/*
 * Takes one Workspace through the whole way of sharing on a drive: a cancelled pick, an unfit
 * folder, a move that works and a move that is refused. After each refusal it checks that the
 * Workspace open before is still the open one. The steps build on each other, as the last one
 * starts from the folder in Dropbox.
 */
import { mkdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { appWithoutWindow, write } from '../test/app-without-window'

test('an open Workspace is moved into a drive with its History, or stays where it is', async () => {
  const { home, platform, app, window } = await appWithoutWindow()
  const dropbox = join(home, 'Library/CloudStorage/Dropbox')
  await mkdir(join(dropbox, 'Team'), { recursive: true })
  await window.request('workspace:create', [home, 'Research', null])
  await window.request('workspace:writeFile', ['plan.md', 'Ask about prices'])
  // The answer is queued before the dialog is asked for; null stands for a researcher who cancels.
  const choose = (folder: string | null) => {
    platform.script.pickFolder.push(folder)
    return window.request('workspace:shareDialog')
  }
  const root = join(home, 'Research')

  expect(await choose(null)).toBeNull()
  const problem = expect.stringMatching(/Documents isn't in a drive folder\. Pick a folder in/)
  await mkdir(join(home, 'Documents'))
  const unfit = { folder: join(home, 'Documents'), target: null, drive: null, warnings: [] }
  expect(await choose(unfit.folder)).toEqual({ ...unfit, problem })
  // The dialog returns the problem as a value, while sharing itself rejects with it.
  await expect(window.request('workspace:share', [unfit.folder])).rejects.toThrow('in a drive')
  expect(app.workspace?.root).toBe(root)

  const target = join(dropbox, 'Team/Research')
  expect(await choose(join(dropbox, 'Team'))).toMatchObject({ target, drive: 'Dropbox' })
  // The page's last save comes as the Workspace closes.
  window.onSave(() => window.tell('workspace:writeFile', ['last.md', 'And about time']))
  expect(await window.request('workspace:share', [join(dropbox, 'Team')])).toMatchObject({
    root: target,
    shared: { via: 'drive', drive: 'Dropbox' },
  })
  expect(await readFile(join(target, 'last.md'), 'utf8')).toBe('And about time')
  // The edit was made before the move, so finding it here shows that the History came along.
  const labels = (await window.request('history:list')) as { label: string }[]
  expect(labels.map(({ label }) => label)).toContain('Edit plan.md')
  // The old root is gone from the list, or the menus would offer two of the same name.
  expect(await window.request('workspace:recent')).toEqual([
    { root: target, name: 'Research', missing: false },
  ])

  // Nothing is half done when the drive refuses.
  await write(join(home, 'Library/CloudStorage/Box-x/Research/a.md'), 'Taken')
  // Whether the refusal comes before the Workspace closes or from the move itself, the one in
  // Dropbox has to be open afterwards.
  const refused = window.request('workspace:share', [join(home, 'Library/CloudStorage/Box-x')])
  await expect(refused).rejects.toThrow('There is a Research in Box-x already.')
  expect(app.workspace?.root).toBe(target)
})
