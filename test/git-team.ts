/*
 * Builds git teams for tests: a bare remote in a temporary folder, and clones whose Teammate
 * methods write, run git and sync. What takes git long is made once under the run's shared folder
 * by `madeOnce`, then copied, so each test changes only its own copies. A test either starts from
 * `emptyRemote` and `teammate`, or calls `teamAfter`, which replays a beginning by copying the
 * remote and both clones as that beginning left them. The shared folder's name must be in the
 * environment before any of this runs.
 */
import {
  appendFile,
  cp,
  mkdir,
  mkdtemp,
  readFile,
  realpath,
  rename,
  writeFile,
} from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { expect } from 'vitest'
import { isThere } from '../core/kernel/workspace-path'
import { ensureBlock, GITATTRIBUTES_LINES, MERGE_HEADER } from '../core/sharing/git/git-blocks'
import type { Repository } from '../core/sharing/git/repository'
import { syncWorkspace } from '../core/sharing/git/sync-workspace'
import type { SyncResult } from '../core/sharing/model/git-sync'
import { whileLocked } from '../core/system/file-lock'
import { sha256 } from '../core/system/hash'
import { git, repository } from './git'
import { SHARED_FOLDER } from './shared-folder'
import { temporaryFolder } from './temporary-workspace'

export interface Teammate {
  name: string
  clone: string
  /** Their Workspace, in the clone. */
  root: string
  repo: Repository
  run(...args: string[]): Promise<string>
  read(path: string): Promise<string>
  write(path: string, content: string | Uint8Array): Promise<void>
  sync(privateValues?: string[], program?: string): Promise<SyncResult>
}

/**
 * Folders that git made, by name. Most of what these tests wait for is git starting: what many of
 * them begin with is made once for all files of a run, and copied for each.
 */
const made = new Map<string, Promise<string>>()

export function madeOnce(
  name: string,
  make: (folder: string) => Promise<unknown>,
): Promise<string> {
  // The map holds the promise, not the path, so calls that come while the folder is still being
  // made wait for the same one. A promise that failed stays, too: later calls in this process get
  // the same failure.
  const known = made.get(name) ?? madeByOne(name, make)
  made.set(name, known)
  return known
}

async function madeByOne(name: string, make: (folder: string) => Promise<unknown>) {
  const shared = await realpath(process.env[SHARED_FOLDER]!)
  const folder = join(shared, sha256(name).slice(0, 16))
  // The map serves one process only; the lock keeps test files in other processes from making the
  // same folder at once. Whoever gets it second finds the folder there and returns.
  await whileLocked(`${folder}.lock`, async () => {
    if (await isThere(folder)) return
    // Made under a name of its own beside the final one and renamed when complete, so a folder
    // that `isThere` finds is never half made, even if `make` fails midway.
    const begun = await mkdtemp(`${folder}-`)
    await make(begun)
    // On a busy machine, another may have taken the lock from this one, and been faster.
    await rename(begun, folder).catch((problem) => {
      // ENOTEMPTY means that another's finished folder has the name already: that one is used, and
      // this one stays until the shared folder is removed.
      if (problem.code !== 'ENOTEMPTY') throw problem
    })
  })
  return folder
}

/**
 * `verbatimSymlinks` keeps a relative link as it is written; otherwise `cp` would turn it into a
 * path into the folder copied from.
 */
export const copy = (from: string, to: string) =>
  cp(from, to, { recursive: true, preserveTimestamps: true, verbatimSymlinks: true })

/** An empty repository that a team syncs with. */
export async function emptyRemote(): Promise<string> {
  const remote = await temporaryFolder('remote')
  await copy(await madeOnce('remote', makeRemote), remote)
  return `file://${remote}`
}

async function makeRemote(folder: string): Promise<void> {
  await git(folder, 'init', '-q', '--bare', '-b', 'main')
  // The other end of a push doesn't hear of settings in the environment.
  await appendFile(join(folder, 'config'), '[receive]\n\tautogc = false\n')
}

/** Somebody's clone; `below` puts their Workspace into a folder of it. */
export async function teammate(name: string, remote: string, below = '.'): Promise<Teammate> {
  const clone = await temporaryFolder(name)
  await copy(await madeOnce('clone', (at) => git(at, 'init', '-q', '-b', 'main')), clone)
  // The copied clone is the same for everybody, so the remote and the person are added to its
  // config only here.
  await writeConfig(clone, (config) =>
    [
      `${config}[remote "origin"]`,
      `\turl = ${JSON.stringify(remote)}`,
      '\tfetch = +refs/heads/*:refs/remotes/origin/*',
      '[user]',
      `\tname = ${name}`,
      `\temail = ${name}@example.com`,
      '',
    ].join('\n'),
  )
  const mate = mateIn(clone, name, below)
  await mkdir(mate.root, { recursive: true })
  await ensureBlock(join(mate.root, '.gitattributes'), MERGE_HEADER, GITATTRIBUTES_LINES)
  return mate
}

async function writeConfig(clone: string, change: (config: string) => string): Promise<void> {
  const file = join(clone, '.git/config')
  await writeFile(file, change(await readFile(file, 'utf8')))
}

/**
 * Touches nothing on disk, so it serves new clones and copied ones alike. The methods use `root`
 * from here and not `this`, which lets callers take them out of the object, as `bothSync` does.
 */
function mateIn(clone: string, name: string, below: string): Teammate {
  const root = join(clone, below)
  const author = { name, email: `${name}@example.com` }
  return {
    name,
    clone,
    root,
    repo: repository(root),
    // Any exit code but 0 fails the test, with the command as its message.
    async run(...args) {
      const result = await git(root, ...args)
      expect(result, args.join(' ')).toMatchObject({ code: 0 })
      return result.out
    },
    read: (path) => readFile(join(root, path), 'utf8'),
    async write(path, content) {
      await mkdir(dirname(join(root, path)), { recursive: true })
      await writeFile(join(root, path), content)
    },
    // Takes a repository of its own, so a test can put another program in git's place for one sync
    // while `repo` stays as it is.
    sync: (privateValues = [], program = 'git') =>
      syncWorkspace({ repo: repository(root, program), author, privateValues }),
  }
}

export async function bothSync(...team: Teammate[]): Promise<void> {
  for (const { sync } of team) await sync()
}

/** Ana and Ben with what they have done by the time a test begins. */
export async function teamAfter(
  begin: (ana: Teammate, ben: Teammate) => Promise<void>,
  below = '.',
): Promise<[ana: Teammate, ben: Teammate]> {
  // The key holds the source text of `begin`: two functions that read the same share one folder,
  // even if variables from around them differ. What a beginning depends on must therefore stand in
  // its own text.
  const from = await madeOnce(`${below} ${begin}`, async (folder) => {
    const remote = await emptyRemote()
    const mate = (name: string) => teammate(name, remote, below)
    const team = [await mate('Ana'), await mate('Ben')] as const
    await begin(...team)
    await copy(remote.replace('file://', ''), join(folder, 'remote'))
    for (const { name, clone } of team) await copy(clone, join(folder, name))
  })
  const remote = await temporaryFolder('remote')
  await copy(join(from, 'remote'), remote)
  const joined = async (name: string) => {
    const root = await temporaryFolder(name)
    await copy(join(from, name), root)
    // The copied clones still name the remote they were made with. The pattern stops at the quote
    // that ends the url, so only the address is replaced.
    await writeConfig(root, (config) => config.replace(/file:\/\/[^"\n]+/g, `file://${remote}`))
    return mateIn(root, name, below)
  }
  return [await joined('Ana'), await joined('Ben')]
}
