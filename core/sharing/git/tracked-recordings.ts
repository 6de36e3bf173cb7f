import { dirname } from '../../base/text'
import { entryInside } from '../../kernel/inside'
import { MEDIA_EXTENSIONS } from '../../sessions/model/recording-formats'
import { quickLstat } from '../../system/quick-stat'
import { deletedByTeam } from './deleted-sessions'
import { extensionsHere, hasExtension } from './keep-out'
import { leftByTeam } from './left-sessions'
import { mayList } from './listed-files'
import type { FileVersion } from './private/whole-files'
import { orFail } from './pull/changed-files'
import { LITERAL, type Repository } from './repository'
import { piecesOf } from './run-git'
import { IN_WORKSPACE } from './sync-status'
import { filesIn } from './versions-between'

const kindsOf = (extensions: readonly string[]): string[] =>
  extensions.map((extension) => `:(glob,icase)**/*.${extension}`)

/**
 * Stages what became of recordings that the team has in git although they stay on each machine: a
 * teammate's commit once brought them, or somebody added them in a terminal. They go on as git has it,
 * as a pull would replace what isn't committed.
 */
export async function stageTracked(repo: Repository, extensions: readonly string[]): Promise<void> {
  if (extensions.length === 0 || !(await mayList(repo, `\\.(?:${extensions.join('|')})`))) return
  await repo.git(['add', '-u', '--', ...IN_WORKSPACE], { timeoutMs: null })
  await followMoved(repo, extensions)
}

/**
 * One that is elsewhere now, as its Session was renamed, would only be gone for git, and with the next
 * pull from every teammate's disk.
 */
async function followMoved(repo: Repository, extensions: readonly string[]): Promise<void> {
  const kinds = kindsOf(extensions)
  const ask = async (args: readonly string[], input?: string) =>
    (await repo.git(args, { input, timeoutMs: null })).out
  const deleted = ['diff', '--cached', '--raw', '-z', '--no-abbrev', '--no-renames']
  const raw = await ask([...deleted, '--diff-filter=D', '--relative', '--', ...kinds])
  const ids = piecesOf(raw).flatMap((piece) => /^:\d+ \d+ (\w+)/.exec(piece)?.[1] ?? [])
  if (ids.length === 0) return
  const batch = ['cat-file', '--batch-check=%(objectsize)']
  const sizes = new Set((await ask(batch, `${ids.join('\n')}\n`)).split('\n').map(Number))
  for (const path of piecesOf(await ask(['ls-files', '--others', '-z', '--', ...kinds]))) {
    const found = await quickLstat(await entryInside(repo.root, path))
    if (!found?.isFile() || !sizes.has(found.size)) continue
    const id = (await ask(['hash-object', '--no-filters', '--', path])).trim()
    if (ids.includes(id)) await repo.must(['add', '-f', '--', path], LITERAL)
  }
}

/**
 * Takes recordings out of git's list that are to stay on this machine: somebody may have committed all
 * there is in a terminal, or an agent. Those that the team has in git stay there. True when there were some.
 */
export async function untrackOwn(repo: Repository, base: string): Promise<boolean> {
  const staying = await trackedHere(repo)
  if (staying.length === 0) return false
  const team = await blobsIn(repo, base)
  const paths = staying.map(({ path }) => path)
  const known = await filesIn(repo, base, paths)
  const own = staying.filter(({ path, id }) => !known.has(path) && !team.has(id))
  if (own.length === 0) return false
  const input = own.map(({ path }) => `${path}\0`).join('')
  await orFail(repo.git(['update-index', '-z', '--force-remove', '--stdin'], { input }))
  return true
}

/** The ids of all that a commit's files hold: a recording's Session may have been renamed since. */
export async function blobsIn(repo: Repository, commit: string): Promise<Set<string>> {
  const { out } = await orFail(repo.git(['ls-tree', '-r', '-z', '--full-tree', commit]))
  return new Set(piecesOf(out).map((piece) => piece.split(/[ \t]/, 3)[2] ?? ''))
}

async function trackedHere(repo: Repository): Promise<FileVersion[]> {
  const extensions = await extensionsHere(repo.root)
  const left = extensions.length < MEDIA_EXTENSIONS.length ? await leftByTeam(repo) : []
  const mayHave = extensions.length > 0 && (await mayList(repo, `\\.(?:${extensions.join('|')})`))
  if (!mayHave && left.length === 0) return []
  const asked = ['ls-files', '-s', '-z', '--', ...kindsOf(MEDIA_EXTENSIONS)]
  return piecesOf((await orFail(repo.git(asked))).out).flatMap((piece) => {
    const [about = '', path = ''] = piece.split('\t', 2)
    const stays = hasExtension(path, extensions) || left.includes(path)
    return stays ? [{ path, id: about.split(' ')[1] ?? '' }] : []
  })
}

/** Whether one of these earlier versions is a recording that stays here. */
export async function holdsRecording(
  repo: Repository,
  versions: readonly FileVersion[],
): Promise<boolean> {
  const paths = versions.map(({ path }) => path).filter(isRecording)
  if (paths.length === 0) return false
  const extensions = await extensionsHere(repo.root)
  if (paths.some((path) => hasExtension(path, extensions))) return true
  const folders = [...new Set(paths.map(dirname))]
  return (await deletedByTeam(repo, folders)).size > 0
}

export const isRecording = (path: string): boolean => hasExtension(path, MEDIA_EXTENSIONS)
