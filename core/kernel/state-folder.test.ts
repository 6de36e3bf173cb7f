/*
 * Checks that a folder finds its own state again, whatever happens to its place or to the id in
 * its manifest. The central tests build a folder with just a manifest, ask where its state lies
 * under a temporary data root, then move, copy or rewrite the folder and ask again. Some also read
 * or damage the notes in the data root, so names such as folders and sent-ids are part of what is
 * tested. The last tests cover the record of what the app shows and the choice of the data root.
 */
import { cp, mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder, temporaryWorkspace } from '../../test/temporary-workspace'
import { focusLine, readFocus, writeFocus } from './focus'
import { defaultDataRoot, readManifest, stateDirFor } from './state-folder'

/**
 * The folder lies one level inside the temporary one, so a test can rename it to a sibling without
 * leaving that.
 */
async function workspaceFolder(manifest = '{"id":"ws-1","format":1}') {
  const folder = join(await temporaryFolder('state'), 'research')
  await mkdir(join(folder, '.quillmoor'), { recursive: true })
  await writeFile(join(folder, '.quillmoor/workspace.json'), manifest)
  return folder
}

// The id names a folder under the data root, so it has to be a plain name: .. or a/../b would lead
// elsewhere. Text that isn't JSON gives null as well, not an error.
test.each(['{"id":7}', '{}', '{"id":""}', '{"id":".."}', '{"id":"a/../b"}', 'null', 'x'])(
  'the manifest %s makes no Workspace',
  async (manifest) => {
    const root = await workspaceFolder(manifest)
    expect(await readManifest(root)).toBeNull()
    expect(await stateDirFor(root, await temporaryFolder('data'))).toBeNull()
  },
)

test('an id that no folder can be named by is told', async () => {
  // Common file systems allow 255 characters or bytes in a name. Unlike the ids above, this one
  // must be reported, not answered with null.
  const root = await workspaceFolder(`{"id":"${'w'.repeat(300)}"}`)
  await expect(stateDirFor(root, await temporaryFolder('data'))).rejects.toThrow('too long')
})

test('a moved Workspace keeps its state; a second copy gets its own and keeps that', async () => {
  const root = await workspaceFolder()
  const data = await temporaryFolder('data')
  const base = join(data, 'workspaces/ws-1')
  expect(await stateDirFor(root, data)).toBe(base)
  // The state notes which folder it belongs to; that can tell a moved folder from a second copy.
  expect(await readFile(join(base, 'root'), 'utf8')).toBe(`${root}\n`)

  const moved = `${root} 2`
  await rename(root, moved)
  expect(await stateDirFor(moved, data)).toBe(base)

  await cp(moved, root, { recursive: true })
  // The copy now lies where the first folder used to be, but that one still exists under its new
  // name and keeps ws-1. So the copy gets the id with a tilde and twelve hex digits.
  const copy = (await stateDirFor(root, data)) ?? ''
  expect(copy).toMatch(/ws-1~[0-9a-f]{12}$/)
  // Asking for the path hasn't created the folder, or this mkdir would fail. Once the first folder
  // moves on, its old state must not fall to the copy, which has one by now.
  await mkdir(copy)
  await rename(moved, `${root} 3`)
  expect(await stateDirFor(root, data)).toBe(copy)
})

test('whatever id a teammate sends, a folder keeps its state, also when it moves', async () => {
  const root = await workspaceFolder()
  const data = await temporaryFolder('data')
  const state = await stateDirFor(root, data)
  await writeFile(join(root, '.quillmoor/workspace.json'), '{"id":"ws-2","format":1}')
  expect(await stateDirFor(root, data)).toBe(state)
  // Now neither the path nor the id is the one that the state began with.
  await rename(root, `${root} 2`)
  expect(await stateDirFor(`${root} 2`, data)).toBe(state)
})

