/*
 * Puts a script named `df` first on the PATH, so that `isPluggedIn` judges a made-up table of
 * disks and not this machine's.
 */
import { writeFile } from 'node:fs/promises'
import { delimiter, join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { temporaryFolder } from '../../test/temporary-workspace'
import { isPluggedIn } from './plugged-in'

afterEach(() => vi.unstubAllEnvs())

test.each([
  ['/dev/disk4s1', true],
  ['//ana@nas.local/Research', false],
  ['nas.local:/research', false],
  ['/dev/macfuse0', false],
])('whether a disk is plugged into this machine: %s', async (disk, expected) => {
  const folder = await temporaryFolder()
  const answer = `Filesystem 512-blocks Used Available Capacity Mounted on\n${disk} 9 1 8 1% /Volumes/A`
  // Executable, or the search of the PATH would pass it over for the system's own `df`.
  await writeFile(join(folder, 'df'), `#!/bin/sh\necho '${answer}'\n`, { mode: 0o755 })
  vi.stubEnv('PATH', `${folder}${delimiter}${process.env.PATH}`)
  expect(await isPluggedIn('/Volumes/A')).toBe(expected)
})
