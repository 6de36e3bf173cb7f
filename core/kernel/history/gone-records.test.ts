/*
 * Tests what an undo does once the folder of a Study has gone or has another name. Each test
 * stages a fresh workspace, changes it through entries, and often moves folders with plain file
 * calls that History doesn't see. The entries' IDs are then undone, and the files left on disk or
 * the error show the outcome. Since later entries build on earlier ones, undoing runs from the
 * newest back, except where a refusal is expected.
 */
import { cp, rename, rm, utimes } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { temporaryFolder, temporaryWorkspace } from '../../../test/temporary-workspace'
import { filesBelow } from '../file-tree'
import { GoneRecordError } from '../model/errors'

const FILES = {
  'studies/old/study.yaml': 'id: study-a000000001\n',
  'studies/old/plan.md': 'old',
  'studies/old/guide.md': 'guide',
  'codes.yaml': 'old',
}

async function stage() {
  const temporary = await temporaryWorkspace({ files: FILES })
  const { workspace, root } = temporary
  // Gives the ID of the entry that `work` made: the list has the newest first, so nothing else may
  // be written in between.
  const act = async (label: string, work: () => Promise<unknown>) => {
    await workspace.history.within(label, work)
    return (await workspace.history.list())[0]!.id
  }
  // Gives the ID of the undoing's own entry, so that a test can undo that in turn to do the change
  // again.
  const undo = async (id: string) => {
    expect(await workspace.undo(id)).toMatchObject({ undone: true })
    return (await workspace.history.list())[0]!.id
  }
  const files = async () => (await filesBelow(root, 'studies')).sort()
  return { ...temporary, act, undo, files }
}

test('what was done in a Study whose making is undone is done again after the Study is back', async () => {
  const { workspace, act, undo, files, read } = await stage()
  const making = await act('Create study', async () => {
    await workspace.writeFile('studies/new/study.yaml', 'id: study-a000000002\n')
    await workspace.writeFile('studies/new/plan.md', 'plan')
  })
  const edit = await act('Edit plan.md', () => workspace.writeFile('studies/new/plan.md', 'better'))
  const adding = await act('Add guide', () => workspace.writeFile('studies/new/guide.md', 'guide'))
  // The newest goes first: the guide, then the edit. Line them up the other way round to do them
  // again.
  const undone = [await undo(adding), await undo(edit)]
  const unmade = await undo(making)
  const left = await files()
  // `force` gets past conflicts, but not past a record that is gone.
  for (const id of undone)
    for (const force of [false, true])
      await expect(workspace.undo(id, { force })).rejects.toThrow(
        'studies/new, which “Undo: Create study” took away. Undo that first.',
      )
  expect(await files()).toEqual(left)
  for (const id of [unmade, ...undone.reverse()]) await undo(id)
  expect(await read('studies/new/plan.md')).toBe('better')
  expect(await read('studies/new/guide.md')).toBe('guide')
})

test('no undo brings back a part of a Study that was deleted outside the app', async () => {
  const { workspace, root, act, undo, files, read } = await stage()
  const edit = await act('Edit plan.md', () => workspace.writeFile('studies/old/plan.md', 'new'))
  const merge = await act('Merge codes', async () => {
    for (const path of ['studies/old/plan.md', 'codes.yaml'])
      await workspace.writeFile(path, 'merged')
  })
  const removal = await act('Remove', () => workspace.remove('studies/old/guide.md'))
  // Outside the workspace, yet kept whole, so that the same folder can come back later.
  const away = join(await temporaryFolder(), 'old')
  await rename(join(root, 'studies/old'), away)
  for (const id of [edit, removal])
    for (const force of [false, true])
      await expect(workspace.undo(id, { force })).rejects.toThrow(GoneRecordError)
  expect(await workspace.history.outOfReach()).toEqual([edit, removal])
  // Unlike the other two, the merge also changed codes.yaml, so it is answered with a conflict
  // instead of an error. `by` is empty because no entry took the folder away.
  const conflicts = [{ path: 'studies/old', by: [], reason: 'away' }]
  expect(await workspace.undo(merge)).toEqual({ undone: false, conflicts })
  expect(await files()).toEqual([])

  await rename(away, join(root, 'studies/old'))

  // A drive, or `git checkout`, takes it away for a moment.
  await rename(join(root, 'studies/old'), away)
  // Not awaited yet: the undoing has to meet the missing folder first.
  const undoing = undo(merge)
  // The folder is back after 100 ms, while GoneRecords waits 1000 ms before it looks again.
  await new Promise((next) => setTimeout(next, 100))
  await rename(away, join(root, 'studies/old'))
  await undoing
  // The merge is undone by now, so plan.md goes from "new" to "old".
  await undo(edit)
  expect(await read('studies/old/plan.md')).toBe('old')
})

