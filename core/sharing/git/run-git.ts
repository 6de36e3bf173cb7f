import { homedir } from 'node:os'
import { delimiter, dirname, join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { ReadableError } from '../../base/errors'
import { isThere } from '../../kernel/workspace-path'
import { programFolders } from '../../system/find-program'
import { type ProgramResult, runProgram } from '../../system/run-program'

const GIT_LIMIT_MS = 5 * 60_000
const GIT_MAX_BYTES = 256 * 1024 * 1024
export const LOOK_UP_LIMIT_MS = 5000

/** How git says that another git program changes the same list of files. */
const LOCKED = /Unable to create '(.*index\.lock)': File exists/
export const lockedBy = (lock: string): string => `Unable to create '${lock}': File exists`
export const LOCK_TRIES = 15
export const LOCK_WAIT_MS = 200

export interface GitResult {
  /** 0 when it worked; 1 when git couldn't run or was stopped. */
  code: number
  out: string
  err: string
}

/** Git was ended before it could answer, which mustn't pass for a "no". */
export class GitStoppedError extends ReadableError {
  constructor() {
    super('Git was stopped. Try again.')
  }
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

const CUT_SHORT = new Set<ProgramResult['stopped']>(['killed', 'timeout', 'too-much-output'])

/** A folder, and the git program to run there. */
export interface GitPlace {
  readonly program: string
  readonly root: string
}

/**
 * Runs git in any folder, whatever its repository has git do. Only for what starts no other
 * program, such as reading settings: everything else goes through a `Repository`.
 */
export async function runGit(
  { program, root }: GitPlace,
  args: readonly string[],
  { env, timeoutMs = GIT_LIMIT_MS, ...options }: GitOptions = {},
  /** Fails where git mustn't start. Asked last of all, as a drive changes the folder at any time. */
  beforeEachStart?: () => Promise<void>,
): Promise<Omit<GitResult, 'out'> & { out: Buffer; isCutShort: boolean }> {
  const place = env?.GIT_DIR ? {} : (await enclosingRepository(root)).env
  for (let tries = 1; ; tries++) {
    await beforeEachStart?.()
    const { code, out, err, stopped } = await runProgram(program, args, {
      ...options,
      cwd: root,
      env: gitEnvironment({ ...place, ...env }),
      timeoutMs: timeoutMs ?? undefined,
      maxBytes: GIT_MAX_BYTES,
      unattended: true,
    })
    // An agent asks git for the status all the time, which takes a moment.
    if (code === 0 || tries === LOCK_TRIES || !LOCKED.test(err))
      return { code: code ?? 1, out, err: err.trim(), isCutShort: CUT_SHORT.has(stopped) }
    await wait(LOCK_WAIT_MS)
  }
}

/** What git's settings say in a folder; null when they don't. */
export async function gitSetting(place: GitPlace, ...asked: string[]): Promise<string | null> {
  const limit = { timeoutMs: LOOK_UP_LIMIT_MS }
  const { code, out } = await runGit(place, ['config', ...asked], limit)
  return code === 0 ? out.toString().trim() : null
}

/**
 * The folder whose `.git` holds for a folder. Git would take one on the way for a repository of
 * its own when it only looks like one, and run what its files say: git is then told which it is.
 */
export async function enclosingRepository(
  root: string,
): Promise<{ top: string | null; looksLikeOne: boolean; env: NodeJS.ProcessEnv }> {
  let looksLikeOne = false
  for (let at = root; ; at = dirname(at)) {
    const folder = join(at, '.git')
    if (await isThere(folder))
      return {
        top: at,
        looksLikeOne,
        env: looksLikeOne ? { GIT_DIR: folder, GIT_WORK_TREE: at } : {},
      }
    looksLikeOne ||= await isThere(join(at, 'HEAD'))
    if (dirname(at) === at || dirname(at) === homedir()) return { top: null, looksLikeOne, env: {} }
  }
}

/** Git takes no folder for a repository because it looks like one. */
export function onlyRealRepositories(): NodeJS.ProcessEnv {
  const others = Number(process.env.GIT_CONFIG_COUNT) || 0
  return {
    GIT_CONFIG_COUNT: `${others + 1}`,
    [`GIT_CONFIG_KEY_${others}`]: 'safe.bareRepository',
    [`GIT_CONFIG_VALUE_${others}`]: 'explicit',
  }
}

function gitEnvironment(env: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  const { GIT_CEILING_DIRECTORIES } = process.env
  return {
    ...process.env,
    PATH: programFolders().join(delimiter),
    GIT_TERMINAL_PROMPT: '0', // fail instead of asking where nobody can answer
    LC_ALL: 'C', // messages are recognised by their English words
    // A connection that a closed laptop has cut off would be waited for, and every Sync with it.
    GIT_HTTP_LOW_SPEED_LIMIT: '1',
    GIT_HTTP_LOW_SPEED_TIME: '120',
    // A home folder kept in git shares nothing.
    GIT_CEILING_DIRECTORIES: [homedir(), GIT_CEILING_DIRECTORIES].filter(Boolean).join(delimiter),
    ...onlyRealRepositories(),
    ...env,
  }
}

const UNWRITTEN = /unable to (write|create) file/
const DISK_FULL = /No space left on device|Out of diskspace|Disk quota exceeded/i

/** Git answers an option that it doesn't know with pages of help. */
export const isTooOld = (err: string): boolean => /^usage: git /m.test(err)

/** What git said of a failure. */
export function complaintOf({ err, out }: Pick<GitResult, 'err' | 'out'>): string {
  if (isTooOld(err))
    return `your git is too old for this: ${err.split('\n', 1)[0]}. Install a newer one, then try again.`
  if (DISK_FULL.test(err)) return 'the disk is full. Free up space and try again.'
  if (UNWRITTEN.test(err))
    return 'files couldn’t be written. The disk may be full: free up space and try again.'
  const lock = LOCKED.exec(err)?.[1]
  return lock
    ? `another git program is at work in this repository. Try again once it is done; if there is none, one was cut short: remove ${lock} first.`
    : err || out.trim()
}

/** The pieces of a listing made with `-z`. */
export const piecesOf = (listing: string): string[] => listing.split('\0').filter(Boolean)
