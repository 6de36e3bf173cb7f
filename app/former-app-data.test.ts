/*
 * Fills a temporary app data folder with data under the former name, runs moveLegacyAppData on it,
 * and checks both the returned result and what is on disk. The table varies only what the new
 * folder already holds; the last test makes the move itself fail.
 */
import { existsSync } from 'node:fs'
import { mkdir, readdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../test/temporary-workspace'
import { moveLegacyAppData } from './former-app-data'

/**
 * The move deletes the socket and the launcher. So `tolvane.sock` is in none of the expected
 * lists, while `bin` is, as the folder that held the launcher stays behind empty.
 */
const FORMER = ['state.json', 'models/a.bin', 'tolvane.sock', 'bin/tolvane']

// What stands in the new folder before → what stands there after; null: the former folder stays.
test.each([
  ['no folder yet', null, ['bin', 'models', 'state.json']],
  ['an empty folder', [], ['bin', 'models', 'state.json']],
  ['a folder with its own window', ['window/x'], ['bin', 'models', 'state.json', 'window']],
  ['data of its own', ['models/b.bin'], null],
])('former data with %s', async (_, own, expected) => {
  const appData = await temporaryFolder('app-data')
  const write = async (file: string) => {
    await mkdir(join(appData, file, '..'), { recursive: true })
    await writeFile(join(appData, file), file)
  }
  for (const name of FORMER) await write(`tolvane/${name}`)
  const current = join(appData, 'Quillmoor')
  if (own) await mkdir(current)
  for (const name of own ?? []) await write(`Quillmoor/${name}`)

  const result = moveLegacyAppData(appData, current)
  expect(result).toEqual(
    expected ? { moved: true, from: join(appData, 'tolvane') } : { moved: false },
  )
  if (expected) expect((await readdir(current)).sort()).toEqual(expected)
  else expect(existsSync(join(appData, 'tolvane', 'state.json'))).toBe(true)
  expect(existsSync(join(current, 'bin', 'tolvane'))).toBe(false)
})

test('a move that fails says why and loses nothing', async () => {
  const appData = await temporaryFolder('app-data')
  await mkdir(join(appData, 'tolvane', 'private'), { recursive: true })
  // A file stands where the folder should be.
  await writeFile(join(appData, 'Quillmoor'), '')
  // The new path exists, so the move goes name by name. Renaming `private` to a path beneath a
  // plain file throws, and the error comes back in the result while `private` stays where it was.
  const { moved, error } = moveLegacyAppData(appData, join(appData, 'Quillmoor'))
  expect(moved).toBe(false)
  expect(error).toBeTruthy()
  expect(existsSync(join(appData, 'tolvane', 'private'))).toBe(true)
})
