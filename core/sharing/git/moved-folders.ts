import { basename, dirname } from '../../base/text'
import { readMapping } from '../../base/yaml'
import type { ChangedFile, TreeChange } from './changed-files'
import { readBlobs } from './read-blobs'
import type { Repository } from './repository'
import { piecesOf } from './run-git'

/** Where folders stand now, by where they stood. */
export type Moves = ReadonlyMap<string, string>

/** The file that says what a Study, Session, Document, Dataset or Analysis is. */
export const RECORD_FILE = /(?:^|\/)(?:study|session|source|dataset|analysis)\.yaml$/

/** The record's own word on its folder counts for more than any number of files alike. */
const RECORD_WEIGHT = 1000

/**
 * Folders that were moved or renamed from one tree to the other. They are known by the records in
 * them, and by files that are the same: git's own guess looks at neither.
 */
export async function movedFolders(
  repo: Repository,
  { from, to, files }: TreeChange,
): Promise<Moves> {
  const gone = files.filter(({ after }) => !after)
  const fresh = files.filter(({ before }) => !before)
  if (gone.length === 0 || fresh.length === 0) return new Map()

  const keyOf = await recordKeys(repo, [...gone, ...fresh])
  const places = new Map<string, string[]>()
  for (const file of fresh) {
    const key = keyOf(file)
    places.set(key, [...(places.get(key) ?? []), file.path])
  }
  const votes = new Map<string, Map<string, number>>()
  for (const file of gone) {
    const place = likest(file.path, places.get(keyOf(file)) ?? [])
    if (place !== null) vote(votes, file.path, place)
  }
  const found = [...votes].map(([old, targets]) => {
    const [[now] = ['']] = [...targets].sort(([, a], [, b]) => b - a)
    return [old, now] as const
  })
  const [left, taken] = [
    await existing(
      repo,
      to,
      found.map(([old]) => old),
    ),
    await existing(
      repo,
      from,
      found.map(([, now]) => now),
    ),
  ]
  return new Map(found.filter(([old, now]) => !left.has(old) && !taken.has(now)))
}

/** Where a path of before is after folders moved. */
export function afterMoves(moves: Moves, path: string): string {
  for (let folder = path; folder; folder = dirname(folder)) {
    const now = moves.get(folder)
    if (now !== undefined) return now + path.slice(folder.length)
  }
  return path
}

/** What tells a file from others of its name: its record's id, else its content. */
async function recordKeys(
  repo: Repository,
  files: readonly ChangedFile[],
): Promise<(file: ChangedFile) => string> {
  const idOf = ({ before, after }: ChangedFile) => (before ?? after)!.id
  const records = files.filter(({ path }) => RECORD_FILE.test(path))
  const texts = await readBlobs(repo, [...new Set(records.map(idOf))])
  const known = new Map([...texts].map(([blob, text]) => [blob, recordIn(text)]))
  return (file) => `${basename(file.path)}\0${known.get(idOf(file)) || idOf(file)}`
}

/** Two Sessions may get one number on two machines, but not in the same moment. */
export function recordIn(text: Buffer | undefined): string {
  const { id, imported = '' } = readMapping(text?.toString() ?? '')
  return id ? `${id} ${imported}` : ''
}

/** The one path that ends most like another; null when several do. */
function likest(path: string, others: readonly string[]): string | null {
  const names = path.split('/').reverse()
  const alike = (other: string) => {
    const theirs = other.split('/').reverse()
    const end = names.findIndex((name, at) => name !== theirs[at])
    return end < 0 ? names.length : end
  }
  const most = Math.max(...others.map(alike))
  const found = others.filter((other) => alike(other) === most)
  return found.length === 1 ? found[0]! : null
}

/** A file speaks for its folder, and for those above as long as their names stay. */
function vote(votes: Map<string, Map<string, number>>, from: string, to: string): void {
  const weight = RECORD_FILE.test(from) ? RECORD_WEIGHT : 1
  let [old, now] = [dirname(from), dirname(to)]
  while (old && now && old !== now) {
    const targets = votes.get(old) ?? new Map<string, number>()
    votes.set(old, targets.set(now, (targets.get(now) ?? 0) + weight))
    if (basename(old) !== basename(now)) return
    ;[old, now] = [dirname(old), dirname(now)]
  }
}

async function existing(
  repo: Repository,
  tree: string,
  folders: readonly string[],
): Promise<Set<string>> {
  if (folders.length === 0) return new Set()
  const asked = ['ls-tree', '-d', '-z', '--name-only', tree, '--', ...new Set(folders)]
  return new Set(piecesOf((await repo.git(asked)).out))
}
