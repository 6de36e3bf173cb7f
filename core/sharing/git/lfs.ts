import { lstat } from 'node:fs/promises'
import { join } from 'node:path'
import { ReadableError } from '../../base/errors'
import { lastAnswer } from '../../base/last-answer'
import { isThere } from '../../kernel/workspace-path'
import { copyFileAtomic } from '../../system/atomic-file'
import { openFile, readFile } from '../../system/read-file'
import type { LfsView } from '../model/git-sync'
import { complaintIn, repoHost, shownAddress } from './git'
import {
  encoded,
  ensureBlock,
  LFS_HEADER,
  LFS_LINES,
  linesOf,
  MEDIA_IGNORE_HEADER,
  MEDIA_PATTERNS,
  readGitFile,
  writeGitFile,
} from './git-blocks'
import { ownCommits } from './git-log'
import { recordingsElsewhere } from './guard/recordings-place'
import { lfsContent, lfsStore } from './lfs-content'
import type { Repository } from './repository'
import { complaintOf, piecesOf } from './run-git'
import { topOf } from './sync-status'

/** How every file begins that stands for one not downloaded yet. */
const POINTER = 'version https://git-lfs.github.com/spec/'
const POINTER_MAX = 1024

/** How git LFS says that the host answered, and has no such recording. */
const NOT_THERE = /remote missing object|object does not exist on the server/i
/** What it says before it comes to the reason. */
const DOWNLOADING = /^Downloading .*\n|^Error downloading .*\([0-9a-f]{64}\): /gm

export class LfsMissingError extends ReadableError {
  constructor() {
    super(
      "Recordings in git need git LFS, which isn't on this Mac. Install it with Homebrew (`brew install git-lfs` in the terminal), then try again.",
    )
  }
}

/** Whether a Workspace sends its recordings through git LFS. */
export async function lfsOn(root: string): Promise<boolean> {
  const text = await readGitFile(join(root, '.gitattributes')).catch(() => '')
  return linesOf(text).some((line) => LFS_LINES.includes(line.trim()))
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

/**
 * Puts the recordings that this machine has in place of what stands for them; downloads none. Git
 * LFS itself only knows the files of the last commit, and not those of an open merge.
 */
export async function fillRecordings(repo: Repository): Promise<void> {
  if (!(await lfsOn(repo.root))) return
  // The team may have turned it on with what was just pulled.
  if ((await repo.git(['lfs', 'install', '--local'])).code !== 0) return
  const top = await topOf(repo)
  const paths = (await lfsFiles(top)).map(({ path }) => path)
  await fill(top, [...new Set(paths)]).catch(() => undefined) // each can be downloaded later
}

async function lfsFiles(repo: Repository): Promise<{ path: string; isUnmerged: boolean }[]> {
  const { out } = await repo.git(['ls-files', '-z', '--stage', '--', ':(attr:filter=lfs)'])
  return piecesOf(out).map((entry) => {
    const start = entry.indexOf('\t')
    return { path: entry.slice(start + 1), isUnmerged: entry[start - 1] !== '0' }
  })
}

/** Files that stand for a content which this machine has get it. */
async function fill(repo: Repository, paths: readonly string[]): Promise<void> {
  let store: Awaited<ReturnType<typeof lfsStore>> | undefined
  const filled = new Set<string>()
  for (const path of paths) {
    const file = join(repo.root, path)
    const content = await contentFor(file)
    if (!content) continue
    store ??= await lfsStore(repo)
    const kept = store?.(content)
    if (!kept || !(await isThere(kept))) continue
    await copyFileAtomic(kept, file, {
      async atLast(replace) {
        if ((await contentFor(file)) === content) replace()
      },
    })
    filled.add(path)
  }
  if (filled.size === 0) return
  // Git takes a file that has another size for changed until it is listed anew.
  const listed = (await lfsFiles(repo)).filter((file) => !file.isUnmerged && filled.has(file.path))
  const input = listed.map(({ path }) => `${path}\0`).join('')
  await repo.git(['update-index', '-q', '-z', '--stdin'], { input, timeoutMs: null })
}

/** The content that a file stands for; null for any other file. */
async function contentFor(file: string): Promise<string | null> {
  const found = await lstat(file).catch(() => null)
  if (!found?.isFile() || !(await isLfsPointer(file, found.size))) return null
  return (await readFile(file, 'utf8')).split('\n').map(lfsContent).find(Boolean) ?? null
}

/** From the next Sync on, recordings go to teammates through git LFS. */
export async function turnOnLfs(repo: Repository): Promise<void> {
  await setUpLfs(repo)
  await ensureBlock(join(repo.root, '.gitattributes'), LFS_HEADER, LFS_LINES)
  const ignore = join(repo.root, '.gitignore')
  const ours = new Set([MEDIA_IGNORE_HEADER, ...MEDIA_PATTERNS].map(encoded))
  const kept = linesOf(await readGitFile(ignore)).filter((line) => !ours.has(line.trim()))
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

/** Whatever the settings for a whole pull leave out. */
const ANY_FILE = ['-c', 'lfs.fetchinclude=', '-c', 'lfs.fetchexclude=']

export async function downloadLfsFile(repo: Repository, path: string): Promise<void> {
  await setUpLfs(repo)
  const file = join(repo.root, path)
  await fill(repo, [path])
  if (!(await contentFor(file))) return
  // Git LFS keeps what it downloads, and would else only find what the last commit has.
  const got = await repo.withHost([...ANY_FILE, 'lfs', 'smudge'], {
    env: { GIT_LFS_SKIP_SMUDGE: '0' },
    input: await readFile(file, 'utf8'),
    onBytes: () => undefined,
  })
  await fill(repo, [path])
  if (!(await contentFor(file))) return
  if (got.code !== 0 && !NOT_THERE.test(got.err)) {
    const complaint = complaintIn(shownAddress(got.err.replace(DOWNLOADING, '')))
    throw new ReadableError(
      `Git LFS couldn't download it: ${complaint ?? 'it stopped without saying why.'} Check the network and your sign-in to the host, then try again.`,
    )
  }
  throw new ReadableError(
    "The host doesn't have this recording yet: whoever has it sends it with their next Sync.",
  )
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
  const log = ['log', '-z', ...asked, '--no-renames', '--', '.']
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
