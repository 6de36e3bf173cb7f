import { readdir, realpath } from 'node:fs/promises'
import { dirname, join, relative } from 'node:path'
import { ReadableError } from '../../../base/errors'
import { isThere } from '../../../kernel/workspace-path'
import { sha256 } from '../../../system/hash'
import { nullIfMissing } from '../../../system/null-if-missing'
import { quickStat } from '../../../system/quick-stat'
import { readFile } from '../../../system/read-file'
import type { GitDemand } from '../../model/git-question'
import { gitFolder, gitFolderAt } from '../git-folder'
import { enclosingRepository, type GitPlace, runGit } from '../run-git'
import { requireOrdinaryFiles, requireOrdinaryValues } from './ordinary-files'
import { pathFrom, withHome } from './paths'
import { LFS_FILE, OFFLINE } from './recordings-place'
import { remotesHere } from './remotes-here'
import { type GitSetting, isForeign, ownSettingsFiles, settingsIn } from './settings'
import { stampOf } from './stamps'
import { isLfsHook, tells } from './telling-settings'

export interface Look {
  /** All that hold in the folder. */
  settings: GitSetting[]
  /** The folder that the repository is for; the one looked at where there is none. */
  place: string
  demands: GitDemand[]
  /** What decides them: files and folders, also those that aren't there. */
  watched: string[]
  /** What each step of git's own changes: that only decides which repositories are inside. */
  ownLists: string[]
  /** Something else decides, too: it may change at any time and isn't watched. */
  isUnsure: boolean
}

/**
 * What git said, by the repository and what was asked. It holds while nothing `watched` changes, nor
 * what else it went `by`.
 */
export type GitAnswers = Map<string, { said: Promise<unknown>; by: string }>

/** Where a repository is. */
const PLACES = 'places'

/** What git said that holds whatever else changed: it went by all that decides it. */
export const lastingAnswers = (answers: GitAnswers = new Map()): GitAnswers =>
  new Map([...answers].filter(([key]) => key.endsWith(`\0${PLACES}`)))

const LIMIT_MS = 60_000
/** Longer ones are told apart by their size and time. */
const HOOK_BYTES = 1024 * 1024

/**
 * Reads what a repository's own files would have git run, without running any of it: its
 * settings, its hooks, and the same of other repositories that git goes into by itself.
 */
export async function lookAtRepository(
  { program, root }: GitPlace,
  dataRoot: string,
  answers: GitAnswers,
): Promise<Look> {
  const { top } = await enclosingRepository(root)
  const demands: GitDemand[] = []
  const watched = new Set<string>(ownSettingsFiles())
  const ownLists = new Set<string>()
  const seen = new Set<string>()
  let isUnsure = false

  async function look({ root, env }: Place, where: string): Promise<GitSetting[]> {
    const run = async (args: string[], at = root) => {
      const { code, out, err } = await runGit({ program, root: at }, args, {
        env: { ...env, ...OFFLINE },
        timeoutMs: LIMIT_MS,
      })
      // Git itself fails with other codes: it was stopped, and what it said may not be all.
      if (code === 1) throw new ReadableError(`Git couldn't be asked about this folder: ${err}`)
      return out.toString()
    }
    const answer = async <T>(question: string, ask: () => Promise<T>, by = ''): Promise<T> => {
      const key = [root, env?.GIT_DIR, question].join('\0')
      const known = answers.get(key)
      if (known?.by === by) return known.said as Promise<T>
      const said = ask()
      answers.set(key, { said, by })
      said.catch(() => answers.delete(key))
      return said
    }
    const top = env ? null : (await enclosingRepository(root)).top
    for (const entry of gitEntries(root, top)) watched.add(entry)
    if (!env && !top) return []
    const ownFolder = env?.GIT_DIR ?? (await gitFolder(root))
    const folders = ownFolder ? await requireOrdinaryFiles(ownFolder) : []
    const settings = await answer('settings', () => settingsIn({ program, root }, env))
    const asked = ['rev-parse', '--absolute-git-dir', '--git-path', 'hooks']
    const [named = '', hooks = ''] = (
      await answer(PLACES, () => run(asked), await decidesPlaces(top ?? root, ownFolder, settings))
    ).split('\n')
    // Git takes no folder for a repository before all of it is there, or while another user owns it.
    isUnsure ||= !(await isSameFolder(named, ownFolder))
    const one = `${named}\0${await realpath(root)}`
    if (!named || seen.has(one)) return settings
    seen.add(one)
    const place = top ?? named
    const own = settings.filter(isForeign)
    await requireOrdinaryValues(place, own)

    for (const folder of [named, ...folders]) {
      for (const name of WATCHED) watched.add(join(folder, name))
      for (const name of WRITTEN) ownLists.add(join(folder, name))
    }
    const lists = await listsIn(named)
    for (const file of lists) ownLists.add(file)
    watched.add(join(place, LFS_FILE))
    for (const setting of settings) for (const file of filesOf(setting, place)) watched.add(file)
    for (const setting of own) {
      const { name, value } = setting
      const isAstray =
        name === 'core.worktree' && !(await isSameFolder(pathFrom(named, value), place))
      const kind = isAstray ? 'connection' : tells(name, value, dataRoot)
      if (kind) demands.push({ kind, name: where + name, value })
      isUnsure ||= isInclude(name) && value.startsWith('%(') // where git itself was installed
    }
    if (!hooksAreOwn(settings)) {
      const found = await hooksIn(pathFrom(root, hooks), place)
      for (const file of found.watched) watched.add(file)
      if (found.demand) demands.push({ ...found.demand, name: where + found.demand.name })
    }
    const { text: list } = await stampOf(lists)
    const listed = await answer('repositories', () => listedInside(place, lists, run), list)
    for (const inside of listed) {
      const folder = join(inside, '.git')
      watched.add(folder)
      if (await isThere(folder)) await look({ root: inside }, `${relative(place, inside)}: `)
    }
    return settings
  }

  const settings = await look({ root }, '')
  const place = top ?? root
  for (const entry of remotesHere(place, settings)) {
    watched.add(`${entry}/HEAD`)
    if (!(await quickStat(entry))?.isDirectory()) watched.add(entry)
    const folder = await gitFolderAt(entry).catch(() => null)
    if (folder && (await isThere(`${folder}/HEAD`)))
      await look({ root: folder, env: { GIT_DIR: folder } }, `${relative(place, folder)}: `)
  }
  const files = { watched: [...watched], ownLists: [...ownLists] }
  return { settings, place, demands, isUnsure, ...files }
}

