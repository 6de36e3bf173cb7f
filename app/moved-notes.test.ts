import { expect, test, vi } from 'vitest'
import { appWithoutWindow, folderWith, write } from '../test/app-without-window'
import { findingFiles, sessionFiles } from '../test/study-files'

test('Findings that arrive keep the evidence that is in a Session by now, and are looked at together', async () => {
  const root = await folderWith({
    'studies/x/study.yaml': 'name: X\n',
    ...sessionFiles('x', 'S01', { a: 1 }),
  })
  const { app, window } = await appWithoutWindow()
  await window.request('workspace:openPath', [root])
  await window.request('workspace:scaffold')
  const workspace = app.workspace!
  const run = vi.spyOn(workspace, 'run')
  const files = [...'abcdefghijklmnopqrst'].flatMap((name) =>
    Object.entries(findingFiles('x', name, { cited: '+src:a' })),
  )
  for (const [path, text] of files) await write(`${root}/${path}`, text)
  for (const [path, text] of files)
    await expect
      .poll(() => workspace.readFile(path))
      .toBe(text.replace('source-note', 'transcript-note'))
  const looks = run.mock.calls.filter(([, command]) => command === 'reciteMovedNotes')
  expect(looks.length).toBeLessThan(files.length / 2)
})
