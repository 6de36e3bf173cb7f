/*
 * Takes `allLeft` through the states of one Session's `session.yaml`: noted but absent, noted as
 * gone, there as a placeholder, and written again. The steps share one folder and one
 * `SeenVersions`, so each begins with what the last one left, and their order matters.
 */
import { mkdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../../test/temporary-workspace'
import { stateDirFor } from '../kernel/state-folder'
import { SeenVersions } from './drive/seen-versions'
import { allLeft } from './left-recordings'

test('a recording that a drive brings after its Session was deleted is no Session', async () => {
  const [home, dataRoot] = [await temporaryFolder(), await temporaryFolder()]
  const root = join(home, 'Library/CloudStorage/Dropbox/Team')
  // Makes the folder that `path` lies in first, as `writeFile` creates no parents.
  const write = async (path: string, text: string) => {
    await mkdir(join(root, path, '..'), { recursive: true })
    await writeFile(join(root, path), text)
  }
  await write('.quillmoor/workspace.json', '{"id":"ws-0123456789","format":1}')
  const sessions = 'studies/a/sessions'
  await write(`${sessions}/kim/recording.mp4`, 'What Kim said')
  await write(`${sessions}/unnamed/recording.mp4`, 'What somebody said')
  const seen = new SeenVersions(() => stateDirFor(root, dataRoot))
  const file = `${sessions}/kim/session.yaml`
  await seen.note(file, 'id: S01\nname: Kim Lee\n', [])
  // `toMatchObject` compares the length of arrays too: an entry for `unnamed` would fail, further
  // fields in Kim's wouldn't.
  const left = [{ folder: `${sessions}/kim`, name: 'Kim Lee', by: null }]
  expect(await allLeft({ root, dataRoot })).toMatchObject(left)
  await seen.noteGone(file) // unless its whole folder went at once
  expect(await allLeft({ root, dataRoot })).toMatchObject(left)
  // Only its content is in the cloud.
  await write(`${sessions}/kim/.session.yaml.icloud`, '')
  expect(await allLeft({ root, dataRoot })).toEqual([])
  // Gone before the real file comes, so that the last check rests on `session.yaml` alone.
  await rm(join(root, sessions, 'kim/.session.yaml.icloud'))
  await write(file, 'id: S01\n')
  expect(await allLeft({ root, dataRoot })).toEqual([])
})
