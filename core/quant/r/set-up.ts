/*
 * Finds out which R there is and which packages it has, and installs packages as a job. Both start
 * Rscript through ask with an R script behind `-e`, and rSetup reads the answer as lines of fields
 * split by tabs. An R that is missing or fails comes back from rSetup as a problem in its result,
 * whereas installRPackages throws an AnalysisError. After an install rSetup asks R again, so the
 * versions returned are the ones R reports.
 */
import { rm } from 'node:fs/promises'
import type { Workspace } from '../../kernel/model/workspace'
import { AnalysisError } from '../../records/model/errors'
import { temporaryFolderFor } from '../../system/temporary-folders'
import { R_PROJECT } from '../model/r-project'
import type { RPackage, RSetup } from '../model/r-setup'
import { findRscript, NO_R, type RscriptResult, rscriptRun } from './rscript'
import checkPackages from './scripts/check-packages.R'
import installPackages from './scripts/install-packages.R'

/** What the R helper needs, and for what. */
const HELPER_PACKAGES: Record<string, string> = {
  ggplot2: 'charts',
  svglite: 'saving charts as SVG',
}

const PACKAGE_NAME = /^[A-Za-z][A-Za-z0-9.]*$/

/** Which R there is, and which of the packages that the app and a script need. */
export async function rSetup(_: Workspace, packages: readonly string[] = []): Promise<RSetup> {
  // Odd names are dropped here, whereas installRPackages refuses them with an error.
  const named = packages.filter((name) => PACKAGE_NAME.test(name))
  // A Set keeps the order of insertion, so the helper's packages come first and a script that
  // names ggplot2 too adds no second entry.
  const names = [...new Set([...Object.keys(HELPER_PACKAGES), ...named])]
  const setup = (versionOf: (name: string) => string | null, facts: Partial<RSetup>): RSetup => {
    const asked = names.map(
      (name): RPackage => ({
        name,
        why: Object.hasOwn(HELPER_PACKAGES, name) ? HELPER_PACKAGES[name]! : null,
        version: versionOf(name),
      }),
    )
    // The helper's packages are in every list, so when no version is known, as without an R, this
    // is false.
    const ready = asked.every(({ version }) => version !== null)
    const nothing = { rscript: null, version: null, library: null, problem: null }
    return { ...nothing, packages: asked, ready, ...facts }
  }
  const rscript = findRscript()
  if (!rscript) return setup(() => null, { problem: NO_R })

  // An R that can't be started makes ask reject. As code -1 it takes the same way out as an R that
  // exits with an error.
  const { code, stdout, stderr } = await ask(rscript, ['-e', checkPackages, ...names]).catch(
    (problem: Error): RscriptResult => ({ code: -1, stdout: '', stderr: problem.message }),
  )
  if (code !== 0) {
    const why = stderr.trim().split('\n').at(-1) || `exit code ${code}`
    return setup(() => null, { rscript, problem: `R at ${rscript} didn't answer: ${why}` })
  }
  const lines = stdout.split('\n').map((line) => line.split('\t').map((field) => field.trim()))
  // Gives the field that follows the given ones: for a line of package, tinyone and 1.2,
  // after('package', 'tinyone') is '1.2'. No such line, or an empty field, gives null, which
  // counts as not installed.
  const after = (...begin: string[]) =>
    lines.find((fields) => begin.every((field, at) => fields[at] === field))?.[begin.length] || null
  return setup((name) => after('package', name), {
    rscript,
    version: after('version'),
    library: after('library'),
  })
}

/** In an empty folder of its own: R runs the `.Rprofile` of the folder that it starts in. */
async function ask(
  rscript: string,
  args: string[],
  more: Omit<Parameters<typeof rscriptRun>[2], 'cwd' | 'env'> = {},
): Promise<RscriptResult> {
  const cwd = await temporaryFolderFor('r')
  try {
    return await rscriptRun(rscript, args, { cwd, env: process.env, ...more })
  } finally {
    await rm(cwd, { recursive: true, force: true })
  }
}

export async function installRPackages(
  workspace: Workspace,
  packages: readonly string[],
): Promise<RSetup> {
  const names = [...new Set(packages)]
  // Checked before R is looked for or a job starts, so one odd name stops the whole request.
  const odd = names.find((name) => !PACKAGE_NAME.test(name))
  if (odd !== undefined) throw new AnalysisError(`${JSON.stringify(odd)} isn't an R package name.`)
  if (names.length === 0) return rSetup(workspace)
  const rscript = findRscript()
  if (!rscript) throw new AnalysisError(NO_R)
  const listed = names.join(', ')
  await workspace.jobs.start(
    { kind: 'research.rPackages', title: `Installing ${listed}` },
    async (context) => {
      context.progress(null, 'Downloading and installing (this can take a few minutes)')
      const { code, stderr } = await ask(rscript, ['-e', installPackages, R_PROJECT, ...names], {
        signal: context.signal as AbortSignal,
        onOutput: context.log,
        onError: context.log,
      })
      // Must come before the look at the code: a stopped R also gives 1, and a cancelled job would
      // otherwise be told as a failed install.
      context.checkCancelled()
      if (code !== 0) {
        // R itself then goes on to say that there is no such package.
        const why = stderr.includes('unable to access index')
          ? 'It couldn’t reach the packages: check your internet connection, then try again.'
          : stderr
              .split('\n')
              .filter((line) => line.trim())
              .slice(-3)
              .join(' ')
        throw new AnalysisError(`R couldn't install ${listed}. ${why}`.trim())
      }
    },
  ).result
  return rSetup(workspace, names)
}
