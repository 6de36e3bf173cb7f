import { ReadableError } from '../../base/errors'
import { lastAnswer } from '../../base/last-answer'
import { entryInside } from '../../kernel/inside'
import { openFile } from '../../system/read-file'
import type { LfsView } from '../model/git-sync'
import { repoHost } from './git'
import { encoded, ensureBlock, gitFileLines, readGitFile, writeGitFile } from './git-blocks'
import { recordingsElsewhere } from './guard/recordings-place'
import { MEDIA_IGNORE_HEADER, MEDIA_PATTERNS } from './keep-out'
import { LFS_HEADER, LFS_LINES, lfsOn } from './lfs-lines'
import { ownCommits } from './own-commits'
import type { Repository } from './repository'
import { complaintOf, piecesOf } from './run-git'

/** How every file begins that stands for one not downloaded yet. */
const POINTER = 'version https://git-lfs.github.com/spec/'
const POINTER_MAX = 1024

export class LfsMissingError extends ReadableError {
  constructor() {
    super(
      "Recordings in git need git LFS, which isn't on this Mac. Install it from git-lfs.com, or with Homebrew (`brew install git-lfs` in the terminal), then try again.",
    )
  }
}

const lfsInstalled = async (repo: Repository): Promise<boolean> =>
  (await repo.git(['lfs', 'version'])).code === 0

export async function lfsView(repo: Repository): Promise<LfsView> {
  const [on, installed, host, elsewhere] = await Promise.all([
    lfsOn(repo.root),
    lfsInstalled(repo),
    repoHost(repo),
    recordingsElsewhere(repo),
  ])
  return { on, installed, host: elsewhere[0]?.recordings ?? host }
}

/** Git LFS's hooks and filters, for this repository only. */
export async function setUpLfs(repo: Repository): Promise<void> {
  if (!(await lfsInstalled(repo))) throw new LfsMissingError()
  const result = await repo.git(['lfs', 'install', '--local'])
  if (result.code !== 0)
    throw new ReadableError(
      `Git LFS couldn't be set up for this repository: ${complaintOf(result)}`,
    )
}

/** From the next Sync on, recordings go to teammates through git LFS. */
export async function turnOnLfs(repo: Repository): Promise<void> {
  await setUpLfs(repo)
  await ensureBlock(await entryInside(repo.root, '.gitattributes'), LFS_HEADER, LFS_LINES)
  const ignore = await entryInside(repo.root, '.gitignore')
  const ours = new Set([MEDIA_IGNORE_HEADER, ...MEDIA_PATTERNS].map(encoded))
  const kept = gitFileLines(await readGitFile(ignore)).filter((line) => !ours.has(line.trim()))
  const text = kept
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .replace(/\n+$/, '')
  await writeGitFile(ignore, `${text}\n`)
}

/** Whether a file only stands for a recording that wasn't downloaded yet. */
export async function isLfsPointer(file: string, size: number): Promise<boolean> {
  if (size > POINTER_MAX) return false
  const opened = await openFile(file).catch(() => null)
  if (!opened) return false
  try {
    const start = Buffer.alloc(POINTER.length)
    const { bytesRead } = await opened.file.read(start, 0, POINTER.length, 0)
    return start.toString('utf8', 0, bytesRead) === POINTER
  } finally {
    await opened.file.close()
  }
}

const adders = lastAnswer<Map<string, string>>()

/**
 * The teammates whose commits added files, by path; those added here or not committed yet have none.
 * The log is read again only when there are new commits.
 */
export async function recordingOwners(repo: Repository): Promise<ReadonlyMap<string, string>> {
  const { code, out } = await repo.git(['rev-parse', '-q', '--verify', 'HEAD'])
  if (code !== 0) return new Map()
  return adders(`${repo.root}\0${out}`, () => addedBy(repo))
}

/** Every file that a teammate added, with their name: one reading of the log for all of them. */
async function addedBy(repo: Repository): Promise<Map<string, string>> {
  const asked = ['--diff-filter=A', '--format=%x01%H%x09%an', '--name-only', '--relative']
  // A Sync puts a teammate's Session beside ours of the same name, in the merge itself: `-c` lists that.
  const log = ['log', '-z', '-c', ...asked, '--no-renames', '--', '.']
  const [result, own] = await Promise.all([repo.git(log), ownCommits(repo)])
  if (result.code !== 0) throw new Error(result.err)
  const names = new Map<string, string>()
  let [id, name] = ['', '']
  // Newest first, so that the commit that added a path first decides.
  for (const piece of piecesOf(result.out)) {
    const text = piece.replace(/^\n/, '')
    if (text.startsWith('\x01')) [id = '', name = ''] = text.slice(1).split('\t', 2)
    else if (own.has(id)) names.delete(text)
    else names.set(text, name || 'A teammate')
  }
  return names
}
