import { basename, dirname, extensionOf } from '../../../base/text'
import { mergeKind } from '../../merge/merge-kind'
import { mergeWork } from '../../merge/merge-work'
import { RECORD_YAML } from '../../record-title'
import { readBlobs } from '../read-blobs'
import type { Repository } from '../repository'
import { blobOf, everyPath, type Files, pathAndAbove } from './record-folders'

/** Where folders stand now, by where they stood. */
export type Moves = ReadonlyMap<string, string>

/** Where a path of before is after folders moved. */
export function afterMoves(moves: Moves, path: string): string {
  for (const folder of pathAndAbove(path)) {
    const now = moves.get(folder)
    if (now !== undefined) return now + path.slice(folder.length)
  }
  return path
}

/**
 * Folders without a record, and texts, that have another name or place in the second tree. They are
 * known by files that are the same. A name that is taken in `others` isn't free for them.
 */
export async function renamedInside(
  repo: Repository,
  from: Files,
  to: Files,
  others: Files,
): Promise<Moves> {
  const gone = [...from.keys()].filter((path) => !to.has(path))
  const fresh = [...to.keys()].filter((path) => !from.has(path))
  if (gone.length === 0 || fresh.length === 0) return new Map()

  const places = new Map<string, string[]>()
  const keyOf = (files: Files, path: string) => `${basename(path)}\0${files.get(path)}`
  for (const path of fresh) {
    const key = keyOf(to, path)
    places.set(key, [...(places.get(key) ?? []), path])
  }
  const votes = new Map<string, Map<string, number>>()
  for (const path of gone) {
    const place = likest(path, places.get(keyOf(from, path)) ?? [])
    if (place !== null) vote(votes, path, place)
  }
  const folders = [...votes].map(([old, targets]) => {
    const [[most] = ['']] = [...targets].sort(([, a], [, b]) => b - a)
    return [old, most] as const
  })
  const [before, after, taken] = [from, to, others].map(everyPath)
  // What was in a deleted Session is in no other one, however alike their files are.
  const recordsOnlyIn = (files: Files, other: Files) =>
    new Set([...files.keys()].filter((p) => RECORD_YAML.test(p) && !other.has(p)).map(dirname))
  const [ended, begun] = [recordsOnlyIn(from, to), recordsOnlyIn(to, from)]
  const isMove = ([old, now]: readonly [string, string]) =>
    !after!.has(old) &&
    !before!.has(now) &&
    !(taken!.has(now) && taken!.has(old)) &&
    !pathAndAbove(old).some((each) => ended.has(each)) &&
    !pathAndAbove(now).some((each) => begun.has(each))
  const files = [
    [from, to],
    [gone, fresh],
  ] as const
  const same = new Map([...folders, ...sameFiles(...files)].filter(isMove))
  return new Map([...same, ...(await renamedTexts(repo, ...files, same, isMove))])
}

/** Files that have another name or place, and are as they were. */
function sameFiles(
  trees: readonly [Files, Files],
  [gone, fresh]: readonly [string[], string[]],
): [string, string][] {
  const [old, now] = [onlyOnes(trees[0], gone), onlyOnes(trees[1], fresh)]
  return [...old].flatMap(([version, path]): [string, string][] => {
    const place = now.get(version)
    return place === undefined ? [] : [[path, place]]
  })
}

/** Files of which no other one is the same, by their version. */
function onlyOnes(files: Files, paths: readonly string[]): Map<string, string> {
  const found = new Map<string, string>()
  const several = new Set<string>()
  for (const path of paths) {
    const version = files.get(path)!
    if (found.has(version)) several.add(version)
    else if (!RECORD_YAML.test(path)) found.set(version, path)
  }
  for (const version of several) found.delete(version)
  return found
}

/**
 * Texts that somebody renamed or moved, and wrote in: each is the one that is most like it, in its folder
 * or, where none is, in the same record.
 */
async function renamedTexts(
  repo: Repository,
  trees: readonly [Files, Files],
  [gone, fresh]: readonly [string[], string[]],
  moves: Moves,
  isMove: (pair: readonly [string, string]) => boolean,
): Promise<Moves> {
  const [, to] = trees
  const records = new Set([...to.keys()].filter((path) => RECORD_YAML.test(path)).map(dirname))
  const recordOf = (path: string) => pathAndAbove(path).find((each) => records.has(each)) ?? ''
  const now = (path: string) => afterMoves(moves, path)
  const followed = new Set(gone.map(now))
  const found = new Map<string, string>()
  for (const { placeOf, least } of [
    { placeOf: dirname, least: 0 },
    { placeOf: recordOf, least: 1 / 2 },
  ]) {
    const known = new Set(found.values())
    const left = gone.filter((path) => !to.has(now(path)) && !found.has(path))
    const free = fresh.filter((path) => !followed.has(path) && !known.has(path))
    const names = byKind(free, placeOf)
    const pairs = [...byKind(left, (path) => placeOf(now(path)))].flatMap(([kind, paths]) => {
      const others = names.get(kind) ?? []
      return paths.length * others.length > MOST_PAIRS
        ? []
        : paths.flatMap((path) => others.map((name): [string, string] => [path, name]))
    })
    for (const [old, name] of await likestPairs(repo, trees, pairs.filter(isMove), least))
      found.set(old, name)
  }
  return found
}

/** Beyond so many, who renamed all texts of a folder and wrote in them is asked about each. */
const MOST_PAIRS = 400

async function likestPairs(
  repo: Repository,
  trees: readonly [Files, Files],
  pairs: readonly [string, string][],
  least: number,
): Promise<[string, string][]> {
  const versionsOf = (pair: [string, string]) =>
    pair.map((path, at) => blobOf(trees[at]!.get(path)!))
  const blobs = await readBlobs(repo, [...new Set(pairs.flatMap(versionsOf))])
  const found: { pair: [string, string]; alike: number }[] = []
  for (const pair of pairs) {
    const [old, now] = versionsOf(pair).map((blob) => blobs.get(blob)?.toString() ?? '')
    const alike = await mergeWork('likeness', pair[0], old!, now!)
    if (alike > 0 && alike >= least) found.push({ pair, alike })
  }
  found.sort((a, b) => b.alike - a.alike)
  const renamed: [string, string][] = []
  const known = new Set<string>()
  for (const { pair, alike } of found) {
    if (pair.some((path) => known.has(path))) continue
    const isOther = (each: (typeof found)[number]) =>
      each.alike === alike && each.pair !== pair && each.pair.some((path) => pair.includes(path))
    // Nobody can tell two empty forms apart.
    if (!found.some(isOther)) renamed.push(pair)
    for (const path of pair) known.add(path)
  }
  return renamed
}

/** The Workspace's texts by place and kind, but for those that say what a record is. */
function byKind(paths: readonly string[], placeOf: (path: string) => string) {
  const kinds = new Map<string, string[]>()
  for (const path of paths) {
    if (!mergeKind(path) || RECORD_YAML.test(path)) continue
    const kind = `${placeOf(path)}/${extensionOf(path)}`
    kinds.set(kind, [...(kinds.get(kind) ?? []), path])
  }
  return kinds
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
