import { basename, dirname } from '../../../base/text'
import { type Mapping, readMapping } from '../../../base/yaml'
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
  const records = await recordsAt(repo, trees, asked)
  const shared = await sharedTimes(repo, trees, paths, records)
  const found = namedFolders(trees, records, shared)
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

interface RecordFile {
  id: string
  /** Some only say the day, or nothing. */
  imported: string
}
type RecordFiles = ReadonlyMap<string, RecordFile>

function namedFolders(
  trees: readonly Files[],
  records: readonly RecordFiles[],
  sharedTimes: ReadonlySet<string>,
): RecordFolders[] {
  const nameOf = ({ id, imported }: RecordFile) =>
    id && sharedTimes.has(imported) ? `${id} ${imported}` : recordKey({ id, imported })
  const foldersOf = (at: number, name: string) =>
    [...records[at]!].filter(([, each]) => nameOf(each) === name).map(([path]) => dirname(path))
  /** Another id in the same folder: where that is another one's, too, the folders' files tell who moved. */
  const isRenumbered = (at: number, path: string, was: RecordFile, now: RecordFile) => {
    if (was.imported !== now.imported || !isExact(now.imported)) return false
    const here = dirname(path)
    const alike = (old: string, place: string) => sameIn([trees[0]!, old], [trees[at]!, place])
    const moved = [
      ...foldersOf(0, nameOf(now)).map((old) => alike(old, here)),
      ...foldersOf(at, nameOf(was)).map((place) => alike(here, place)),
    ]
    return moved.length === 0 || alike(here, here) > Math.max(...moved)
  }
  return records.map(
    (own, at) =>
      new Map(
        [...own].flatMap(([path, record]) => {
          const was = records[0]!.get(path)
          const isOther = was && nameOf(was) !== nameOf(record)
          const name = nameOf(isOther && isRenumbered(at, path, was, record) ? was : record)
          return name ? [[dirname(path), `${basename(path)} ${name}`] as const] : []
        }),
      ),
  )
}

/** How many files of a folder are the same in another one. */
function sameIn([from, old]: [Files, string], [to, now]: [Files, string]): number {
  const isSame = ([path, version]: [string, string]) =>
    path.startsWith(`${old}/`) && to.get(now + path.slice(old.length)) === version
  return [...from].filter(isSame).length
}

/** What the record files of each tree say. */
async function recordsAt(
  repo: Repository,
  trees: readonly Files[],
  paths: readonly string[],
): Promise<RecordFiles[]> {
  const blobs = trees.flatMap((files) => paths.map((path) => blobOf(files.get(path) ?? '')))
  const texts = await readBlobs(repo, [...new Set(blobs)].filter(Boolean))
  const known = new Map([...texts].map(([blob, text]) => [blob, recordIn(text)]))
  return trees.map(
    (files) =>
      new Map(
        paths.flatMap((path) => {
          const record = known.get(blobOf(files.get(path) ?? ''))
          return record ? [[path, record] as const] : []
        }),
      ),
  )
}

const isExact = (imported: string): boolean => imported.includes('T')

/** What tells a record: two Sessions may get one number on two machines, and another one later. */
export function recordKey({ id, imported }: Mapping): string {
  const time = `${imported ?? ''}`
  return isExact(time) ? time : id ? `${id} ${time}` : ''
}

/** The times at which several records of one tree were imported, as scripts write them: there, ids count. */
async function sharedTimes(
  repo: Repository,
  trees: readonly Files[],
  paths: readonly string[],
  asked: readonly RecordFiles[],
): Promise<ReadonlySet<string>> {
  const timesOfSeveral = (groups: readonly (readonly RecordFile[])[]) =>
    new Set(
      groups.flatMap((records) => {
        const ids = new Map<string, string>()
        return records.flatMap(({ id, imported }) => {
          const other = ids.get(imported)
          ids.set(imported, id)
          return isExact(imported) && other !== undefined && other !== id ? [imported] : []
        })
      }),
    )
  // Mostly no two records have one at all, and nothing more has to be read.
  if (timesOfSeveral([asked.flatMap((own) => [...own.values()])]).size === 0) return new Set()
  const all = await recordsAt(repo, trees, paths)
  return timesOfSeveral(all.map((own) => [...own.values()]))
}

function recordIn(text: Buffer): RecordFile {
  const { id, imported } = readMapping(text.toString())
  return { id: `${id ?? ''}`, imported: `${imported ?? ''}` }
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
