import { existsSync, readdirSync } from 'node:fs'
import { delimiter, isAbsolute, join } from 'node:path'
import { AnalysisError } from '../../records/model/errors'
import { findProgram } from '../../system/find-program'
import { lineReader } from '../../system/lines'
import { runProgram } from '../../system/run-program'
import { R_PROJECT } from '../model/r-project'

/** R is the researcher's own installation. */
export const NO_R = `R isn't installed, or Quillmoor can't find its Rscript. Install R from ${R_PROJECT} and run the Analysis again; if R is installed somewhere unusual, set QUILLMOOR_RSCRIPT to its Rscript.`

/** Where Rscript lies on a Mac, which an app started from the Dock isn't told. */
const USUAL_FOLDERS = [
  '/usr/local/bin',
  '/opt/homebrew/bin',
  '/Library/Frameworks/R.framework/Resources/bin',
  '/usr/bin',
  '/opt/local/bin',
]

/** The newest version's first. */
function windowsFolders(env: NodeJS.ProcessEnv): string[] {
  const programs = [
    env.ProgramFiles,
    env['ProgramFiles(x86)'],
    env.LOCALAPPDATA && join(env.LOCALAPPDATA, 'Programs'),
  ]
  return programs.flatMap((folder) => {
    if (!folder || !existsSync(join(folder, 'R'))) return []
    const versions = readdirSync(join(folder, 'R')).sort().reverse()
    return versions.map((version) => join(folder, 'R', version, 'bin'))
  })
}

export function findRscript(env: NodeJS.ProcessEnv = process.env): string | null {
  const chosen = env.QUILLMOOR_RSCRIPT
  if (chosen) return existsSync(chosen) ? chosen : null
  const folders = [...(env.PATH ?? '').split(delimiter).filter(isAbsolute), ...USUAL_FOLDERS]
  return process.platform === 'win32'
    ? findProgram('Rscript.exe', [...folders, ...windowsFolders(env)])
    : findProgram('Rscript', folders)
}

/** Nothing of an earlier session, and nothing kept for a later one. */
export const ALONE = ['--no-save', '--no-restore']

/**
 * The environment for R. An app started from the Dock has no locale, and R then
 * can't open a file called “Größe”. Its messages stay English: what packages are
 * missing is read from them.
 */
export function rEnvironment(env: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  const { LC_ALL, ...rest } = env
  const locale = LC_ALL || env.LC_CTYPE || env.LANG || ''
  if (process.platform === 'win32' || /utf-?8/i.test(locale)) return { ...env, LANGUAGE: 'en' }
  const plain = process.platform === 'darwin' ? 'en_US.UTF-8' : 'C.UTF-8'
  return { ...rest, LANGUAGE: 'en', LC_CTYPE: plain }
}

export interface RscriptOptions {
  cwd: string
  env: NodeJS.ProcessEnv
  /** Tells each line of its output as it comes. */
  onOutput?(line: string): void
  onError?(line: string): void
  signal?: AbortSignal
}

export interface RscriptResult {
  /** 1 when it was stopped. */
  code: number
  stdout: string
  stderr: string
}

/**
 * Runs Rscript for as long as it takes. R cuts a text behind `-e` that is longer than
 * 10,000 bytes without a word.
 */
export async function rscriptRun(
  rscript: string,
  args: readonly string[],
  { cwd, env, onOutput, onError, signal }: RscriptOptions,
): Promise<RscriptResult> {
  const lines = lineReader((line) => onOutput?.(line))
  const { code, out, err, stopped } = await runProgram(rscript, [...ALONE, ...args], {
    cwd,
    env: rEnvironment(env),
    signal,
    mayBeBusy: true,
    onOutput: lines.add,
    onError: (text) => {
      for (const line of text.split('\n')) if (line.trim()) onError?.(line)
    },
  })
  lines.end()
  if (stopped === 'not-started' && !signal?.aborted)
    throw new AnalysisError(`Can't start R (${rscript}): ${err}`)
  const tooMuch = 'Error: The script printed more than 64 MB. Print less, and run it again.'
  return {
    code: code ?? 1,
    stdout: out.toString(),
    stderr: stopped === 'too-much-output' ? tooMuch : err,
  }
}
