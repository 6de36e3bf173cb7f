/*
 * Tests the index through whole Workspaces, with one small module that stores an entity and a
 * table row for each `pet.yaml`. The first test changes files through the Workspace and behind its
 * back. The others open the same folder again and again over one data folder, to see which files
 * are read anew and what happens when the stored database is outdated, damaged or in use.
 */
import { mkdir, readFile, rename, rm, utimes, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { temporaryFolder, temporaryWorkspace } from '../../test/temporary-workspace'
import { readMapping } from '../base/yaml'
import type { Module } from './model/module'

/**
 * `version` becomes part of the signature stored in the database, so another number makes the
 * index start afresh. `indexed` notes each path handed to the indexer, which shows what an opening
 * really read.
 */
function pets(version = 1) {
  const indexed = vi.fn()
  const module: Module = {
    id: 'test.pets',
    label: 'Pets',
    entityTypes: [{ id: 'pet', label: 'Pet', idPrefix: 'pet-' }],
    folders: [],
    indexer: {
      version,
      tables: { pets: 'id TEXT, name TEXT' },
      matches: (path) => path.endsWith('pet.yaml'),
      index({ path, text, entity, row }) {
        indexed(path)
        const { id, name } = readMapping(text) as Record<string, string>
        entity(id!, 'pet', name)
        row('pets', { id: id!, name: name! })
        // An undeclared table throws inside the indexer, after the entity and the row were queued.
        // Both are still stored, so Broken is found.
        if (name === 'Broken') row('nowhere', {})
        // The table is declared but the column isn't, so this fails only when the SQL runs. The
        // whole step for that file is rolled back, its entity included.
        if (name === 'Odd') row('pets', { colour: 'red' })
      },
    },
  }
  return { module, indexed }
}

/**
 * The index sorts by ID, so the names come in the order of the IDs, not of the paths.
 */
const names = (workspace: { entities(): { label: string | null }[] }) =>
  workspace.entities().map(({ label }) => label)

test('the index follows every change of the files, whoever makes it', async () => {
  const { module } = pets()
  const { workspace, write, root } = await temporaryWorkspace({
    modules: [module],
    watch: true,
    files: { 'a/pet.yaml': 'id: pet-1\nname: Ada', 'ab/pet.yaml': 'id: pet-2\nname: Bo' },
  })
  expect(workspace.entity('pet-1')).toEqual({
    id: 'pet-1',
    type: 'pet',
    path: 'a/pet.yaml',
    label: 'Ada',
  })
  await workspace.writeFile('a/pet.yaml', 'id: pet-1\nname: Cy')
  // No polling here: a change made through the Workspace is in the index once its promise
  // resolves.
  expect(names(workspace)).toEqual(['Cy', 'Bo'])
  await workspace.rename('a', 'z')
  expect(workspace.entity('pet-1')?.path).toBe('z/pet.yaml')
  // Moved with plain file calls, so the index has to learn of it from the watcher, some time
  // later.
  await rename(join(root, 'ab'), join(root, 'z/ab'))
  await expect.poll(() => workspace.entity('pet-2')?.path).toBe('z/ab/pet.yaml')
  await expect
    .poll(() => workspace.indexRows('test.pets', 'pets', 'name = ?', ['Bo']))
    .toEqual([{ source: 'z/ab/pet.yaml', id: 'pet-2', name: 'Bo' }])
  await workspace.remove('z')
  expect(workspace.entities()).toEqual([])
  expect(() => workspace.indexRows('test.pets', 'cats')).toThrow(
    'Unknown index table: test.pets.cats',
  )
  await write('b/pet.yaml', 'id: pet-3\nname: Di')
  await expect.poll(() => names(workspace)).toEqual(['Di'])
})

test('an opening reads only what changed; other tables or a damaged file start afresh', async () => {
  // Shared by all openings, and the fixed ID in `workspace.json` leads each of them to the same
  // `ws-same` folder.
  const dataRoot = await temporaryFolder('data')
  const files: Record<string, string | Uint8Array> = {
    '.quillmoor/workspace.json': '{"id":"ws-same","format":1}',
    'a/pet.yaml': 'id: pet-1\nname: Ada',
    // Neither of these keeps the others out.
    'b/pet.yaml': 'id: pet-2\nname: Broken',
    'c/pet.yaml': 'id: pet-3\nname: Odd',
    'd/pet.yaml': 'id: pet-4\nname: Di',
    'e/pet.yaml': Buffer.alloc(6 * 1024 * 1024, ' '),
  }
  const { root, workspace: first } = await temporaryWorkspace({ files, dataRoot, setUp: false })
  // While it is open it holds the lock, and a later opening would get an index in memory that
  // keeps nothing for the next.
  await first.close()
  const { openWorkspace } = await import('../index')
  const open = async (version?: number) => {
    const { module, indexed } = pets(version)
    const workspace = await openWorkspace(root, { modules: [module], dataRoot })
    const found = names(workspace)
    await workspace.close()
    return { found, paths: indexed.mock.calls.map(([path]) => path) }
  }
  // `e/pet.yaml` is missing because its 6 MiB exceed the limit of 5 MiB, so no indexer sees it.
  const all = ['a/pet.yaml', 'b/pet.yaml', 'c/pet.yaml', 'd/pet.yaml']
  const found = ['Ada', 'Broken', 'Di']
  expect(await open()).toEqual({ found, paths: all })
  // Only the time changes, not the size; either one is enough for a file to be read again.
  await utimes(join(root, 'a/pet.yaml'), 1, 1)
  // `c` comes back too: its rollback also took its row in `files`, so it is unknown at each
  // opening. `b` was stored and is skipped.
  expect(await open()).toEqual({ found, paths: ['a/pet.yaml', 'c/pet.yaml'] })
  expect(await open(2)).toEqual({ found, paths: all })
  const folder = join(dataRoot, 'workspaces/ws-same/index')
  const whole = await readFile(join(folder, 'index.sqlite'))
  // The second is cut off at 5000 bytes, so it still begins with the header of a real database.
  for (const damaged of ['no database at all', whole.subarray(0, 5000)]) {
    await rm(folder, { recursive: true })
    await mkdir(folder)
    await writeFile(join(folder, 'index.sqlite'), damaged)
    expect(await open(2)).toEqual({ found, paths: all })
  }
})

test('a second copy of the app has an index of its own, and none waits for the other', async () => {
  const dataRoot = await temporaryFolder('data')
  const files = { 'a/pet.yaml': 'id: pet-1\nname: Ada' }
  const { root, workspace: first } = await temporaryWorkspace({ files, dataRoot })
  await first.close()
  const { openWorkspace } = await import('../index')
  const open = () => openWorkspace(root, { modules: [pets().module], dataRoot })
  // One gets the lock and the file; the other gives up after a short wait and keeps its index in
  // memory.
  const both = await Promise.all([open(), open()])
  // The two share no index, so the second can learn of this file only from the disk.
  await both[0].writeFile('b/pet.yaml', 'id: pet-2\nname: Bo')
  for (const workspace of both) await expect.poll(() => names(workspace)).toEqual(['Ada', 'Bo'])
  for (const workspace of both) await workspace.close()
  const next = await open()
  expect(names(next)).toEqual(['Ada', 'Bo'])
  await next.close()
})
