import { rm } from 'node:fs/promises'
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
  const result = await repo.git(['diff-tree', '-r', '-z', '--raw', '--no-renames', from, to])
  if (result.code !== 0) throw new Error(complaintOf(result))
  const pieces = piecesOf(result.out)
  const files: ChangedFile[] = []
  for (let at = 0; at + 1 < pieces.length; at += 2) {
    const [was = '', mode = '', old = '', id = ''] = pieces[at]!.slice(1).split(' ')
    const before = versionOf(was, old)
    const after = versionOf(mode, id)
    if (before || after) files.push({ path: pieces[at + 1]!, before, after })
  }
  return { from, to, files }
}

const versionOf = (mode: string, id: string): GitFile | null =>
  /^0+$/.test(mode) || mode === REPOSITORY ? null : { mode, id }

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

/** Every file of a tree: what git has of it, by its path. */
export async function treeFiles(repo: Repository, tree: string): Promise<Map<string, string>> {
  const { out } = await orFail(repo.git(['ls-tree', '-r', '-z', '--full-tree', tree]))
  return new Map(
    piecesOf(out).map((entry) => {
      const [, mode, id, path = ''] = /^(\d+) \w+ (\w+)\t(.*)$/s.exec(entry) ?? []
      return [path, `${mode} ${id}`]
    }),
  )
}

export const treeOf = (repo: Repository, files: ReadonlyMap<string, string>): Promise<string> => {
  const entries = [...files].map(([path, version]) => `${version}\t${path}`)
  return withList(repo, entries, async (run) => (await orFail(run(['write-tree']))).out.trim())
}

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
