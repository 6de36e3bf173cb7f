import { rm } from 'node:fs/promises'
import { isTakenInside } from '../../../kernel/inside'
import { gitStateFile } from '../git-state'
import { type Repository, WITHOUT_RECORDINGS } from '../repository'
import { complaintOf, type GitOptions, type GitResult, piecesOf } from '../run-git'

/** A file as git keeps it. */
export interface GitFile {
  mode: string
  id: string
}

/** A file that isn't the same in two commits; null where it doesn't exist. */
export interface ChangedFile {
  path: string
  before: GitFile | null
  after: GitFile | null
}

/** Another repository inside this one has its own files. */
const REPOSITORY = '160000'

/** What differs between two commits or trees, by paths from the repository's top. */
export interface TreeChange {
  from: string
  to: string
  files: ChangedFile[]
}

export async function treeChange(repo: Repository, from: string, to: string): Promise<TreeChange> {
  const [old, now] = [await treeFiles(repo, from), await treeFiles(repo, to)]
  const files: ChangedFile[] = []
  for (const path of new Set([...old.keys(), ...now.keys()])) {
    const versions = [old.get(path), now.get(path)]
    if (versions[0] === versions[1]) continue
    const [before, after] = versions.map(versionOf) as [GitFile | null, GitFile | null]
    if (before || after) files.push({ path, before, after })
  }
  return { from, to, files }
}

function versionOf(listed: string | undefined): GitFile | null {
  const [mode, id] = listed?.split(' ') ?? []
  return mode && id && mode !== REPOSITORY ? { mode, id } : null
}

export const indexLine = ({ mode, id }: GitFile, path: string): string => `${mode} ${id}\t${path}`

/** Runs git with a list of files that is none of the repository's own. */
export async function withList<T>(
  repo: Repository,
  entries: readonly string[],
  work: (run: Repository['git']) => Promise<T>,
): Promise<T> {
  const list = await gitStateFile(repo, `quillmoor-list-${process.pid}-${++lists}`)
  const run = (args: readonly string[], { env, ...options }: GitOptions = {}) =>
    repo.git(args, { timeoutMs: null, ...options, env: { ...env, GIT_INDEX_FILE: list } })
  try {
    await orFail(run(['update-index', '-z', '--index-info'], { input: entries.join('\0') }))
    return await work(run)
  } finally {
    for (const file of [list, `${list}.lock`]) await rm(file, { force: true })
  }
}

let lists = 0

/** A pull looks at the same few trees again and again. They go with its `Repository`. */
const known = new WeakMap<Repository, Map<string, ReadonlyMap<string, string>>>()
const IS_ID = /^[0-9a-f]{40,}$/

export function keepFiles(
  repo: Repository,
  tree: string,
  files: ReadonlyMap<string, string>,
): void {
  if (!IS_ID.test(tree)) return // what a name stands for changes
  if (!known.has(repo)) known.set(repo, new Map())
  known.get(repo)!.set(tree, files)
}

/** Every file of a tree: what git has of it, by its path. */
export async function treeFiles(repo: Repository, tree: string): Promise<Map<string, string>> {
  const found = known.get(repo)?.get(tree)
  if (found) return new Map(found)
  const { out } = await orFail(repo.git(['ls-tree', '-r', '-z', '--full-tree', tree]))
  const files = new Map(
    piecesOf(out).map((entry) => {
      const [, mode, id, path = ''] = /^(\d+) \w+ (\w+)\t(.*)$/s.exec(entry) ?? []
      return [path, `${mode} ${id}`]
    }),
  )
  keepFiles(repo, tree, files)
  return new Map(files)
}

export async function treeOf(
  repo: Repository,
  files: ReadonlyMap<string, string>,
): Promise<string> {
  const entries = [...files].map(([path, version]) => `${version}\t${path}`)
  const written = (run: Repository['git']) => orFail(run(['write-tree']))
  const tree = (await withList(repo, entries, written)).out.trim()
  keepFiles(repo, tree, new Map(files))
  return tree
}

/** The same files, of which some have other names. */
export const renamed = (
  files: ReadonlyMap<string, string>,
  nameOf: (path: string) => string,
): Map<string, string> => new Map([...files].map(([path, version]) => [nameOf(path), version]))

export async function orFail(running: Promise<GitResult>): Promise<GitResult> {
  const result = await running
  if (result.code !== 0) throw new Error(complaintOf(result) || 'git was stopped')
  return result
}

/** Writes versions of files into a folder, as they would stand in the Workspace. */
export async function writeVersions(
  repo: Repository,
  entries: readonly string[],
  folder: string,
): Promise<void> {
  if (entries.length === 0) return
  await withList(repo, entries, (run) =>
    orFail(run(['checkout-index', '-a', '-q', `--prefix=${folder}/`], { env: WITHOUT_RECORDINGS })),
  )
}

/** The files that stand in the folder as one side has them, or are missing in both. */
export async function sameOnDisk(
  repo: Repository,
  files: readonly ChangedFile[],
  side: 'before' | 'after',
): Promise<Set<string>> {
  const entries = files.flatMap(({ path, [side]: version }) =>
    version ? [indexLine(version, path)] : [],
  )
  const unlike = await withList(repo, entries, async (run) => {
    await run(['update-index', '-q', '--refresh'])
    return new Set(piecesOf((await orFail(run(['diff-files', '-z', '--name-only']))).out))
  })
  const same = new Set<string>()
  for (const { path, [side]: version } of files)
    if (version ? !unlike.has(path) : !(await isTakenInside(repo.root, path))) same.add(path)
  return same
}
