/*
 * Checks how undo treats what went to the Trash, which most tests imitate by moving a folder out
 * of a temporary workspace inside `history.trashing`. A test first makes an entry, then takes the
 * thing away, calls `undo`, and looks at the answer and at the disk. Where nothing would be left
 * to undo, or half a move, undo throws even with `force`; where other parts are left, it asks
 * first. A plain `rename` from node:fs goes around the workspace, so undo has to find out from the
 * disk what is back.
 */
import { cp, rename, rm, truncate } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder, temporaryWorkspace } from '../../../test/temporary-workspace'
import { filesBelow } from '../file-tree'
import { InTrashError } from '../model/errors'
import type { Workspace } from '../model/workspace'

const FILES = {
  's/a/study.yaml': 'id: a',
  's/a/plan.md': 'old',
  's/b/study.yaml': 'name: B',
  'codes.yaml': 'old',
}

test.each<[string, string, (workspace: Workspace) => Promise<unknown>]>([
  ['a change to a file in it', 's/a', ({ writeFile }) => writeFile('s/a/plan.md', 'new')],
  [
    'a change to the file itself',
    's/a/plan.md',
    ({ writeFile }) => writeFile('s/a/plan.md', 'new'),
  ],
  ['a file that was deleted from it', 's/a', ({ remove }) => remove('s/a/plan.md')],
  ['the making of a file in it', 's/a', ({ writeFile }) => writeFile('s/a/more.md', 'new')],
  ['its new name', 's/c', ({ rename }) => rename('s/a', 's/c')],
  ['what left it for elsewhere', 's/a', ({ rename }) => rename('s/a/plan.md', 's/b/plan.md')],
])(
  'undo leaves alone what is in the Trash, and takes it back once it is there again: %s',
  async (_, thing, change) => {
    const { workspace, root, read } = await temporaryWorkspace({ files: FILES })
    const { history, undo } = workspace
    const content = async () => {
      const files = (await filesBelow(root)).filter((path) => !path.startsWith('.')).sort()
      return Promise.all(files.map(async (path) => `${path}: ${await read(path)}`))
    }
    const before = await content()
    await change(workspace)
    const [entry] = await history.list()
    const trash = await temporaryFolder()
    await history.trashing(thing, () => rename(join(root, thing), join(trash, 'thing')))
    const left = await content()
    // Each change here is one file or one move, so without the thing nothing is left to undo, or
    // only half of a move. That is why `force` gets the same error as a plain undo.
    for (const force of [false, true])
      await expect(undo(entry!.id, { force })).rejects.toThrow(InTrashError)
    expect(await content()).toEqual(left)

    await rename(join(trash, 'thing'), join(root, thing))
    expect(await undo(entry!.id)).toMatchObject({ undone: true })
    expect(await content()).toEqual(before)
  },
)

test.each<[string, (workspace: Workspace, back: (to: string) => Promise<void>) => unknown, string]>(
  [
    [
      'that one got another name',
      async ({ rename: move }, back) => {
        // The folder that took the name has to leave `s/a` first, or the rename from the Trash
        // would meet a folder with files in it.
        await move('s/a', 's/b/a')
        await back('s/a')
      },
      's/a',
    ],
    ['it came back beside that one', (_, back) => back('s/a 2'), 's/a 2'],
    [
      'a backup of it took the place of that one',
      async ({ root, remove }, back) => {
        await remove('s/a')
        await back('s/b/a')
        // The copy has the same texts as the folder that came back but is another folder on disk.
        // Once the original is removed, the copy at `s/a` is what undo has to accept.
        await cp(join(root, 's/b/a'), join(root, 's/a'), { recursive: true })
        await remove('s/b/a')
      },
      's/a',
    ],
    [
      'that one went, too, and it got another name since',
      async ({ history, remove, rename: move }, back) => {
        await history.trashing('s/a', () => remove('s/a'))
        await back('s/a')
        await move('s/a', 's/b/c')
      },
      's/b/c',
    ],
  ],
)(
  'undo writes nothing into what has the name of something in the Trash, and finds that again: %s',
  async (_, putBack, place) => {
    const { workspace, root, read } = await temporaryWorkspace({ files: FILES })
    const { history, undo, writeFile } = workspace
    await writeFile('s/a/plan.md', 'new')
    const [entry] = await history.list()
    const away = join(await temporaryFolder(), 'thing')
    await history.trashing('s/a', () => rename(join(root, 's/a'), away))
    // This makes a new `s/a` whose plan.md has the very text of the trashed one, so comparing the
    // file's text wouldn't show that it is another file.
    await writeFile('s/a/plan.md', 'new')
    for (const force of [false, true])
      await expect(undo(entry!.id, { force })).rejects.toThrow('an earlier s/a')
    expect(await history.outOfReach()).toEqual([entry!.id])
    await putBack(workspace, (to) => rename(away, join(root, to)))
    expect(await undo(entry!.id)).toMatchObject({ undone: true })
    const plans = (await filesBelow(root)).filter((path) => path.endsWith('plan.md'))
    for (const path of plans)
      expect(await read(path)).toBe(path === `${place}/plan.md` ? 'old' : 'new')
    expect(plans).toContain(`${place}/plan.md`)
  },
)

