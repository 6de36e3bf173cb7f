/*
 * Runs the record of where texts came from against real temporary Workspaces, with the History, an
 * `OriginRecord` and a `SeenVersions` working together. Writes go through the Workspace, then
 * `heldTexts` is asked for the chain of versions, or a second record on the same root is asked
 * what it can tell.
 */
import { readdir, readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { heldTexts } from './held-texts'
import { OriginRecord } from './origin-record'
import { SeenVersions } from './seen-versions'

async function opened(files: Record<string, string>) {
  const { workspace, root } = await temporaryWorkspace({ files })
  const { history } = workspace
  // The padded name makes a machine id of twelve characters, such as `a00000000000`, so `a` and
  // `b` count as two machines on one root.
  const recordOf = (name: string) =>
    new OriginRecord({ root, history, machine: async () => name.padEnd(12, '0') })
  const origins = recordOf('a')
  const seen = new SeenVersions(workspace.stateDir, (hashes) => origins.lastHad(hashes))
  const held = (...sides: string[]) => heldTexts({ history, origins }, seen, 'notes.yaml', ...sides)
  return { workspace, history, root, origins, seen, held, recordOf }
}

test('a file that a drive took away while it was saved is begun anew: nobody deleted the rest', async () => {
  const { workspace, history, held } = await opened({ 'notes.yaml': 'Old' })
  // The removal has to be noted between the two writes, all within one action: otherwise 'New'
  // would follow 'Old, new'.
  await history.within('Add note', async () => {
    await workspace.writeFile('notes.yaml', 'Old, new')
    await rm(await workspace.absolutePath('notes.yaml'))
    await history.after('notes.yaml')
    await workspace.writeFile('notes.yaml', 'New')
  })
  // An empty `from` means begun from nothing, which differs from one that is left out, where the
  // start isn't known.
  expect(await held('New')).toEqual([{ text: 'New', from: [] }])
})

test('what each version was written over is told to teammates, without a word of it', async () => {
  const { workspace, root, origins, recordOf } = await opened({ 'notes.yaml': 'One' })
  await workspace.writeFile('notes.yaml', 'One, two')
  await workspace.writeFile('notes.yaml', 'One, two, three')
  await Promise.all([origins.tell(), origins.tell()])
  const [name, ...others] = await readdir(join(root, '.quillmoor/origins'))
  expect(others).toEqual([])
  // Two overlapping calls of `tell` still leave one file with one line for each of the two writes,
  // holding hashes only.
  expect(await readFile(join(root, '.quillmoor/origins', name!), 'utf8')).toMatch(
    /^(?:\w{8}( [0-9a-f]{16}){2}\n){2}$/,
  )
  // Two steps back are followed here. False means that the order is known to be otherwise, null
  // that nothing is known of 'Four'.
  expect(await recordOf('b').comesFrom('One, two, three', 'One')).toBe(true)
  expect(await recordOf('b').comesFrom('One, two', 'One, two, three')).toBe(false)
  expect(await recordOf('b').comesFrom('Four', 'One')).toBe(null)
})

test('what a teammate had last stays, however much is written here', async () => {
  const { workspace, seen, recordOf } = await opened({ 'notes.yaml': 'Theirs' })
  await workspace.writeFile('notes.yaml', 'Theirs, over it')
  await recordOf('b').tell()
  for (const text of ['First', 'Theirs', ...Array.from({ length: 30 }, (_, n) => `Mine ${n}`)])
    await seen.note('notes.yaml', text, await seen.list('notes.yaml'))
  // Of 32 texts noted ten remain, and 'Theirs', the second oldest, is still among them.
  expect(await seen.has('notes.yaml', 'Theirs')).toBe(true)
  expect(await seen.list('notes.yaml')).toHaveLength(10)
})

test('a text that an undo put back is another version than before the change', async () => {
  const { workspace, history, held } = await opened({ 'notes.yaml': 'Six' })
  await workspace.writeFile('notes.yaml', 'Sixteen')
  await workspace.undo((await history.list())[0]!.id)
  // `from` holds places in this list: the last 'Six' came from entry 1, so equal texts stay apart.
  expect(await held('Six', 'Sixteen')).toEqual([
    { text: 'Six' },
    { text: 'Sixteen', from: [0] },
    { text: 'Six', from: [1] },
  ])
})
