import { lstat } from 'node:fs/promises'
import { ReadableError } from '../../base/errors'
import { entryInside } from '../../kernel/inside'
import { isThere } from '../../kernel/workspace-path'
import { copyFileAtomic } from '../../system/atomic-file'
import { readFile } from '../../system/read-file'
import { complaintIn, shownAddress } from './git'
import { isLfsPointer, setUpLfs } from './lfs'
import { lfsContent, lfsStore } from './lfs-content'
import { lfsOn } from './lfs-lines'
import type { Repository } from './repository'
import { piecesOf } from './run-git'
import { topOf } from './sync-status'

/** How git LFS says that the host answered, and has no such recording. */
const NOT_THERE = /remote missing object|object does not exist on the server/i
/** What it says before it comes to the reason. */
const DOWNLOADING = /^Downloading .*\n|^Error downloading .*\([0-9a-f]{64}\): /gm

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

/**
 * Files that stand for a content which this machine has get it. `repo` is at its top: further down, git
 * finds none by their attributes.
 */
async function fill(repo: Repository, paths: readonly string[]): Promise<void> {
  let store: Awaited<ReturnType<typeof lfsStore>> | undefined
  const filled = new Set<string>()
  for (const path of paths) {
    const file = await entryInside(repo.root, path)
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

/** Whatever the settings for a whole pull leave out. */
const ANY_FILE = ['-c', 'lfs.fetchinclude=', '-c', 'lfs.fetchexclude=']

export async function downloadLfsFile(repo: Repository, path: string): Promise<void> {
  await setUpLfs(repo)
  const file = await entryInside(repo.root, path)
  const top = await topOf(repo)
  const prefix = (await repo.ask('rev-parse', '--show-prefix')) ?? ''
  await fill(top, [prefix + path])
  if (!(await contentFor(file))) return
  // Git LFS keeps what it downloads, and would else only find what the last commit has.
  const got = await repo.withHost([...ANY_FILE, 'lfs', 'smudge'], {
    env: { GIT_LFS_SKIP_SMUDGE: '0' },
    input: await readFile(file, 'utf8'),
    onBytes: () => undefined,
  })
  await fill(top, [prefix + path])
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
