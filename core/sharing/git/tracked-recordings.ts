import { entryInside } from '../../kernel/inside'
import { quickLstat } from '../../system/quick-stat'
import { mayList } from './listed-files'
import { LITERAL, type Repository } from './repository'
import { piecesOf } from './run-git'
import { IN_WORKSPACE } from './sync-status'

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
  const kinds = extensions.map((extension) => `:(glob,icase)**/*.${extension}`)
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
