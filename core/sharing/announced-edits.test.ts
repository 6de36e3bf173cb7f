import { expect, test } from 'vitest'
import { temporaryFolder } from '../../test/temporary-workspace'
import { announceEdits, editedVersion, forgetEdits } from './announced-edits'

const FILE = 'answers.csv'
const edit = (old: string, put: string) => [{ old, new: put, all: false }]

test('of several edits that agents announce, those that are made tell what they had read', async () => {
  const state = await temporaryFolder()
  const began = (text: string) => editedVersion(state, FILE, text, ['1,4\n2,5\n', '1,44\n2,5\n'])
  await announceEdits(state, 'one', FILE, edit('1,44', '1,4'))
  await announceEdits(state, 'one', FILE, edit('2,5', '2,6'))
  await announceEdits(state, 'two', FILE, edit('2,5', '2,5\n3,7'))
  // The watcher may look after any of them, also when the request is over by then.
  await forgetEdits(state, 'one')
  expect(await began('1,4\n2,5\n')).toBe(1)
  expect(await began('1,4\n2,6\n')).toBe(1)
  expect(await began('1,4\n2,5\n3,7\n')).toBe(1)
  // Who writes a file whole says nothing of what stood there.
  await announceEdits(state, 'one', FILE, [])
  expect(await began('1,4\n2,5\n')).toBe(-1)
})
