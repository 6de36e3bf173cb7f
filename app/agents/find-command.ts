import { spawn } from 'node:child_process'
import { readdir } from 'node:fs/promises'
import { homedir } from 'node:os'
import { isAbsolute, join } from 'node:path'
import { compareNames } from '../../core/base/text'
import { findProgram, TOOL_DIRS } from '../../core/system/find-program'
import { defaultShell } from '../terminals/shell'

/** The longest that a profile may take. */
const SHELL_LOOKUP_MS = 5000
/** Before the answer: a profile may print whatever it likes. */
const MARK = '__quillmoor_path__'

const COMMON_BIN_DIRS = [
  '~/.local/bin',
  '~/.claude/local',
  '~/.npm-global/bin',
  '~/.bun/bin',
  ...TOOL_DIRS,
]

/** Where agents are usually installed, in the order of looking. */
export async function binDirs(home: string): Promise<string[]> {
  const versions = join(home, '.nvm', 'versions', 'node')
  const installed = await readdir(versions).catch(() => [])
  return [
    ...COMMON_BIN_DIRS.map((folder) => folder.replace(/^~/, home)),
    ...installed
      .sort((a, b) => compareNames(b, a))
      .map((version) => join(versions, version, 'bin')),
  ]
}

interface Look {
  home?: string
  shell?: string
  env?: NodeJS.ProcessEnv
  timeoutMs?: number
}

/** A command's absolute path, or null: the usual folders first, then as the researcher's shell finds it. */
export async function findCommand(command: string, look: Look = {}): Promise<string | null> {
  const { home = homedir(), shell = defaultShell(), env = process.env } = look
  return (
    findProgram(command, await binDirs(home)) ??
    fromShell(command, shell, env, look.timeoutMs ?? SHELL_LOOKUP_MS)
  )
}

function fromShell(
  command: string,
  shell: string,
  env: NodeJS.ProcessEnv,
  timeoutMs: number,
): Promise<string | null> {
  return new Promise((resolve) => {
    const script = `printf '\\n%s' ${MARK}; command -v ${command}; printf '\\n'`
    // A group of its own: a profile that hangs is ended with all that it started.
    const child = spawn(shell, ['-l', '-i', '-c', script], {
      env,
      detached: true,
      stdio: ['ignore', 'pipe', 'ignore'],
    })
    let output = ''
    let finished = false
    const finish = () => {
      if (finished) return
      finished = true
      clearTimeout(timer)
      child.stdout.destroy()
      if (child.pid !== undefined && child.exitCode === null) endGroup(child.pid)
      const answer = new RegExp(`^${MARK}(.*)$`, 'm').exec(output)?.[1]?.trim() ?? ''
      resolve(isAbsolute(answer) ? answer : null)
    }
    const timer = setTimeout(finish, timeoutMs)
    child.stdout.on('data', (piece) => {
      output += piece
      if (new RegExp(`^${MARK}.*\\n`, 'm').test(output)) finish()
    })
    child.on('error', finish)
    child.on('close', finish)
  })
}

function endGroup(leader: number): void {
  try {
    process.kill(-leader, 'SIGKILL')
  } catch {
    // It has ended by itself.
  }
}
