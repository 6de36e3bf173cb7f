import { basename, dirname } from '../../../base/text'
import { RECORD_FILE } from '../../feed/place-name'
import { readBlobs } from '../read-blobs'
import type { Repository } from '../repository'
import { filesOf, type TreeChange, treeChange, treeOf } from './changed-files'
import { afterMoves, type Moves, movedFolders, recordIn } from './moved-folders'

/** What two sides made of one tree. */
export interface Trees {
  base: string
  ours: string
  theirs: string
}

type Place = (path: string) => string

/**
 * The same trees with each folder where it stands once both sides' moves are made, so that files
 * meet whatever the folders around them are called. Where both renamed one, our name holds; two
 * records that were begun in one place get a folder each. Null when every folder is where it was.
 * `moves` tells where ours go.
 */
export async function alignFolders(
  repo: Repository,
  { base, ours, theirs }: Trees,
): Promise<{ trees: Trees; moves: Moves } | null> {
  const changes = [
    await treeChange(repo, base, ours),
    await treeChange(repo, base, theirs),
  ] as const
  const ourMoves = await movedFolders(repo, changes[0])
  const theirMoves = await movedFolders(repo, changes[1])
  const place = placeAfterBoth(ourMoves, theirMoves)
  const [ourStart, theirStart] = [startOf(ourMoves), startOf(theirMoves)]
  const theirPlace = (path: string) => place(theirStart(path))
  const apart = await begunTwice(repo, changes, [(path) => place(ourStart(path)), theirPlace])
  if (ourMoves.size + theirMoves.size + apart.size === 0) return null

  const ourPlace = (path: string) => afterMoves(apart, place(ourStart(path)))
  const moves = new Map<string, string>()
  for (const folder of [...apart.keys(), ...ourMoves.values(), ...theirMoves.keys()])
    if (ourPlace(folder) !== folder) moves.set(folder, ourPlace(folder))
  return {
    trees: {
      base: await movedTree(repo, base, place),
      ours: await movedTree(repo, ours, ourPlace),
      theirs: await movedTree(repo, theirs, theirPlace),
    },
    moves,
  }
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

/** Folders of ours that must make way: theirs of that name holds another record. */
async function begunTwice(
  repo: Repository,
  [ours, theirs]: readonly [TreeChange, TreeChange],
  [ourPlace, theirPlace]: readonly [Place, Place],
): Promise<Moves> {
  const begun = ({ files }: TreeChange, place: Place) =>
    new Map(
      files
        .filter(({ path, before }) => !before && RECORD_FILE.test(path))
        .map((file) => [place(file.path), file.after!.id]),
    )
  const [our, their] = [begun(ours, ourPlace), begun(theirs, theirPlace)]
  const both = [...our].filter(([path, id]) => their.has(path) && their.get(path) !== id)
  if (both.length === 0) return new Map()
  const texts = await readBlobs(
    repo,
    both.flatMap(([path, id]) => [id, their.get(path)!]),
  )
  const apart = new Map<string, string>()
  for (const [path, id] of both) {
    const records = [id, their.get(path)!].map((each) => recordIn(texts.get(each)))
    if (records[0] === records[1]) continue
    const isTaken = (folder: string) =>
      [...our.keys(), ...their.keys()].some((each) => dirname(each) === folder)
    let n = 2
    while (isTaken(`${dirname(path)}-${n}`)) n++
    apart.set(dirname(path), `${dirname(path)}-${n}`)
  }
  return apart
}

/** A tree with its files in other places. */
async function movedTree(repo: Repository, tree: string, place: Place): Promise<string> {
  const files = [...(await filesOf(repo, tree))]
  return treeOf(repo, new Map(files.map(([path, version]) => [place(path), version])))
}
