import { basename, dirname, nameKey } from '../../../base/text'
import { type Files, pathAndAbove, type RecordFolders } from './record-folders'

/** Where a record's folder is: in which other record's, and how it is called. */
interface Spot {
  parent: string | null
  within: string
  name: string
}

/** The three trees of a merge, in this order: the base, ours, theirs. */
export type Three<T> = readonly [base: T, ours: T, theirs: T]

export interface RecordPlaces {
  /** The one folder that a record has on both sides. */
  folders: ReadonlyMap<string, string>
  moved: {
    /** The folders that a side has put elsewhere, or called something else. */
    ours: string[]
    theirs: string[]
    /** Those that one side took out of a Study which the other deleted: they stay. */
    saved: string[]
  }
}

/**
 * Finds a folder for each record once both sides' moves are made. Moving and renaming are two
 * things, and each side may have done one of them; where both did the same, ours holds. Two records
 * never get one folder: the one that was begun here makes way.
 */
export function recordPlaces(
  trees: Three<Files>,
  records: Three<RecordFolders>,
  /** Nor gets one a folder in which files are left that are no record's, such as of a deleted Session. */
  { avoidsFiles = false } = {},
): RecordPlaces {
  const [was, our, their] = records.map(spotsOf) as [Spots, Spots, Spots]
  const all = [...new Set([was, our, their].flatMap((spots) => [...spots.keys()]))]
  const spots = new Map(
    all.map((each) => [each, afterBoth(was.get(each), our.get(each), their.get(each))]),
  )
  const isGone = goneAfterBoth(trees, records, [was, our, their])
  const rank = (record: string) => {
    if (our.has(record) && their.has(record)) return 0
    return isGone(record) ? 3 : their.has(record) ? 1 : 2
  }
  const depth = (record: string, most = 9): number => {
    const { parent } = spots.get(record)!
    return parent === null || most === 0 ? 0 : 1 + depth(parent, most - 1)
  }
  const order = all
    .map((record) => ({ record, depth: depth(record), rank: rank(record) }))
    .sort((a, b) => a.depth - b.depth || a.rank - b.rank)

  const taken = new Set<string>()
  const take = (path: string, within = '') => {
    for (const each of pathAndAbove(path)) taken.add(nameKey(within + each))
  }
  /** What lies in a record's own folder, and in no other record's there. */
  const inside = new Map(all.map((record) => [record, new Set<string>()]))
  for (const [at, files] of trees.entries())
    for (const path of files.keys()) {
      const folder = pathAndAbove(path).find((each) => records[at]!.has(each))
      if (folder === undefined) take(path)
      else inside.get(records[at]!.get(folder)!)!.add(path.slice(folder.length + 1))
    }
  const folders = new Map<string, string>()
  for (const { record } of order) {
    const { parent, within, name } = spots.get(record)!
    // Folders that were moved into each other have none around them.
    const above = parent === null ? '' : (folders.get(parent) ?? '')
    const wanted = [above, within, name].filter(Boolean).join('/')
    let free = wanted
    for (let n = 2; taken.has(nameKey(free)); n++) free = `${wanted}-${n}`
    taken.add(nameKey(free))
    folders.set(record, free)
    if (avoidsFiles) for (const path of inside.get(record)!) take(path, `${free}/`)
  }
  const movedIn = (side: Spots) =>
    [...side].flatMap(([record, spot]) =>
      was.has(record) && !isSame(was.get(record)!, spot) ? [folders.get(record)!] : [],
    )
  const isSaved = (record: string, by: Spots, deleting: Spots) => {
    const isDeleted = (each: string | null | undefined) =>
      each != null && was.has(each) && !deleting.has(each)
    const now = by.get(record)
    return now && isDeleted(record) && isDeleted(was.get(record)!.parent) && !isDeleted(now.parent)
  }
  const saved = [...was.keys()]
    .filter((record) => isSaved(record, our, their) || isSaved(record, their, our))
    .map((record) => folders.get(record)!)
  return { folders, moved: { ours: movedIn(our), theirs: movedIn(their), saved } }
}

type Spots = ReadonlyMap<string, Spot>

const spotsOf = (records: RecordFolders): Spots =>
  new Map(
    [...records].map(([folder, record]) => {
      const around = dirname(folder)
      const above = pathAndAbove(around).find((each) => records.has(each))
      const parent = above === undefined ? null : records.get(above)!
      const within = above === undefined ? around : around.slice(above.length + 1)
      return [record, { parent, within, name: basename(folder) }]
    }),
  )

const isSame = (a: Spot, b: Spot): boolean => isSamePlace(a, b) && a.name === b.name
const isSamePlace = (a: Spot, b: Spot): boolean => a.parent === b.parent && a.within === b.within

function afterBoth(was?: Spot, our?: Spot, their?: Spot): Spot {
  if (!our || !their) return (our ?? their ?? was)!
  if (!was) return our
  const { parent, within } = isSamePlace(was, our) ? their : our
  return { parent, within, name: was.name === our.name ? their.name : our.name }
}

/** Tells which records one side deleted while the other left them alone. */
function goneAfterBoth(
  trees: Three<Files>,
  records: Three<RecordFolders>,
  spots: Three<Spots>,
): (record: string) => boolean {
  const folders = records.map(
    (own) => new Map([...own].map(([folder, record]) => [record, folder])),
  )
  const below = (at: number, record: string) => {
    const folder = `${folders[at]!.get(record)}/`
    const inside = [...trees[at]!].filter(([path]) => path.startsWith(folder))
    return inside.map(([path, version]) => `${path.slice(folder.length)}\0${version}`).join('\n')
  }
  return (record) => {
    const was = spots[0].get(record)
    if (!was) return false
    return [1, 2].every((side) => {
      const now = spots[side]!.get(record)
      return !now || (isSame(was, now) && below(0, record) === below(side, record))
    })
  }
}
