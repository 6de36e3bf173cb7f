import { spawn } from 'node:child_process'
import { rename, rm } from 'node:fs/promises'
import { homedir } from 'node:os'
import { dirname, join } from 'node:path'
import { runProgram } from '../../core/system/run-program'
import { PACKAGE_FOLDER } from './package-layout'

const APPLICATIONS = '/Applications'

/** The app as macOS shows it. */
const bundle = (executable = process.execPath): string => dirname(dirname(dirname(executable)))

export const inApplications = (executable?: string): boolean =>
  [APPLICATIONS, join(homedir(), 'Applications')].includes(dirname(bundle(executable)))

/** Copies the app there, over one that is there, and gives the way to start it. */
export async function moveToApplications(
  from = bundle(),
  applications = APPLICATIONS,
): Promise<() => void> {
  const app = join(applications, PACKAGE_FOLDER)
  const [copy, before] = [`${app}.new`, `${app}.before`]
  await rm(copy, { recursive: true, force: true })
  // Still in quarantine, macOS would start it from a read-only copy once more.
  const { code, err } = await runProgram('ditto', ['--noqtn', from, copy])
  if (code !== 0) {
    await rm(copy, { recursive: true, force: true })
    throw new Error(err.trim() || 'The app couldn’t be copied.')
  }
  await rm(before, { recursive: true, force: true })
  const replaced = await rename(app, before).then(
    () => true,
    () => false,
  )
  try {
    await rename(copy, app)
  } catch (problem) {
    if (replaced) await rename(before, app)
    throw problem
  }
  await rm(before, { recursive: true, force: true })
  return () => void spawn('open', ['-n', app], { detached: true, stdio: 'ignore' }).unref()
}
