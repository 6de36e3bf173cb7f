import { basename, dirname } from '../../../base/text'
import { readMapping } from '../../../base/yaml'
import { RECORD_YAML } from '../../record-title'
import { readBlobs } from '../read-blobs'
import type { Repository } from '../repository'

/** What git has of each file of a tree, by its path. */
export type Files = ReadonlyMap<string, string>

/** Which record lies in a folder. */
export type RecordFolders = Map<string, string>

export const blobOf = (version: string): string => version.slice(version.indexOf(' ') + 1)

/** A path and the folders that it is in, from the inside. */
export function pathAndAbove(path: string): string[] {
  const found: string[] = []
  for (let at = path; at; at = dirname(at)) found.push(at)
  return found
}

/** All that a tree has, its folders too. */
export const everyPath = (files: Files): Set<string> =>
  new Set([...files.keys()].flatMap(pathAndAbove))

/**
 * Tells of each tree which record lies where, and leaves out those that lie alike in all. A folder
 * whose record file is gone, or not there yet, has the record that the other trees have in it. The
 * first tree tells which of two copies is the first.
 */
export async function recordFolders(
  repo: Repository,
  trees: readonly Files[],
): Promise<RecordFolders[]> {
  const all = trees.flatMap((files) => [...files.keys()].filter((path) => RECORD_YAML.test(path)))
  const paths = [...new Set(all)]
  const isUnlike = (path: string) => trees.some((files) => files.get(path) !== trees[0]!.get(path))
  const unlike = new Set(paths.filter(isUnlike).map(dirname))
  const asked = paths.filter((path) => pathAndAbove(dirname(path)).some((each) => unlike.has(each)))
  const blobs = trees.flatMap((files) => asked.map((path) => blobOf(files.get(path) ?? '')))
  const texts = await readBlobs(repo, [...new Set(blobs)].filter(Boolean))
  const names = new Map([...texts].map(([blob, text]) => [blob, recordIn(text)]))

  const found = trees.map((files): RecordFolders => {
    const records = asked.map((path) => [path, names.get(blobOf(files.get(path) ?? ''))] as const)
    return new Map(
      records.flatMap(([path, name]) =>
        name ? [[dirname(path), `${basename(path)} ${name}`] as const] : [],
      ),
    )
  })
  for (const [at, own] of found.entries()) {
    const there = asked.length > 0 ? everyPath(trees[at]!) : new Set()
    const known = new Set(own.values())
    for (const [folder, record] of found.flatMap((others) => [...others])) {
      if (own.has(folder) || known.has(record) || !there.has(folder)) continue
      own.set(folder, record)
      known.add(record)
    }
  }
  const first = copiesApart(found[0]!, found[0]!)
  return [first, ...found.slice(1).map((own) => copiesApart(own, first))]
}

/** Two Sessions may get one number on two machines, and another one later. */
function recordIn(text: Buffer): string {
  const { id, imported } = readMapping(text.toString())
  if (typeof imported === 'string' && imported.includes('T')) return imported
  return id ? `${id} ${imported ?? ''}` : ''
}

/** A folder that was copied is another one, whatever its record says. */
function copiesApart(own: RecordFolders, home: RecordFolders): RecordFolders {
  const first = new Map<string, string>()
  for (const [folder, record] of own)
    if (!first.has(record) || home.get(folder) === record) first.set(record, folder)
  return new Map(
    [...own].map(([folder, record]) => [
      folder,
      first.get(record) === folder ? record : `${record} in ${folder}`,
    ]),
  )
}