/** What tells whether git takes a folder for a repository, and where it looks for hooks. */
async function decidesPlaces(
  root: string,
  folder: string | null,
  settings: readonly GitSetting[],
): Promise<string> {
  const { text } = await stampOf([`${folder}/HEAD`, `${folder}/commondir`])
  const parts = [root, folder, `${folder}/objects`, `${folder}/refs`]
  const found = await Promise.all(parts.map((path) => path && quickStat(path)))
  const owners = found.map((each) => each && [each.ino, each.uid])
  const told = settings.filter(({ name }) => /^(?:core|extensions|safe)\./.test(name))
  return JSON.stringify([folder, text, owners, told])
}

interface Place {
  root: string
  /** Names the repository where git wouldn't find it by itself. */
  env?: NodeJS.ProcessEnv
}

/** What else decides in git's own folder. */
const WATCHED = [
  ...['config', 'config.worktree', 'commondir', 'HEAD'],
  'reftable/tables.list', // says which branch is checked out, where there is one
  ...['info', 'rebase-merge', 'rebase-apply', 'sequencer'],
]
/** What git writes as it works, and might write elsewhere by a link. */
const WRITTEN = ['logs/HEAD', 'FETCH_HEAD', 'ORIG_HEAD', 'COMMIT_EDITMSG', 'MERGE_MSG']

/** Git's list of files, which may be in two: the larger part stays as it is for a while. */
async function listsIn(gitFolder: string): Promise<string[]> {
  const names = await readdir(gitFolder)
  const parts = names.filter((name) => name.startsWith('sharedindex.'))
  return ['index', ...parts].map((name) => join(gitFolder, name))
}

async function isSameFolder(folder: string, other: string | null): Promise<boolean> {
  const [one, two] = [await quickStat(folder), other && (await quickStat(other))]
  return Boolean(one && two && one.ino === two.ino && one.dev === two.dev)
}

const isInclude = (name: string): boolean => /^include(if\..*)?\.path$/i.test(name)

/** Where a setting stands, and the file that it takes more settings from, which may come later. */
function filesOf({ name, value, file }: GitSetting, place: string): string[] {
  const own = pathFrom(place, file)
  return isInclude(name) ? [own, pathFrom(dirname(own), withHome(value))] : [own]
}

/** Where git looks for the repository, from a folder upwards. */
function gitEntries(root: string, top: string | null): string[] {
  const entries = [join(root, '.git')]
  for (let at = root; at !== top && at !== dirname(at); ) {
    at = dirname(at)
    entries.push(join(at, '.git'))
  }
  return entries
}

/** Hooks in a folder that the researcher named for all repositories are theirs. */
function hooksAreOwn(settings: readonly GitSetting[]): boolean {
  const last = settings.findLast(({ name }) => name === 'core.hookspath')
  return last !== undefined && !isForeign(last) && /^[~/]/.test(last.value)
}

async function hooksIn(
  folder: string,
  place: string,
): Promise<{ demand: GitDemand | null; watched: string[] }> {
  const names = (await readdir(folder).catch(() => [])).filter((name) => !name.includes('.')).sort()
  const watched = [folder, ...names.map((name) => `${folder}/${name}`)]
  const hooks = new Map<string, string>()
  for (const name of names) {
    const file = `${folder}/${name}`
    const found = await quickStat(file)
    if (!found?.isFile() || (found.mode & 0o111) === 0) continue
    const text = found.size < HOOK_BYTES ? await readFile(file, 'utf8') : null
    if (text === null || !isLfsHook(text))
      hooks.set(name, sha256(text ?? `${found.size} ${found.mtimeMs}`))
  }
  if (hooks.size === 0) return { demand: null, watched }
  const value = `${relative(place, folder)}: ${[...hooks.keys()].join(', ')}`
  const content = sha256([...hooks.values()].join())
  return { demand: { kind: 'program', name: 'hooks', value, content }, watched }
}

/** How each kind of list tells that a name in it is a repository of its own. */
const REPOSITORY = Buffer.from([0, 0, 0o160000 >> 8, 0])

/** Told without starting git. True as well where only git can tell: other files may hold these bytes. */
async function mayListRepositories(lists: readonly string[]): Promise<boolean> {
  for (const list of lists) {
    const bytes = await readFile(list).catch(nullIfMissing)
    if (bytes?.includes(REPOSITORY)) return true
  }
  return false
}

/** Git asks repositories that are listed in this one for their status, which runs theirs. */
async function listedInside(
  place: string,
  lists: readonly string[],
  run: (args: string[], at: string) => Promise<string>,
): Promise<string[]> {
  if (!(await mayListRepositories(lists))) return []
  const entries = (await run(['-c', 'core.fsmonitor=false', 'ls-files', '-s', '-z'], place)).split(
    '\0',
  )
  const listed = entries.filter((entry) => entry.startsWith('160000 '))
  return listed.map((entry) => join(place, entry.slice(entry.indexOf('\t') + 1)))
}
