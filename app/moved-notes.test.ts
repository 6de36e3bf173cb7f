/*
 * Checks that what belongs to Notes follows them when they move: citations in Findings that arrive
 * from elsewhere, and the codes of a Session that goes to another Study. Both tests scaffold the
 * folder first, because a Workspace without a manifest is left as it is.
 */
import { expect, test, vi } from 'vitest'
import type { HistoryEntry } from '../core/kernel/model/history'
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
  // Written straight to the disk, past the Workspace, as a sync would do it.
  for (const [path, text] of files) await write(`${root}/${path}`, text)
  for (const [path, text] of files)
    await expect
      .poll(() => workspace.readFile(path))
      .toBe(text.replace('source-note', 'transcript-note'))
  // Paths that change close together are handed over as one list, so there must be less than one
  // run for every two files.
  const looks = run.mock.calls.filter(([, command]) => command === 'reciteMovedNotes')
  expect(looks.length).toBeLessThan(files.length / 2)
})

test('with the move of a Session to another Study, the codes that it took along are undone', async () => {
  const [old, now] = ['a', 'b'].map((study) => `studies/${study}/sessions/ana`)
  const notes =
    'notes:\n  - id: note-0123456789\n    anchor: { kind: transcript, start: 0, end: 1 }\n    text: Waits\n    tags: [code-card]\n'
  // Only Study a knows `code-card`, so the move brings a tag to Study b that its codebook lacks.
  const files = {
    'studies/a/study.yaml': 'id: study-a\nname: A\n',
    'studies/a/codebook.yaml': 'codes:\n  - { id: code-card, name: Card, colour: cat-2 }\n',
    [`${old}/session.yaml`]: 'id: S01\nname: Ana\n',
    [`${old}/notes.yaml`]: notes,
    'studies/b/study.yaml': 'id: study-b\nname: B\n',
    'studies/b/codebook.yaml': 'codes:\n  - { id: code-pay, name: Pay, colour: cat-1 }\n',
  }
  const { app, window } = await appWithoutWindow()
  await window.request('workspace:openPath', [await folderWith(files)])
  await window.request('workspace:scaffold')
  const { readFile } = app.workspace!
  await window.request('workspace:rename', [old, now])
  expect(await readFile(`${now}/notes.yaml`)).not.toContain('code-card')
  const list = (await window.request('history:list')) as HistoryEntry[]
  // The entry with moves is the rename. Undoing it must also undo the later entry that took the
  // code along, or Study b's codebook would keep an extra code.
  await window.request('history:undo', [list.find(({ moves }) => moves.length > 0)!.id])
  for (const [path, text] of Object.entries(files)) expect(await readFile(path)).toBe(text)
})
