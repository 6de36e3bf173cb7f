import { basename, dirname } from '../../../base/text'
import type { Repository } from '../repository'
import { treeFiles } from './changed-files'
import { afterMoves, type Moves, renamedInside } from './moved-folders'
import { everyPath, type Files, type RecordFolders, recordFolders } from './record-folders'
import { type RecordPlaces, recordPlaces, type Three } from './record-places'

type Place = (path: string) => string

export interface Aligned {
  trees: Three<Files>
  /** Where our folders go. */
  moves: Moves
  moved: RecordPlaces['moved']
}

/**
 * The same trees with each folder where it stands once both sides' moves are made, so that files
 * meet whatever the folders around them are called. Records tell which folder is which: a Study that
 * was begun under the old name of another one is no part of that.
 */
export async function alignFolders(repo: Repository, trees: Three<Files>): Promise<Aligned> {
  const { places, moved } = await placesAfterBoth(repo, trees)
  const [old, our, their] = trees.map((files, at) => moveFiles(files, places[at]!))
  return { trees: [old!, our!, their!], moves: movesOf(trees[1], places[1]), moved }
}

/** Where folders of one tree are in another. */
export async function movedFolders(repo: Repository, from: string, to: string): Promise<Moves> {
  const [old, now] = [await treeFiles(repo, from), await treeFiles(repo, to)]
  const { places } = await placesAfterBoth(repo, [old, old, now])
  return movesOf(old, places[1])
}

async function placesAfterBoth(
  repo: Repository,
  trees: Three<Files>,
): Promise<{ places: Three<Place>; moved: RecordPlaces['moved'] }> {
  const records = (await recordFolders(repo, trees)) as [
    RecordFolders,
    RecordFolders,
    RecordFolders,
  ]
  const placesOf = ({ folders }: RecordPlaces) =>
    records.map((own): Place => {
      const moves = new Map([...own].map(([folder, record]) => [folder, folders.get(record)!]))
      return (path) => afterMoves(moves, path)
    }) as [Place, Place, Place]
  /** Whether each file has a path of its own. */
  const areApart = (places: Three<Place>) =>
    trees.every((files, at) => new Set([...files.keys()].map(places[at]!)).size === files.size)
  const usual = recordPlaces(trees, records)
  const found = areApart(placesOf(usual))
    ? usual
    : recordPlaces(trees, records, { avoidsFiles: true })
  const { moved } = found
  const [old, our, their] = placesOf(found)

  const base = moveFiles(trees[0], old)
  const [ours, theirs] = [moveFiles(trees[1], our), moveFiles(trees[2], their)]
  const ourMoves = await renamedInside(repo, base, ours, theirs)
  const theirMoves = await renamedInside(repo, base, theirs, ours)
  const place = placeAfterBoth(ourMoves, theirMoves)
  const [ourStart, theirStart] = [startOf(ourMoves), startOf(theirMoves)]
  const renamed: Three<Place> = [
    (path) => place(old(path)),
    (path) => place(ourStart(our(path))),
    (path) => place(theirStart(their(path))),
  ]
  // Where one gave a text the name that another one has there, all names stay.
  return { places: areApart(renamed) ? renamed : [old, our, their], moved }
}

/** Two files that get one path are an error: whichever stayed, the other would be lost. */
function moveFiles(files: Files, place: Place): Files {
  const moved = new Map<string, string>()
  for (const [path, version] of files) {
    const now = place(path)
    if (moved.has(now)) throw new Error(`${path} and another file would both become ${now}`)
    moved.set(now, version)
  }
  return moved
}

function movesOf(files: Files, place: Place): Moves {
  const moves = new Map<string, string>()
  // Folders come before what is in them.
  for (const path of [...everyPath(files)].sort())
    if (place(path) !== afterMoves(moves, path)) moves.set(path, place(path))
  return moves
}

/** Where a path of one side was in the base, or would have been. */
function startOf(moves: Moves): Place {
  const back = new Map([...moves].map(([old, now]) => [now, old]))
  return (path) => afterMoves(back, path)
}

/** Moving a folder and renaming it are two things, and each side may have done one of them. */
function placeAfterBoth(ours: Moves, theirs: Moves): Place {
  const known = new Map([['', '']])
  const [ourStart, theirStart] = [startOf(ours), startOf(theirs)]
  return function place(path: string): string {
    const found = known.get(path)
    if (found !== undefined) return found
    known.set(path, path) // folders that were moved into each other stay where they were
    const [our, their] = [ours.get(path) ?? path, theirs.get(path) ?? path]
    const was = dirname(path)
    const ourParent = our === path ? was : ourStart(dirname(our))
    const theirParent = their === path ? was : theirStart(dirname(their))
    const parent = place(ourParent === was ? theirParent : ourParent)
    const name = basename(our) === basename(path) ? basename(their) : basename(our)
    const now = parent ? `${parent}/${name}` : name
    known.set(path, now)
    return now
  }
}