test('undo says when it would bring back a file without the folder that it lay in', async () => {
  const { workspace, root } = await temporaryWorkspace({ files: FILES })
  const { history, undo, writeFile } = workspace
  await history.within('Edit', async () => {
    for (const path of ['s/a/plan.md', 's/a/study.yaml', 'codes.yaml']) await writeFile(path, 'new')
  })
  // Moved without `history.trashing`, so the History isn't told: the files in `s/a` lost their
  // folder and are `gone`, while codes.yaml lay in the root, which still stands.
  await rename(join(root, 's/a'), join(await temporaryFolder(), 'a'))
  await rename(join(root, 'codes.yaml'), join(await temporaryFolder(), 'codes.yaml'))
  expect(await undo((await history.list())[0]!.id)).toMatchObject({
    conflicts: [
      { path: 's/a/plan.md', reason: 'gone' },
      { path: 's/a/study.yaml', reason: 'gone' },
      { path: 'codes.yaml', by: [] },
    ],
  })
})

test('undo goes on when a power cut emptied the list of what went to the Trash', async () => {
  const { workspace, root } = await temporaryWorkspace({ files: FILES })
  const { history, undo, writeFile } = workspace
  await writeFile('codes.yaml', 'new')
  await history.trashing('s/a', () => rm(join(root, 's/a'), { recursive: true }))
  // An empty file isn't valid JSON, yet the entry for codes.yaml has nothing to do with `s/a` and
  // must still be undone.
  await truncate(join((await history.dir())!, 'trashed.json'))
  expect(await undo((await history.list())[0]!.id)).toMatchObject({ undone: true })
})

test('undo asks before it takes back a change without the part that is in the Trash', async () => {
  const { workspace, root, read } = await temporaryWorkspace({ files: FILES })
  const { history, undo, writeFile, rename: move } = workspace
  // One entry with two files, of which only plan.md goes to the Trash. As codes.yaml can still be
  // undone, undo reports a conflict here instead of throwing.
  await history.within('Delete code', async () => {
    for (const path of ['s/a/plan.md', 'codes.yaml']) await writeFile(path, 'without it')
  })
  const [entry] = await history.list()
  const trash = await temporaryFolder()
  await history.trashing('s/a', () => rename(join(root, 's/a'), join(trash, 'a')))
  // The parent gets a new name after the trashing, so the conflict names `studies/a`, where the
  // folder would be now, and not `s/a`.
  await move('s', 'studies')
  const conflicts = [{ path: 'studies/a', by: [], reason: 'trashed' }]
  expect(await undo(entry!.id)).toEqual({ undone: false, conflicts })
  expect(await undo(entry!.id, { force: true })).toMatchObject({ undone: true })
  expect(await read('codes.yaml')).toBe('old')
  expect(await filesBelow(root, 'studies')).toEqual(['studies/b/study.yaml'])
})
