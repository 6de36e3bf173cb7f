import { utf8OrNull } from '../../system/text-file'
import type { PrivateHit } from '../model/git-sync'
import type { IsPrivate } from './private-values'
import { readVersion } from './read-blobs'
import type { Repository } from './repository'
import { piecesOf } from './run-git'
import { EMPTY_TREE } from './sync-status'

const LINE_FEED = 10

/** Any user's settings for how a diff looks would hide lines from the search. */
const SETTINGS = ['-c', 'core.quotePath=false', '-c', 'log.showRoot=true']
const LINES = [
  ...['-p', '-U0', '--no-color', '--no-ext-diff', '--no-textconv', '--no-renames'],
  ...['--src-prefix=a/', '--dst-prefix=b/', '--submodule=short', '--relative'],
]
const NEW_FILES = ['-z', '--name-only', '--diff-filter=A', '--no-renames', '--relative']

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

/** An image has no lines, and there may be thousands. */
const TEXT = /\.(csv|tsv|tab|txt|md|markdown|qmd|r|ya?ml|json|vtt|srt|html?|xml)$/i

export class DiffError extends Error {}

/** Where private values stand in what would go out: in added lines, read as they come, or in names. */
export async function privateHits(
  repo: Repository,
  outgoing: Outgoing,
  isPrivate: IsPrivate,
): Promise<PrivateHit[]> {
  const reader = diffReader(isPrivate)
  const ask = async (form: readonly string[], onBytes?: (piece: Buffer) => void) => {
    const options = { timeoutMs: null, onBytes }
    const result = await repo.git(askedFor(outgoing, form), options)
    // A diff that ended early says nothing of the rest.
    if (result.code !== 0) throw new DiffError(result.err || 'it stopped without saying why.')
    return result.out
  }
  await ask(LINES, reader.read)
  const hits = reader.end()
  // What was taken out again is in no version that could be read here.
  if (!('everyCommitTo' in outgoing.to)) {
    const version = 'commit' in outgoing.to ? outgoing.to.commit : ''
    for (const path of reader.unread)
      hits.push(...hitsIn(path, await readVersion(repo, version, path), isPrivate))
  }
  const added = piecesOf(await ask(NEW_FILES))
  const named = await privateNames(repo, outgoing.base, added, isPrivate)
  return [...hits, ...named.map((path) => ({ path, line: null }))]
}

/** Git shows no lines of a survey export in UTF-16, nor of files whose changes nobody wants to see. */
function hitsIn(path: string, bytes: Buffer | null, isPrivate: IsPrivate): PrivateHit[] {
  const isWide = bytes?.[0] === 0xff && bytes[1] === 0xfe
  if (!bytes || (!isWide && bytes.subarray(0, 8000).includes(0))) return []
  const lines = (isWide ? bytes.toString('utf16le') : textOf(bytes)).split('\n')
  return lines.flatMap((text, at) => (isPrivate(text) ? [{ path, line: at + 1 }] : []))
}

/** New files and folders with a private value in their name. The team knows the others' names. */
async function privateNames(
  repo: Repository,
  base: string,
  added: readonly string[],
  isPrivate: IsPrivate,
): Promise<string[]> {
  // A folder is named after its record, with dashes for blanks.
  const tells = (name: string) => isPrivate(name) || isPrivate(name.replace(/[-_.]+/g, ' '))
  const found = new Set<string>()
  for (const path of added) {
    const names = path.split('/')
    for (const [at, name] of names.entries())
      if (tells(name)) found.add(names.slice(0, at + 1).join('/'))
  }
  const isNew = async (path: string) =>
    (await repo.git(['rev-parse', '-q', '--verify', `${base}:./${path}`])).code !== 0
  const fresh: string[] = []
  for (const path of found) if (await isNew(path)) fresh.push(path)
  return fresh
}

interface DiffReader {
  /** Files that git shows no lines of. */
  unread: string[]
  read(piece: Buffer): void
  end(): PrivateHit[]
}

/** Reads a diff in pieces, and keeps the added lines that `isPrivate` tells. */
export function diffReader(isPrivate: IsPrivate): DiffReader {
  const hits: PrivateHit[] = []
  const unread: string[] = []
  let rest: Buffer[] = []
  let path: string | null = null
  let line = 0
  /** What the hunk still has: only their number tells its lines from a file's header. */
  let left = { old: 0, added: 0 }

  const take = (bytes: Buffer) => {
    if (left.old > 0 || left.added > 0) return inHunk(bytes)
    const text = bytes.toString()
    const hunk = /^@@ -\d+(?:,(\d+))? \+(\d+)(?:,(\d+))? @@/.exec(text)
    if (hunk) {
      left = { old: Number(hunk[1] ?? 1), added: Number(hunk[3] ?? 1) }
      line = Number(hunk[2])
    } else if (text.startsWith('+++ ')) path = pathIn(text.slice(4))
    else {
      const binary = /^Binary files .* and ("?b\/.*) differ$/.exec(text)?.[1]
      const name = binary && pathIn(binary)
      if (name && TEXT.test(name)) unread.push(name)
    }
  }
  const inHunk = (bytes: Buffer) => {
    const mark = String.fromCharCode(bytes[0] ?? 32)
    if (mark === '\\') return // "No newline at end of file"
    if (mark !== '+') left.old--
    if (mark === '-') return
    left.added--
    if (mark === '+' && path !== null && isPrivate(textOf(bytes.subarray(1))))
      hits.push({ path, line })
    line++
  }

  return {
    unread,
    read(piece) {
      let start = 0
      for (let end = piece.indexOf(LINE_FEED); end >= 0; end = piece.indexOf(LINE_FEED, start)) {
        const last = piece.subarray(start, end)
        take(rest.length > 0 ? Buffer.concat([...rest, last]) : last)
        rest = []
        start = end + 1
      }
      if (start < piece.length) rest.push(piece.subarray(start))
    },
    end() {
      if (rest.length > 0) take(Buffer.concat(rest))
      return hits
    },
  }
}

/** A table from Excel may hold its umlauts in one byte each. */
const textOf = (bytes: Buffer): string => utf8OrNull(bytes) ?? bytes.toString('latin1')

function pathIn(header: string): string | null {
  if (header === '/dev/null') return null
  // Git ends a name with blanks in a tab, and puts one with special signs in quotes.
  const name = header.startsWith('"') ? unquoted(header) : header.replace(/\t$/, '')
  return name.replace(/^b\//, '')
}

const ESCAPED: Record<string, string> = {
  a: '\x07',
  b: '\b',
  t: '\t',
  n: '\n',
  v: '\v',
  f: '\f',
  r: '\r',
}

const unquoted = (name: string): string =>
  name
    .replace(/^"|"\t?$/g, '')
    .replace(/\\(?:([0-7]{3})|(.))/g, (_, octal, sign) =>
      octal ? String.fromCharCode(Number.parseInt(octal, 8)) : (ESCAPED[sign] ?? sign),
    )
