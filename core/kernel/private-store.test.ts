/*
 * Checks the private store on a real temporary disk: what its calls return, and which files and
 * permission bits they leave behind. A helper opens a Workspace whose store root lies in a second
 * temporary folder, and the tests reach past the store into that folder to inspect or damage files
 * directly. The layout, such as a.json and files/a for the namespace a, is therefore part of what
 * they hold fixed.
 */
import { readdir, readFile, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder, temporaryWorkspace } from '../../test/temporary-workspace'

/**
 * Works out the store's folder from the manifest's id, so tests can look at the disk without
 * asking the store. The folder needn't exist yet: the first write creates it.
 */
async function temporaryStore() {
  const privateStoreRoot = join(await temporaryFolder(), 'private')
  const { workspace, write, root } = await temporaryWorkspace({ privateStoreRoot })
  const folder = join(privateStoreRoot, (await workspace.manifest())!.id)
  return { store: await workspace.privateStore(), folder, write, root }
}

test('documents and files are for the owner only, and leave with their namespace', async () => {
  const { store, folder, write, root } = await temporaryStore()
  expect(await store.get('research.dataset.ds-1')).toEqual({})
  expect([await store.documents(), await store.keptFiles('a')]).toEqual([[], []])
  // The three reads above must not have created anything.
  await expect(stat(folder)).rejects.toThrow('ENOENT')

  await store.set('a', { email: ['ana@example.com'] })
  await store.set('b', [1])
  await write('export.csv', 'old')
  // Kept under its base name, so keeping export.csv a second time replaces the first copy instead
  // of adding one.
  await store.keepFile('a', join(root, 'export.csv'))
  await write('export.csv', 'new')
  const kept = await store.keepFile('a', join(root, 'export.csv'))
  expect(await store.keptFiles('a')).toEqual([kept])
  expect(await readFile(kept, 'utf8')).toBe('new')
  // The mask drops the file type bits: 0o100600 becomes 600. The paths go from the store's folder
  // down to the kept file.
  const modes = ['', 'a.json', 'files', 'files/a', 'files/a/export.csv'].map(async (path) =>
    ((await stat(join(folder, path))).mode & 0o777).toString(8),
  )
  expect(await Promise.all(modes)).toEqual(['700', '600', '700', '700', '600'])

  await store.remove('a')
  // Removing a namespace that holds nothing must not fail, nor touch b.
  await store.remove('unknown')
  expect(await store.documents()).toEqual([[1]])
  expect(await readdir(join(folder, 'files'))).toEqual([])
})

test('real names stay known when a teammate sends another Workspace id', async () => {
  const privateStoreRoot = join(await temporaryFolder(), 'private')
  const { workspace, write } = await temporaryWorkspace({ privateStoreRoot })
  await (await workspace.privateStore()).set('a', ['Ana Ruiz'])
  await write('.quillmoor/workspace.json', '{"id":"ws-of-ben","format":1}')
  // A folder looked up by the new id would hold no documents, so finding this one shows that the
  // store kept its place.
  expect(await (await workspace.privateStore()).documents()).toEqual([['Ana Ruiz']])
})

test('a damaged or emptied document is left out, and named for those who must know', async () => {
  const { store, folder } = await temporaryStore()
  await store.set('a', { email: 'ana@example.com' })
  await store.set('b', ['Ben'])
  // The cut-off text and the NUL bytes don't parse, while {} and null parse but hold nothing. Each
  // has to be reported, or a lost document would look like one without private data.
  for (const left of ['{"email": "ana@ex', '', '{}', 'null', '\0\0']) {
    await writeFile(join(folder, 'a.json'), left)
    expect(await store.documents()).toEqual([['Ben']])
    expect(await store.readAll()).toMatchObject({ unreadable: ['a'] })
  }
  // The file still holds the NUL bytes of the last round. Unlike documents, get doesn't leave
  // damage out but throws.
  await expect(store.get('a')).rejects.toThrow()
})

test('what was said of the documents is none of them, and for the owner only', async () => {
  const { store, folder } = await temporaryStore()
  expect(await store.answers()).toBeUndefined()
  await store.setAnswers({ words: ['rose'] })
  expect(await store.answers()).toEqual({ words: ['rose'] })
  // Answers lie one folder further down, so the listing of documents doesn't meet them.
  expect(await store.readAll()).toEqual({ documents: [], unreadable: [] })
  const [inside = ''] = await readdir(join(folder, 'answers'))
  expect((await stat(join(folder, 'answers', inside))).mode & 0o777).toBe(0o600)
  await writeFile(join(folder, 'answers', inside), '')
  expect(await store.answers()).toBeUndefined()
})

// A namespace becomes part of a path: ../a would lead out of the store's folder, and remove
// deletes recursively, so both calls must refuse.
test.each(['1a', '.a', 'A', 'a/b', '../a', ''])('%j names no namespace', async (namespace) => {
  const { store } = await temporaryStore()
  const message = `Invalid private store namespace: ${namespace}`
  await expect(store.set(namespace, {})).rejects.toThrow(message)
  await expect(store.remove(namespace)).rejects.toThrow(message)
})

test('the command-line tool has no private store', async () => {
  const { workspace } = await temporaryWorkspace()
  await expect(workspace.privateStore()).rejects.toThrow(
    'The private store is only available in the app',
  )
})
