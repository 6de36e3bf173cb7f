import { cp, mkdir, readdir, readFile, rename, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../../test/temporary-workspace'
import { focusLine, readFocus, writeFocus } from './focus'
import { defaultDataRoot, readManifest, stateDirFor } from './state-folder'

async function workspaceFolder(manifest = '{"id":"ws-1","format":1}') {
  const folder = join(await temporaryFolder('state'), 'research')
  await mkdir(join(folder, '.quillmoor'), { recursive: true })
  await writeFile(join(folder, '.quillmoor/workspace.json'), manifest)
  return folder
}

test.each(['{"id":7}', '{}', '{"id":""}', '{"id":".."}', '{"id":"a/../b"}', 'null', 'x'])(
  'the manifest %s makes no Workspace',
  async (manifest) => {
    const root = await workspaceFolder(manifest)
    expect(await readManifest(root)).toBeNull()
    expect(await stateDirFor(root, await temporaryFolder('data'))).toBeNull()
  },
)

test('an id that no folder can be named by is told', async () => {
  const root = await workspaceFolder(`{"id":"${'w'.repeat(300)}"}`)
  await expect(stateDirFor(root, await temporaryFolder('data'))).rejects.toThrow('too long')
})

test('a moved Workspace keeps its state; a second copy gets its own and keeps that', async () => {
  const root = await workspaceFolder()
  const data = await temporaryFolder('data')
  const base = join(data, 'workspaces/ws-1')
  expect(await stateDirFor(root, data)).toBe(base)
  expect(await readFile(join(base, 'root'), 'utf8')).toBe(`${root}\n`)

  const moved = `${root} 2`
  await rename(root, moved)
  expect(await stateDirFor(moved, data)).toBe(base)

  await cp(moved, root, { recursive: true })
  const copy = (await stateDirFor(root, data)) ?? ''
  expect(copy).toMatch(/ws-1~[0-9a-f]{12}$/)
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
  await rename(root, `${root} 2`)
  expect(await stateDirFor(`${root} 2`, data)).toBe(state)
})

test.each(['', '\n', 'ws', '\0\0\0\0\0', '\0\0\0\0\n', '..\n'])(
  'a note on a folder that a power cut left as %j names no Workspace',
  async (left) => {
    const root = await workspaceFolder()
    const data = await temporaryFolder('data')
    const state = await stateDirFor(root, data)
    const [note = ''] = await readdir(join(data, 'folders'))
    await writeFile(join(data, 'folders', note), left)
    expect(await stateDirFor(root, data)).toBe(state)
    expect(await readFile(join(data, 'folders', note), 'utf8')).toBe('ws-1\n')
  },
)

test('the agent reads what the app shows while the app runs', async () => {
  const state = await temporaryFolder('state')
  const record = { view: 'File', name: 'notes.md', path: 'studies/a/notes.md' }
  await writeFocus(state, record)
  expect(await readFocus(state)).toEqual(record)
  await writeFocus(state, record, 2 ** 22 + 1) // no process has this id
  expect(await readFocus(state)).toBeNull()
  await writeFocus(state, null)
  await writeFocus(state, null)
  expect(await readFocus(state)).toBeNull()
  expect(focusLine(record)).toBe("Open in Quillmoor: File 'notes.md' (studies/a/notes.md)")
  expect(focusLine({ view: 'History', name: 'History', path: '' })).toBe(
    'Open in Quillmoor: History',
  )
})

test('an empty QUILLMOOR_DATA counts as none', () => {
  expect(defaultDataRoot({ QUILLMOOR_DATA: '/data' })).toBe('/data')
  expect(defaultDataRoot({ QUILLMOOR_DATA: '' })).toMatch(/Library.Application Support.Quillmoor$/)
})
