import type { Repository } from '../repository'
import { piecesOf } from '../run-git'
import { EMPTY_TREE } from '../sync-status'
import { diffReader } from './diff-reader'
import { type FindPrivate, nameInWords, type PrivateFind } from './private-finder'
import type { FileVersion, WholeFiles } from './whole-files'

/** Any user's settings for how a diff looks would hide lines from the search. */
const SETTINGS = ['-c', 'core.quotePath=false', '-c', 'log.showRoot=true']
const LINES = [
  ...['-p', '-U0', '--no-color', '--no-ext-diff', '--no-textconv', '--no-renames'],
  ...['--src-prefix=a/', '--dst-prefix=b/', '--submodule=short', '--relative'],
]
const VERSIONS = ['-z', '--raw', '--no-abbrev', '--no-renames', '--relative']

/** What is searched: all that differs from `base`, staged or in a commit, or each commit since. */
export interface Outgoing {
  base: string
  to: { staged: true } | { commit: string } | { everyCommitTo: string }
}

function askedFor({ base, to }: Outgoing, form: readonly string[]): string[] {
  if ('staged' in to) return [...SETTINGS, 'diff', ...form, '--cached', base, '--', '.']
  if ('commit' in to) return [...SETTINGS, 'diff', ...form, base, to.commit, '--', '.']
  const range = base === EMPTY_TREE ? to.everyCommitTo : `${base}..${to.everyCommitTo}`
  return [...SETTINGS, 'log', '--format=', '--full-history', ...form, range, '--', '.']
}

export class DiffError extends Error {}

/** Where private values stand in what would go out: in added lines, read as they come, or in names. */
export async function privateHits(
  repo: Repository,
  outgoing: Outgoing,
  find: FindPrivate,
  files: WholeFiles,
): Promise<PrivateFind[]> {
  const reader = diffReader(find)
  const ask = async (form: readonly string[], onBytes?: (piece: Buffer) => void) => {
    const options = { timeoutMs: null, onBytes }
    const result = await repo.git(askedFor(outgoing, form), options)
    // A diff that ended early says nothing of the rest.
    if (result.code !== 0) throw new DiffError(result.err || 'it stopped without saying why.')
    return result.out
  }
  await ask(LINES, reader.read)
  const found = reader.end()
  if (reader.unread.size > 0) {
    const changed = versionsIn(await ask(VERSIONS)).filter(({ path }) => reader.unread.has(path))
    found.push(...(await files.findsIn(changed)))
  }
  for (const [content, path] of reader.elsewhere)
    if (!reader.unread.has(path)) found.push(...(await files.findsInLfs(path, content)))
  return [...found, ...(await privateNames(repo, outgoing.base, reader.added, find))]
}

/** In place of a path. */
const MESSAGE = 'a commit’s message'

/** The same in the messages that go out with the commits since `base`. */
export async function privateMessages(
  repo: Repository,
  { base, head, author }: { base: string; head: string; author: string },
  find: FindPrivate,
): Promise<PrivateFind[]> {
  const range = base === EMPTY_TREE ? head : `${base}..${head}`
  const { code, out, err } = await repo.git(['log', '-z', '--format=%B', range])
  if (code !== 0) throw new DiffError(err || 'it stopped without saying why.')
  // Lines are kept short, so that a name may begin on one and end on the next.
  const texts = piecesOf(out).flatMap((text) => [
    ...new Set([...text.split('\n'), text.trim().replace(/\s+/g, ' ')]),
  ])
  // Each Sync signs its own, whatever a participant is called.
  return texts.flatMap((text) => find(text.replace(`(${author})`, ''), MESSAGE, 1))
}

/** Of files, in each commit since `base`. */
export async function versionsSince(
  repo: Repository,
  base: string,
  head: string,
): Promise<FileVersion[]> {
  const asked = askedFor({ base, to: { everyCommitTo: head } }, VERSIONS)
  const { code, out, err } = await repo.git(asked, { timeoutMs: null })
  if (code !== 0) throw new DiffError(err || 'it stopped without saying why.')
  return versionsIn(out)
}

function versionsIn(listing: string): FileVersion[] {
  const pieces = piecesOf(listing).map((piece) => piece.replace(/^\n/, ''))
  return pieces.flatMap((piece, at) => {
    const [, , , id = ''] = piece.startsWith(':') ? piece.split(' ') : []
    return id && !/^0+$/.test(id) ? [{ path: pieces[at + 1] ?? '', id }] : []
  })
}

/** New files and folders with a private value in their name. The team knows the others' names. */
async function privateNames(
  repo: Repository,
  base: string,
  added: ReadonlySet<string>,
  find: FindPrivate,
): Promise<PrivateFind[]> {
  const found = new Map<string, readonly PrivateFind[]>()
  for (const file of added) {
    const names = file.split('/')
    for (const [at, name] of names.entries()) {
      const path = names.slice(0, at + 1).join('/')
      if (found.has(path)) continue
      const asWritten = find(name, path, null)
      found.set(path, asWritten.length > 0 ? asWritten : find(nameInWords(name), path, null))
    }
  }
  const isNew = async (path: string) =>
    (await repo.git(['rev-parse', '-q', '--verify', `${base}:./${path}`])).code !== 0
  const fresh: PrivateFind[] = []
  for (const [path, each] of found) if (each.length > 0 && (await isNew(path))) fresh.push(...each)
  return fresh
}