test('whatever ids are sent and wherever folders go, each keeps its state', async () => {
  const set = (root: string, id: string) =>
    writeFile(join(root, '.quillmoor/workspace.json'), JSON.stringify({ id, format: 1 }))
  // A copy consists of new files, so nothing the file system knew about the old folder helps to
  // recognise it, as it could after a rename. Going through .part lets place equal root, as in the
  // event of another computer.
  const toAnotherDisk = async (root: string, place: string) => {
    await cp(root, `${place}.part`, { recursive: true })
    await rm(root, { recursive: true })
    await rename(`${place}.part`, place)
    return place
  }
  type Folders = { mine: string; other: string }
  const events: Record<string, (now: Folders) => Promise<unknown>> = {
    'a teammate’s id': ({ mine }) => set(mine, 'ws-team'),
    'the other Workspace’s id': ({ mine }) => set(mine, 'ws-other'),
    'another disk': async (now) => {
      // The new place is stored in the shared object, so later events and lookups find the folder
      // where it is now.
      now.mine = await toAnotherDisk(now.mine, `${now.mine}-moved`)
    },
    'another computer, same place': ({ mine }) => toAnotherDisk(mine, mine),
    'another disk for the other': async (now) => {
      now.other = await toAnotherDisk(now.other, `${now.other}-moved`)
    },
  }
  const names = Object.keys(events)
  // Each order has three events and may repeat one: five events give 5 * 5 * 5 = 125 orders.
  const orders = names.flatMap((a) => names.flatMap((b) => names.map((c) => [a, b, c])))
  // Failing orders are collected, not thrown, so that one run shows all of them.
  const lost: string[][] = []
  const play = async (order: string[]) => {
    const data = await temporaryFolder('data')
    const now = { mine: await workspaceFolder(), other: await workspaceFolder() }
    await set(now.other, 'ws-other')
    const states = () => Promise.all([stateDirFor(now.mine, data), stateDirFor(now.other, data)])
    // Looked up before the first event, so both folders are known under their original ids; every
    // later answer is compared with this one.
    const before = await states()
    for (const event of order) {
      // As macOS does where somebody looks into a folder, or copies it.
      for (const id of await readdir(join(data, 'sent-ids')))
        await writeFile(join(data, 'sent-ids', id, '.DS_Store'), '')
      await events[event]?.(now)
      if (String(await states()) !== String(before)) lost.push(order)
    }
  }
  // The orders can run side by side because each has its own data root and its own two folders.
  await Promise.all(orders.map(play))
  expect(lost).toEqual([])
})

test('an id that a pull brings is noted while the folder is open: it may move before the next opening', async () => {
  const { workspace, root, dataRoot, write } = await temporaryWorkspace({ watch: true })
  await write('.quillmoor/workspace.json', '{"id":"ws-team","format":1}')
  // The watcher notices the change in its own time, so the test polls. Moving the folder before
  // the note exists would test something else.
  await expect.poll(() => readdir(join(dataRoot, 'sent-ids'))).toContain('ws-team')
  const moved = join(await temporaryFolder('disk'), 'research')
  await cp(root, moved, { recursive: true })
  // Without its manifest the old place is no Workspace any more, so the copy counts as the moved
  // folder and not as a second one.
  await rm(join(root, '.quillmoor'), { recursive: true })
  expect(await stateDirFor(moved, dataRoot)).toBe(await workspace.stateDir())
})

test.each(['', '\n', 'ws', '\0\0\0\0\0', '\0\0\0\0\n', '..\n'])(
  'a note on a folder that a power cut left as %j names no Workspace',
  async (left) => {
    const root = await workspaceFolder()
    const data = await temporaryFolder('data')
    const state = await stateDirFor(root, data)
    // Just one folder has been looked up under this data root, so there is one note to damage.
    const [note = ''] = await readdir(join(data, 'folders'))
    await writeFile(join(data, 'folders', note), left)
    expect(await stateDirFor(root, data)).toBe(state)
    // The lookup must also write the note again: a complete one is the id and a newline, which ws
    // without its end or a row of NUL bytes is not.
    expect(await readFile(join(data, 'folders', note), 'utf8')).toBe('ws-1\n')
  },
)

test('the agent reads what the app shows while the app runs', async () => {
  const state = await temporaryFolder('state')
  const record = { view: 'File', name: 'notes.md', path: 'studies/a/notes.md' }
  await writeFocus(state, record)
  expect(await readFocus(state)).toEqual(record)
  // The third argument is the id of the process that shows the record. One left behind by a
  // process that no longer runs must read as none.
  await writeFocus(state, record, 2 ** 22 + 1) // no process has this id
  expect(await readFocus(state)).toBeNull()
  await writeFocus(state, null)
  // Clearing twice must not fail, though the second time nothing is left to clear.
  await writeFocus(state, null)
  expect(await readFocus(state)).toBeNull()
  expect(focusLine(record)).toBe("Open in Quillmoor: File 'notes.md' (studies/a/notes.md)")
  // With no path and a name that only repeats the view, the view alone is left.
  expect(focusLine({ view: 'History', name: 'History', path: '' })).toBe(
    'Open in Quillmoor: History',
  )
})

test('an empty QUILLMOOR_DATA counts as none', () => {
  expect(defaultDataRoot({ QUILLMOOR_DATA: '/data' })).toBe('/data')
  // The dots in the pattern match either kind of path separator.
  expect(defaultDataRoot({ QUILLMOOR_DATA: '' })).toMatch(/Library.Application Support.Quillmoor$/)
})
