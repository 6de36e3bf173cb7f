import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** Names the folder of a run for what the tests of several files share. */
export const SHARED_FOLDER = 'QUILLMOOR_TEST_FOLDER'

export async function setup(): Promise<() => Promise<void>> {
  const folder = await mkdtemp(join(tmpdir(), 'quillmoor-tests-'))
  process.env[SHARED_FOLDER] = folder
  return () => rm(folder, { recursive: true, force: true })
}
