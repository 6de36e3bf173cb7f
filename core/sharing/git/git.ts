import { dirname, join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { isThere } from '../../kernel/workspace-path'
import { findProgram, programFolders, TOOL_DIRS } from '../../system/find-program'
import { runProgram } from '../../system/run-program'

const GIT_LIMIT_MS = 5 * 60_000
const GIT_MAX_BYTES = 256 * 1024 * 1024
const LOOK_UP_LIMIT_MS = 5000

/** How git says that another git program changes the same list of files. */
const LOCKED = /Unable to create '(.*index\.lock)': File exists/
const LOCK_TRIES = 15
const LOCK_WAIT_MS = 200

/** macOS's own git, which only asks to install the developer tools while they are missing. */
const SHIM = '/usr/bin/git'

export interface GitResult {
  /** 0 when it worked; 1 when git couldn't run or was stopped. */
  code: number
  out: string
  err: string
}

export const toolPath = (current = ''): string => programFolders(current).join(':')

export const gitEnvironment = (env: NodeJS.ProcessEnv = {}): NodeJS.ProcessEnv => ({
  ...process.env,
  PATH: toolPath(process.env.PATH),
  GIT_TERMINAL_PROMPT: '0', // fail instead of asking where nobody can answer
  LC_ALL: 'C', // messages are recognised by their English words
  // A connection that a closed laptop has cut off would be waited for, and every Sync with it.
  GIT_HTTP_LOW_SPEED_LIMIT: '1',
  GIT_HTTP_LOW_SPEED_TIME: '120',
  ...env,
})

/** For commands that name single files: a path such as `int [1].json` is no pattern. */
export const LITERAL = { GIT_LITERAL_PATHSPECS: '1' }
/** Recordings of teammates come when somebody wants to play them. */
export const WITHOUT_RECORDINGS = { GIT_LFS_SKIP_SMUDGE: '1' }

/** Another program that somebody set up in its place may not know these options. */
const OPEN_SSH = /^(\S*\/)?ssh(\s|$)/
/**
 * Ends a connection whose other end has been silent for four minutes. A host answers within
 * that time also while a recording goes out at a few kilobytes a second.
 */
const WHILE_ALIVE = '-o ConnectTimeout=240 -o ServerAliveInterval=30 -o ServerAliveCountMax=8'

/** For what talks to a host, which over SSH would wait for a dead one for ever. */
export async function hostEnvironment(bin: string, cwd: string): Promise<NodeJS.ProcessEnv> {
  const { GIT_SSH_COMMAND, GIT_SSH } = process.env
  const own = GIT_SSH_COMMAND || (await run(bin, ['config', 'core.sshCommand'], cwd))?.trim()
  const command = own || GIT_SSH || 'ssh'
  return OPEN_SSH.test(command) ? { GIT_SSH_COMMAND: `${command} ${WHILE_ALIVE}` } : {}
}

export interface GitOptions {
  /** Null for what moves data: a large recording takes as long as it takes. */
  timeoutMs?: number | null
  onBytes?: (piece: Buffer) => void
  /** Gets what git says as it goes. */
  onError?: (text: string) => void
  /** Ends it when raised, as somebody in a terminal would. */
  signal?: AbortSignal
}

/** Runs git and never fails: the result says how it went. */
export async function git(
  bin: string,
  args: readonly string[],
  cwd: string,
  env: NodeJS.ProcessEnv = {},
  input?: string,
  options: GitOptions = {},
): Promise<GitResult> {
  const { out, ...result } = await gitBytes(bin, args, cwd, env, input, options)
  return { ...result, out: out.toString() }
}

/** The same for output that may not be text. */
export async function gitBytes(
  bin: string,
  args: readonly string[],
  cwd: string,
  env: NodeJS.ProcessEnv = {},
  input?: string,
  { timeoutMs = GIT_LIMIT_MS, ...options }: GitOptions = {},
): Promise<Omit<GitResult, 'out'> & { out: Buffer }> {
  for (let tries = 1; ; tries++) {
    const { code, out, err } = await runProgram(bin, args, {
      cwd,
      env: gitEnvironment(env),
      input,
      timeoutMs: timeoutMs ?? undefined,
      maxBytes: GIT_MAX_BYTES,
      unattended: true,
      ...options,
    })
    // An agent asks git for the status all the time, which takes a moment.
    if (code === 0 || tries === LOCK_TRIES || !LOCKED.test(err))
      return { code: code ?? 1, out, err: err.trim() }
    await wait(LOCK_WAIT_MS)
  }
}

/** Runs git to fetch or send, which takes as long as it takes. */
export const gitWithHost = async (
  bin: string,
  args: readonly string[],
  cwd: string,
  options: GitOptions = {},
): Promise<GitResult> =>
  git(bin, args, cwd, await hostEnvironment(bin, cwd), undefined, { timeoutMs: null, ...options })

/** What git said of a failure. */
export function complaintOf({ err, out }: Pick<GitResult, 'err' | 'out'>): string {
  const lock = LOCKED.exec(err)?.[1]
  return lock
    ? `another git program is at work in this repository. Try again once it is done; if there is none, one was cut short: remove ${lock} first.`
    : err || out.trim()
}

export const firstLineOf = (text: string): string | undefined =>
  text.split('\n').find((line) => line.trim())

/** The pieces of a listing made with `-z`. */
export const piecesOf = (listing: string): string[] => listing.split('\0').filter(Boolean)

/** A quick look-up: what the program printed, or null however it failed. */
export async function run(
  program: string,
  args: readonly string[],
  cwd?: string,
): Promise<string | null> {
  const { code, out } = await runProgram(program, args, { cwd, timeoutMs: LOOK_UP_LIMIT_MS })
  return code === 0 ? out.toString() : null
}

/** The git program to run; null on a Mac that has none yet. */
export async function findGit(): Promise<string | null> {
  if (process.platform !== 'darwin') return 'git'
  const developer = (await run('/usr/bin/xcode-select', ['-p']))?.trim()
  if (developer && (await isThere(join(developer, 'usr/bin/git')))) return SHIM
  return findProgram('git', TOOL_DIRS)
}

/** The repository that holds a folder. One kept in the home folder itself doesn't count. */
export async function repoOf(folder: string, home: string): Promise<string | null> {
  for (let at = folder; ; at = dirname(at)) {
    if (at !== home && (await isThere(join(at, '.git')))) return at
    if (dirname(at) === at) return null
  }
}

/** The host of a remote's address; null for a folder on this machine. */
export function remoteHost(address: string): string | null {
  const trimmed = address.trim()
  if (/^[a-z][a-z\d+.-]*:\/\//i.test(trimmed))
    return URL.canParse(trimmed) ? new URL(trimmed).hostname || null : null
  return /^(?:[^@/:]+@)?([^/:]+):(?!\/\/)/.exec(trimmed)?.[1] ?? null
}

/**
 * A text without the user names and passwords of the addresses in it. Over SSH the user is a
 * part of the address, mostly `git`: nobody could join without it.
 */
export const shownAddress = (text: string): string =>
  text.replace(/([a-z][a-z\d+.-]*:\/\/)([^/:\s]*)[^/\s]*@/gi, (_, scheme, user) =>
    /ssh/i.test(scheme) ? `${scheme}${user}@` : scheme,
  )

/** The host of `origin`, else of the first remote. */
export async function repoHost(bin: string, repo: string): Promise<string | null> {
  const listed = await run(bin, ['config', '--get-regexp', '^remote\\..*\\.url$'], repo)
  const remotes = (listed ?? '').split('\n').flatMap((line) => {
    const [, name, address] = /^remote\.(.*)\.url (.*)$/.exec(line) ?? []
    return name && address ? [{ name, address }] : []
  })
  const remote = remotes.find(({ name }) => name === 'origin') ?? remotes[0]
  return remote ? remoteHost(remote.address) : null
}

export async function hostOf(bin: string, root: string, remote: string): Promise<string | null> {
  const address = await run(bin, ['remote', 'get-url', remote], root)
  return address ? remoteHost(address) : null
}

export interface Upstream {
  remote: string
  /** Its name on the remote. */
  branch: string
  /** Null until the branch was fetched. */
  ref: string | null
}

/** The branch that the current one is synced with; without settings, its namesake on `origin`. */
export async function upstreamOf(
  bin: string,
  root: string,
): Promise<{ branch: string | null; upstream: Upstream | null }> {
  const ask = async (...args: string[]) => (await git(bin, args, root)).out.trim()
  const branch = await ask('symbolic-ref', '-q', '--short', 'HEAD')
  if (!branch) return { branch: null, upstream: null }
  const configured = await ask('config', `branch.${branch}.remote`)
  const merged = (await ask('config', `branch.${branch}.merge`)).replace(/^refs\/heads\//, '')
  const remotes = (await ask('remote')).split('\n').filter(Boolean)
  const remote = [configured, 'origin', remotes[0]].find((name) => name && remotes.includes(name))
  if (!remote) return { branch, upstream: null }
  const theirs = (remote === configured && merged) || branch
  const ref = `refs/remotes/${remote}/${theirs}`
  const fetched = (await git(bin, ['rev-parse', '-q', '--verify', ref], root)).code === 0
  return { branch, upstream: { remote, branch: theirs, ref: fetched ? ref : null } }
}