test('what is left of a record can be undone, whoever took its own file away', async () => {
  const { workspace, act, undo, files, read } = await stage()
  const edit = await act('Edit plan.md', () => workspace.writeFile('studies/old/plan.md', 'new'))
  await act('Remove', () => workspace.remove('studies/old/study.yaml'))
  // Without study.yaml, which undoing the edit mustn't bring back.
  const left = await files()
  await undo(edit)
  expect(await read('studies/old/plan.md')).toBe('old')
  expect(await files()).toEqual(left)
})

// `isEdited` puts a later change in the way of the undo; `isAnew` makes the new folder a copy,
// with another inode than the old one.
test.each([
  { isEdited: false, isAnew: false },
  { isEdited: true, isAnew: false },
  { isEdited: true, isAnew: true },
])(
  'undo finds what was done in a Study that was renamed outside the app: $isEdited, $isAnew',
  async ({ isEdited, isAnew }) => {
    const { workspace, root, act, undo, files, read } = await stage()
    // Has the same content as the edited plan.md, so content alone can't tell which Study was
    // renamed.
    await act('Copy', () => workspace.writeFile('studies/like/plan.md', 'new'))
    const edit = await act('Edit plan.md', () => workspace.writeFile('studies/old/plan.md', 'new'))
    const [from, to] = [join(root, 'studies/old'), join(root, 'studies/trips')]
    if (isAnew) {
      // By git or a drive, after a teammate did it.
      await cp(from, to, { recursive: true })
      await rm(from, { recursive: true })
    } else await rename(from, to)
    const later = await act('Later', () =>
      workspace.writeFile(isEdited ? 'studies/trips/plan.md' : 'codes.yaml', 'later'),
    )
    if (isEdited) {
      // The conflict names the path as it is now, not the one that the edit was logged under.
      const conflicts = [{ path: 'studies/trips/plan.md', by: ['Later'] }]
      expect(await workspace.undo(edit)).toEqual({ undone: false, conflicts })
    }
    await undo(later)
    await undo(edit)
    expect(await read('studies/trips/plan.md')).toBe('old')
    expect(await files()).toEqual([
      'studies/like/plan.md',
      'studies/trips/guide.md',
      'studies/trips/plan.md',
      'studies/trips/study.yaml',
    ])
  },
)

test('what was moved out of a Study that was then renamed outside the app goes back into it', async () => {
  const { workspace, root, act, undo, files } = await stage()
  // The log knows only studies/old as the place to go back to.
  const move = await act('Move', () => workspace.rename('studies/old/guide.md', 'guide.md'))
  await rename(join(root, 'studies/old'), join(root, 'studies/trips'))
  await undo(move)
  expect(await files()).toContain('studies/trips/guide.md')
})

test('undo takes no Study that was renamed in the app for one renamed outside', async () => {
  const { workspace, act, undo, files } = await stage()
  const before = await files()
  const earlier = new Date(Date.now() - 7_200_000)
  // Only `Date` is faked, so that timers go on working for what is awaited.
  vi.useFakeTimers({ toFake: ['Date'], now: earlier })
  await act('Edit plan.md', () => workspace.writeFile('studies/old/plan.md', 'new'))
  const first = await act('Rename', () => workspace.rename('studies/old', 'studies/trips'))
  vi.useRealTimers()
  // The edit's log was written once more since, the renaming's wasn't.
  const log = join((await workspace.stateDir())!, 'history/entries', `${first}.jsonl`)
  // The disk stamped the log with the real time. Two hours back, it is older than the second
  // renaming by far more than the 2000 ms that `logsWrittenSince` allows, so that one's undo
  // doesn't get to read it.
  await utimes(log, earlier, earlier)
  await act('Rename back', () => workspace.rename('studies/trips', 'studies/old'))
  const second = await act('Rename', async () => {
    await workspace.writeFile('studies/old/study.yaml', 'name: Trips\n')
    await workspace.rename('studies/old', 'studies/trips')
  })
  await undo(second)
  expect(await files()).toEqual(before)
})
