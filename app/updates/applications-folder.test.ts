/*
 * Moves an app over an older one in a temporary folder, with a scripted ditto found through PATH
 * in place of the system's. The same folders serve for a copy that fails and then for one that
 * succeeds.
 */
import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { temporaryFolder } from '../../test/temporary-workspace'
import { withPathEntry } from '../cli-launcher'
import { moveToApplications } from './applications-folder'
import { PACKAGE_FOLDER } from './package-layout'

test('the moved app replaces one that is there, which stays when the copy fails', async () => {
  const folder = await temporaryFolder('applications')
  const [image, applications] = [join(folder, 'image'), join(folder, 'applications')]
  const there = join(applications, PACKAGE_FOLDER)
  for (const [app, version] of [
    [image, 'new'],
    [there, 'old'],
  ] as const) {
    await mkdir(app, { recursive: true })
    await writeFile(join(app, 'version'), version)
  }
  const { PATH } = process.env
  process.env.PATH = withPathEntry(PATH, folder)
  onTestFinished(() => {
    process.env.PATH = PATH
  })
  // The first argument is --noqtn, so $2 is the source and $3 the copy. The added lines run after
  // cp: the failing case leaves a whole copy behind, which the move has to remove.
  const copyingIs = (lines: string) =>
    writeFile(join(folder, 'ditto'), `#!/bin/sh\ncp -R "$2" "$3"\n${lines}\n`, { mode: 0o755 })
  const found = async () => [
    await readFile(join(there, 'version'), 'utf8'),
    await readdir(applications),
  ]

  await copyingIs('echo "No space left" >&2; exit 1')
  await expect(moveToApplications(image, applications)).rejects.toThrow('No space left')
  // The listing also shows that neither the .new nor the .before folder stays behind.
  expect(await found()).toEqual(['old', [PACKAGE_FOLDER]])
  await copyingIs('')
  await moveToApplications(image, applications)
  expect(await found()).toEqual(['new', [PACKAGE_FOLDER]])
})
