import { ReadableError } from '../../base/errors'
import type { Identity } from '../model/identity'
import { removeLock } from './git-folder'
import type { GitSetting } from './guard/settings'
import {
  complaintOf,
  type GitOptions,
  type GitPlace,
  type GitResult,
  GitStoppedError,
  LOOK_UP_LIMIT_MS,
  runGit,
} from './run-git'

/** For commands that name single files: a path such as `int [1].json` is no pattern. */
export const LITERAL = { GIT_LITERAL_PATHSPECS: '1' }
/** Recordings of teammates come when somebody wants to play them. */
export const WITHOUT_RECORDINGS = { GIT_LFS_SKIP_SMUDGE: '1' }
/** For commits that somebody makes. */
export const asAuthor = ({ name, email }: Identity): NodeJS.ProcessEnv => ({
  GIT_AUTHOR_NAME: name,
  GIT_COMMITTER_NAME: name,
  GIT_AUTHOR_EMAIL: email,
  GIT_COMMITTER_EMAIL: email,
})

/** Another program that somebody set up in its place may not know these options. */
const OPEN_SSH = /^(\S*\/)?ssh(\s|$)/
/**
 * Ends a connection whose other end has been silent for four minutes. A host answers within
 * that time also while a recording goes out at a few kilobytes a second.
 */
const WHILE_ALIVE = '-o ConnectTimeout=240 -o ServerAliveInterval=30 -o ServerAliveCountMax=8'

/** Looks at a repository that may be anybody's before git works there. */
export interface Guard {
  /** Fails while its files have git do what the researcher hasn't agreed to. */
  check(repo: Repository, options: { movesRecordings: boolean }): Promise<void>
  /** All settings that hold in a folder, in the order in which later ones win. */
  settings(place: GitPlace): Promise<readonly GitSetting[]>
}

/** Commands that may change what git's settings say. */
const SETTING = new Set(['clone', 'config', 'init', 'lfs', 'remote'])
const YES = /^(true|yes|on|1)$/i

/** A folder that git works in, and the git program that does. */
export class Repository implements GitPlace {
  private known: { settings?: Promise<readonly GitSetting[]> } = {}

  constructor(
    readonly program: string,
    readonly root: string,
    readonly guard: Guard,
  ) {}

  /** Another folder, with the same program. */
  at(root: string): Repository {
    return new Repository(this.program, root, this.guard)
  }

  /** Another folder of the same repository. */
  from(root: string): Repository {
    const other = this.at(root)
    other.known = this.known
    return other
  }

  /**
   * All that git's settings say, by names in small letters, but for the part in the middle. They are
   * asked for once, so whoever keeps a `Repository` for longer than one piece of work asks it `at` anew.
   */
  async allSettings(): Promise<readonly GitSetting[]> {
    this.known.settings ??= this.guard.settings(this)
    return this.known.settings
  }

  async setting(name: string): Promise<string | null> {
    return (await this.allSettings()).findLast((each) => each.name === name)?.value ?? null
  }

  /** Null where no setting says so or not. */
  async isSet(name: string): Promise<boolean | null> {
    const value = await this.setting(name)
    return value === null ? null : YES.test(value)
  }

  /** Runs git. How that went is the result; it fails only where git mustn't run or was stopped. */
  async git(args: readonly string[], options?: GitOptions): Promise<GitResult> {
    const { out, ...result } = await this.bytes(args, options)
    return { ...result, out: out.toString() }
  }

  /** Runs git and fails in words. */
  async must(args: readonly string[], env: NodeJS.ProcessEnv = {}): Promise<void> {
    const result = await this.git(args, { env })
    if (result.code !== 0)
      throw new ReadableError(`Git couldn't ${args[0]} (${args.at(-1)}): ${complaintOf(result)}`)
  }

  /** The same as `git` for output that may not be text. */
  async bytes(
    args: readonly string[],
    options?: GitOptions,
  ): Promise<Omit<GitResult, 'out'> & { out: Buffer }> {
    const [command, more] = args.slice(args.findIndex((_, at) => at % 2 === 0 && args[at] !== '-c'))
    const movesRecordings = command === 'push' || (command === 'lfs' && more === 'smudge')
    let began = 0
    const { isCutShort, ...result } = await runGit(this, args, options, async () => {
      // Settings are read and written without anything of the repository's running.
      if (command !== 'config') await this.guard.check(this, { movesRecordings })
      began = Date.now()
    })
    if (SETTING.has(command ?? '')) this.known.settings = undefined
    if (isCutShort) {
      await removeLock(this.root, began)
      throw new GitStoppedError()
    }
    return result
  }

  /** Runs git to fetch or send, which takes as long as it takes. */
  async withHost(args: readonly string[], options: GitOptions = {}): Promise<GitResult> {
    const env = { ...(await this.hostEnvironment()), ...options.env }
    return this.git(args, { timeoutMs: null, ...options, env })
  }

  /** A quick look-up: what git printed, or null however it failed. */
  async ask(...args: string[]): Promise<string | null> {
    const asked = this.git(args, { timeoutMs: LOOK_UP_LIMIT_MS })
    const { code, out } = await asked.catch((problem) => {
      if (problem instanceof GitStoppedError) return { code: 1, out: '' }
      throw problem
    })
    return code === 0 ? out.trim() : null
  }

  /** For what talks to a host, which over SSH would wait for a dead one for ever. */
  private async hostEnvironment(): Promise<NodeJS.ProcessEnv> {
    const { GIT_SSH_COMMAND, GIT_SSH } = process.env
    // Asked anew: a drive may have changed it, and changed it back, since the settings were read.
    const isSet = (await this.setting('core.sshcommand')) !== null
    const own = GIT_SSH_COMMAND || (isSet && (await this.ask('config', 'core.sshCommand')))
    const command = own || GIT_SSH || 'ssh'
    return OPEN_SSH.test(command) ? { GIT_SSH_COMMAND: `${command} ${WHILE_ALIVE}` } : {}
  }
}
