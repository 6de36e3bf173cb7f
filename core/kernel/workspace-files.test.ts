/*
 * Writes as `./a.md` to show that history names the file `a.md`, and that undoing the entry brings
 * the old text back.
 */
import { expect, test } from 'vitest'
import { temporaryWorkspace } from '../../test/temporary-workspace'

test('a write is one undoable entry', async () => {
  const { workspace, read } = await temporaryWorkspace({ files: { 'a.md': 'one' } })
  await workspace.writeFile('./a.md', 'two')
  const [entry] = await workspace.history.list()
  expect(entry).toMatchObject({ label: 'Edit a.md', files: [{ path: 'a.md', kind: 'changed' }] })
  await workspace.undo(entry!.id)
  expect(await read('a.md')).toBe('one')
})
