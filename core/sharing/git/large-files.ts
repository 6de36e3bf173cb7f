import { ReadableError } from '../../base/errors'
import { linesFor } from '../../base/text'
import { entryInside } from '../../kernel/inside'
import { quickLstat } from '../../system/quick-stat'
import type { LargeFile } from '../model/git-sync'
import { encoded, gitFileLines, ignoreLine, readGitFile, writeGitFile } from './git-blocks'
import { extensionsHere, hasExtension, leavingOut } from './keep-out'
import { LITERAL, type Repository } from './repository'
import { complaintOf, piecesOf } from './run-git'
import { merging } from './sync-status'
import { SyncStopped } from './sync-stopped'
import { filesIn } from './versions-between'

const MB = 1024 * 1024
/** Worth telling the researcher. */
const LARGE_FILE = 50 * MB
/** Git hosts refuse a push that holds a larger one. */
const FILE_LIMIT = 100 * MB

export const listSizes = (files: readonly LargeFile[]): string =>
  files.map(({ path, bytes }) => `${path} (${Math.round(bytes / MB)} MB)`).join(', ')

/** The files that a Sync would send: changed since the last commit, or since what the team has. */
export async function changedSince(repo: Repository, base: string): Promise<string[]> {
  const listed = async (...args: string[]) => {
    const result = await repo.git(args)
    if (result.code !== 0) throw new Error(complaintOf(result))
    return piecesOf(result.out)
  }
  const changed = ['diff', '-z', '--name-status', '--no-renames', '--relative', '--diff-filter=AM']
  const here = await extensionsHere(repo.root)
  const stay = leavingOut(here)
  const [untracked, sinceBase] = await Promise.all([
    listed('ls-files', '-z', '--others', '--exclude-standard', '--modified', '--', '.', ...stay),
    listed(...changed, base, '--', '.'),
  ])
  // Recordings that somebody committed in a terminal stay here all the same.
  const sent = sinceBase.filter(
    (path, at) => at % 2 === 1 && !(sinceBase[at - 1] === 'A' && hasExtension(path, here)),
  )
  return [...new Set([...untracked, ...sent])]
}

/** Large ones among them that would go as they are, the largest first. */
export async function largeFiles(
  repo: Repository,
  changed: readonly string[],
): Promise<LargeFile[]> {
  const large: LargeFile[] = []
  for (const path of changed) {
    const found = await quickLstat(await entryInside(repo.root, path))
    if (found?.isFile() && found.size > LARGE_FILE) large.push({ path, bytes: found.size })
  }
  if (large.length === 0) return []
  const asked = large.map(({ path }) => path).join('\0')
  const { out } = await repo.git(['check-attr', '-z', '--stdin', 'filter'], { input: asked })
  const answers = out.split('\0')
  const throughLfs = new Set(answers.filter((_, n) => n % 3 === 0 && answers[n + 2] === 'lfs'))
  return large.filter(({ path }) => !throughLfs.has(path)).sort((a, b) => b.bytes - a.bytes)
}

/** Ends a Sync before it stages what the host would refuse; `base` is what the team has. */
export async function stopAtTooBig(
  repo: Repository,
  base: string,
  large: readonly LargeFile[],
): Promise<void> {
  const tooBig = large.filter(({ bytes }) => bytes > FILE_LIMIT)
  if (tooBig.length === 0) return
  const paths = tooBig.map(({ path }) => path)
  const known = await filesIn(repo, base, paths)
  const files = tooBig.map((file): LargeFile => {
    return known.has(file.path) ? { ...file, isWithTeam: true } : file
  })
  const [are, them] = files.length > 1 ? ['are', 'them'] : ['is', 'it']
  const message = `${listSizes(files)} ${are} over 100 MB, more than a git host takes. Keep ${them} out of git, then Sync again.`
  throw new SyncStopped({ kind: 'too-big', files, message })
}

const KEEP_OUT_HEADER = '# Quillmoor: too big for git, kept on this Mac'

/** Leaves a file on this machine only, from the next commit on. */
export async function keepOutOfGit(repo: Repository, path: string): Promise<void> {
  if (await merging(repo))
    throw new ReadableError(
      'A merge is open in this repository: finish it, or undo the pull, first.',
    )
  const file = await entryInside(repo.root, '.gitignore')
  const text = await readGitFile(file)
  const line = encoded(ignoreLine(path))
  if (!gitFileLines(text).includes(line)) {
    const body = text.replace(/[\r\n]+$/, '')
    const header = encoded(KEEP_OUT_HEADER)
    const heading = text.includes(header) ? [] : [...(body ? [''] : []), header]
    const added = [...heading, line, ''].join('\n')
    await writeGitFile(file, body + linesFor(text, body ? `\n${added}` : added))
  }
  await repo.git(['rm', '-q', '--cached', '--ignore-unmatch', '--', path], { env: LITERAL })
}
