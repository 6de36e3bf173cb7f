/*
 * Runs the real set-up code against the R of this machine and against programs that aren't R.
 * Environment variables steer it: they name the Rscript, the profile that sets the package
 * repository, and the library to install into. They are stubbed per test and put back after each,
 * so no test sees another's R.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { refusal } from '../../../test/refusal'
import { temporaryFolder, temporaryWorkspace } from '../../../test/temporary-workspace'
import { runResearch } from '../../records/run-research'
import { runProgram } from '../../system/run-program'

// Each test starts R, which takes its time on a busy machine.
afterEach(() => vi.unstubAllEnvs())

/** A package repository of one small package, which R asks instead of its own. */
async function localRepository(): Promise<void> {
  const folder = await temporaryFolder('repository')
  const contrib = join(folder, 'src', 'contrib')
  const source = join(folder, 'tinyone')
  await mkdir(contrib, { recursive: true })
  await mkdir(source)
  // These two lines go into the package's own DESCRIPTION and into the repository's index, so that
  // both give the same name and version.
  const facts = 'Package: tinyone\nVersion: 1.2\n'
  const about = 'Title: Tiny\nDescription: Tiny.\nLicense: MIT\nAuthor: A\nMaintainer: A <a@b.c>\n'
  await writeFile(join(source, 'DESCRIPTION'), facts + about)
  await writeFile(join(source, 'NAMESPACE'), '')
  await writeFile(join(contrib, 'PACKAGES'), facts)
  const packed = join(contrib, 'tinyone_1.2.tar.gz')
  await runProgram('tar', ['-czf', packed, '-C', folder, 'tinyone'])
  const profile = join(folder, 'profile.R')
  await writeFile(profile, `options(repos = "file://${folder}")\n`)
  vi.stubEnv('R_PROFILE_USER', profile)
  // This folder doesn't exist yet, so the install also has to cope with a library that must first
  // be made.
  vi.stubEnv('R_LIBS_USER', join(folder, 'not yet', 'library'))
}

test('missing packages are installed into the researcher’s own library', async () => {
  await localRepository()
  const { workspace } = await temporaryWorkspace()
  // "gg plot" isn't a possible package name and is dropped here without an error, while ggplot2 is
  // already among the helper's packages and isn't listed twice. The helper's own come first.
  const before = await runResearch(workspace, 'rSetup', ['tinyone', 'gg plot', 'ggplot2'])
  expect(before.packages.map(({ name, why }) => [name, why])).toEqual([
    ['ggplot2', 'charts'],
    ['svglite', 'saving charts as SVG'],
    ['tinyone', null],
  ])
  expect([before.ready, before.problem]).toEqual([false, null])
  expect(before.version).toMatch(/^\d+\.\d+/)

  const after = await runResearch(workspace, 'installRPackages', ['tinyone', 'tinyone'])
  expect(after.packages.at(-1)).toEqual({ name: 'tinyone', why: null, version: '1.2' })
  // Only tinyone gets installed, so this needs an R that already has ggplot2 and svglite.
  expect([after.ready, after.library]).toEqual([true, process.env.R_LIBS_USER])

  const refused = (name: string) => refusal(runResearch(workspace, 'installRPackages', [name]))
  expect(await refused('gg plot')).toBe('"gg plot" isn\'t an R package name.')
  expect(await refused('nosuchpackage')).toMatch(
    /^R couldn't install nosuchpackage\. .* Not installed: nosuchpackage$/,
  )
  const offline = join(await temporaryFolder(), 'profile.R')
  // Nothing is expected to listen on this local port, so R fails to read the index as it would
  // without a network.
  await writeFile(offline, 'options(repos = "http://127.0.0.1:9")\n')
  vi.stubEnv('R_PROFILE_USER', offline)
  expect(await refused('nosuchpackage')).toBe(
    "R couldn't install nosuchpackage. It couldn’t reach the packages: check your internet connection, then try again.",
  )
})

test('an R that is missing or broken says so', async () => {
  const { workspace } = await temporaryWorkspace()
  vi.stubEnv('QUILLMOOR_RSCRIPT', '/nowhere')
  expect(await runResearch(workspace, 'rSetup')).toMatchObject({
    rscript: null,
    ready: false,
    problem: expect.stringMatching(/^R isn't installed/),
  })
  // This program exits with 1 and prints nothing, so the exit code has to serve as the reason.
  vi.stubEnv('QUILLMOOR_RSCRIPT', '/bin/false')
  expect((await runResearch(workspace, 'rSetup')).problem).toBe(
    "R at /bin/false didn't answer: exit code 1",
  )
  // A folder exists, so it is accepted as the chosen Rscript and fails only when it is started.
  vi.stubEnv('QUILLMOOR_RSCRIPT', '/etc')
  expect((await runResearch(workspace, 'rSetup')).problem).toMatch(
    /^R at \/etc didn't answer: Can't start R \(\/etc\): .*EACCES/,
  )
})
