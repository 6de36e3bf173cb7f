/*
 * Leaves a folder under the process id of a program that has ended, and one under this program's
 * own, and expects only the first to be removed.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync } from 'node:fs'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { removeLeftTemporaryFolders, temporaryFolderFor } from './temporary-folders'

test('what a killed program left in the system’s temporary folder goes at the next start', async () => {
  const program = spawn(process.execPath, ['-e', ''])
  // Before its exit the id would still count as running, and the folder would stay.
  await once(program, 'exit')
  const left = await mkdtemp(join(tmpdir(), `quillmoor-transcribe-${program.pid}-`))
  const used = await temporaryFolderFor('transcribe')
  await removeLeftTemporaryFolders()
  expect([existsSync(left), existsSync(used)]).toEqual([false, true])
  await rm(used, { recursive: true })
})
