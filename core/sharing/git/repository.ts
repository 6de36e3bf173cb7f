import { setTimeout as wait } from 'node:timers/promises'
import { programFolders } from '../../system/find-program'
import { runProgram } from '../../system/run-program'

const GIT_LIMIT_MS = 5 * 60_000
const GIT_MAX_BYTES = 256 * 1024 * 1024
const LOOK_UP_LIMIT_MS = 5000

/** How git says that another git program changes the same list of files. */
const LOCKED = /Unable to create '(.*index\.lock)': File exists/
const LOCK_TRIES = 15
const LOCK_WAIT_MS = 200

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

export interface GitResult {
  /** 0 when it worked; 1 when git couldn't run or was stopped. */
  code: number
  out: string
  err: string
}

export interface GitOptions {
  env?: NodeJS.ProcessEnv
  input?: string
  /** Null for what moves data: a large recording takes as long as it takes. */
  timeoutMs?: number | null
  /** Gets the output instead of the result, however much it is. */
  onBytes?: (piece: Buffer) => void
  /** Gets what git says as it goes. */
  onError?: (text: string) => void
  /** Ends it when raised, as somebody in a terminal would. */
  signal?: AbortSignal
}

/** A folder that git works in, and the git program that does. */
export class Repository {
  constructor(
    readonly program: string,
    readonly root: string,
  ) {}

  /** Another folder, with the same program. */
  at(root: string): Repository {
    return new Repository(this.program, root)
  }

  /** Runs git and never fails: the result says how it went. */
  async git(args: readonly string[], options?: GitOptions): Promise<GitResult> {
    const { out, ...result } = await this.bytes(args, options)
    return { ...result, out: out.toString() }
  }

  /** The same for output that may not be text. */
  async bytes(
    args: readonly string[],
    { env, timeoutMs = GIT_LIMIT_MS, ...options }: GitOptions = {},
  ): Promise<Omit<GitResult, 'out'> & { out: Buffer }> {
    for (let tries = 1; ; tries++) {
      const { code, out, err } = await runProgram(this.program, args, {
        ...options,
        cwd: this.root,
        env: gitEnvironment(env),
        timeoutMs: timeoutMs ?? undefined,
        maxBytes: GIT_MAX_BYTES,
        unattended: true,
      })
      // An agent asks git for the status all the time, which takes a moment.
      if (code === 0 || tries === LOCK_TRIES || !LOCKED.test(err))
        return { code: code ?? 1, out, err: err.trim() }
      await wait(LOCK_WAIT_MS)
    }
  }

  /** Runs git to fetch or send, which takes as long as it takes. */
  async withHost(args: readonly string[], options: GitOptions = {}): Promise<GitResult> {
    const env = { ...(await this.hostEnvironment()), ...options.env }
    return this.git(args, { timeoutMs: null, ...options, env })
  }

  /** A quick look-up: what git printed, or null however it failed. */
  async ask(...args: string[]): Promise<string | null> {
    const { code, out } = await this.git(args, { timeoutMs: LOOK_UP_LIMIT_MS })
    return code === 0 ? out.trim() : null
  }

  /** For what talks to a host, which over SSH would wait for a dead one for ever. */
  private async hostEnvironment(): Promise<NodeJS.ProcessEnv> {
    const { GIT_SSH_COMMAND, GIT_SSH } = process.env
    const own = GIT_SSH_COMMAND || (await this.ask('config', 'core.sshCommand'))
    const command = own || GIT_SSH || 'ssh'
    return OPEN_SSH.test(command) ? { GIT_SSH_COMMAND: `${command} ${WHILE_ALIVE}` } : {}
  }
}

const gitEnvironment = (env: NodeJS.ProcessEnv = {}): NodeJS.ProcessEnv => ({
  ...process.env,
  PATH: programFolders().join(':'),
  GIT_TERMINAL_PROMPT: '0', // fail instead of asking where nobody can answer
  LC_ALL: 'C', // messages are recognised by their English words
  // A connection that a closed laptop has cut off would be waited for, and every Sync with it.
  GIT_HTTP_LOW_SPEED_LIMIT: '1',
  GIT_HTTP_LOW_SPEED_TIME: '120',
  ...env,
})

/** What git said of a failure. */
export function complaintOf({ err, out }: Pick<GitResult, 'err' | 'out'>): string {
  const lock = LOCKED.exec(err)?.[1]
  return lock
    ? `another git program is at work in this repository. Try again once it is done; if there is none, one was cut short: remove ${lock} first.`
    : err || out.trim()
}

/** The pieces of a listing made with `-z`. */
export const piecesOf = (listing: string): string[] => listing.split('\0').filter(Boolean)
