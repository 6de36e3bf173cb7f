import { basename, dirname, extensionOf } from '../../../base/text'
import { readMapping } from '../../../base/yaml'
import { RECORD_FILE } from '../../feed/place-name'
import { mergeKind } from '../../merge/merge-kind'
import { mergeWork } from '../../merge/merge-work'
import { readBlobs } from '../read-blobs'
import type { Repository } from '../repository'
import { piecesOf } from '../run-git'
import type { ChangedFile, TreeChange } from './changed-files'

/** Where folders stand now, by where they stood. */
export type Moves = ReadonlyMap<string, string>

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

  const keyOf = await fileKeys(repo, [...gone, ...fresh])
  const places = new Map<string, string[]>()
  for (const file of fresh) {
    const { key } = keyOf(file)
    places.set(key, [...(places.get(key) ?? []), file.path])
  }
  const votes = new Map<string, Map<string, number>>()
  /** Where a record is, its folder is, whatever other files are alike. */
  const records = new Map<string, string | null>()
  for (const file of gone) {
    const { key, isRecord } = keyOf(file)
    const place = likest(file.path, places.get(key) ?? [])
    if (place !== null) vote(votes, file.path, place)
    if (isRecord) records.set(dirname(file.path), place && dirname(place))
  }
  const found = [...votes].flatMap(([old, targets]) => {
    const [[most] = ['']] = [...targets].sort(([, a], [, b]) => b - a)
    const now = records.has(old) ? records.get(old) : most
    return now ? [[old, now] as const] : []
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
  const folders = found.filter(([old, now]) => !left.has(old) && !taken.has(now))
  return new Map([...folders, ...(await renamedFiles(repo, gone, fresh))])
}

/** A text that has another name in the same folder, whether somebody also wrote in it or not. */
async function renamedFiles(
  repo: Repository,
  gone: readonly ChangedFile[],
  fresh: readonly ChangedFile[],
): Promise<[string, string][]> {
  const alone = (files: readonly ChangedFile[]) => {
    const kinds = new Map<string, ChangedFile[]>()
    for (const file of files) {
      if (!mergeKind(file.path) || RECORD_FILE.test(file.path)) continue
      const kind = `${dirname(file.path)}/${extensionOf(file.path)}`
      const known = kinds.get(kind)
      if (known) known.push(file)
      else kinds.set(kind, [file])
    }
    return new Map([...kinds].flatMap(([kind, [file, more]]) => (more ? [] : [[kind, file!]])))
  }
  const names = alone(fresh)
  const renamed: [string, string][] = []
  for (const [kind, file] of alone(gone)) {
    const now = names.get(kind)
    if (!now) continue
    const ids = [file.before!.id, now.after!.id]
    const texts = await readBlobs(repo, [...new Set(ids)])
    const [old, text] = ids.map((id) => texts.get(id)?.toString() ?? '')
    if (old && text && (await mergeWork('related', file.path, old, text)))
      renamed.push([file.path, now.path])
  }
  return renamed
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
async function fileKeys(
  repo: Repository,
  files: readonly ChangedFile[],
): Promise<(file: ChangedFile) => { key: string; isRecord: boolean }> {
  const idOf = ({ before, after }: ChangedFile) => (before ?? after)!.id
  const records = files.filter(({ path }) => RECORD_FILE.test(path))
  const texts = await readBlobs(repo, [...new Set(records.map(idOf))])
  const known = new Map([...texts].map(([blob, text]) => [blob, recordIn(text)]))
  return (file) => {
    const record = known.get(idOf(file))
    return { key: `${basename(file.path)}\0${record || idOf(file)}`, isRecord: Boolean(record) }
  }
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
  let [old, now] = [dirname(from), dirname(to)]
  while (old && now && old !== now) {
    const targets = votes.get(old) ?? new Map<string, number>()
    votes.set(old, targets.set(now, (targets.get(now) ?? 0) + 1))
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
  // Without `-t`, a folder isn't listed when one in it is asked for too.
  const asked = ['ls-tree', '-d', '-t', '-z', '--name-only', tree, '--', ...new Set(folders)]
  return new Set(piecesOf((await repo.git(asked)).out))
}
