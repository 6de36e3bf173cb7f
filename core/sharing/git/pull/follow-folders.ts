import { mkdir, readdir, rename } from 'node:fs/promises'
import { dirname, join, relative } from 'node:path'
import { removeEmptyFolders } from '../../../kernel/empty-folders'
import { isIgnoredName } from '../../../kernel/ignored-paths'
import { entryInside, isTakenInside, lookInside, pathInside } from '../../../kernel/inside'
import { isThere } from '../../../kernel/workspace-path'
import { lostFolders } from '../../lost-folders'
import { LITERAL, type Repository } from '../repository'
import { piecesOf } from '../run-git'
import { topOf } from '../sync-status'
import { movedFolders } from './align-folders'
import { afterMoves, type Moves } from './moved-folders'
import { freeNameAside } from './set-aside'

/**
 * Takes along what git doesn't know of when the folder around it has moved: recordings that stay on
 * this machine, and what was made there since. `tree` is what git has brought.
 */
export async function followFolders(repo: Repository, moves: Moves, tree: string): Promise<void> {
  const places = new Map<string, string>()
  for (const [folder, now] of moves) {
    if (!(await isTakenInside(repo.root, folder))) continue
    if (await isOneFolder(repo.root, folder, now)) continue
    const listed = ['ls-tree', '-r', '-z', '--name-only', tree, '--', `${folder}/`]
    const known = new Set(piecesOf((await repo.git(listed, { env: LITERAL })).out))
    for (const path of await filesBelow(repo.root, folder))
      if (!known.has(path) && afterMoves(moves, path) !== path)
        places.set(path, afterMoves(moves, path))
  }
  const follow = async (path: string, place: string) => {
    places.delete(path)
    // A file that is in the way has a place of its own to go to.
    const next = places.get(place)
    if (next !== undefined) await follow(place, next)
    const file = await entryInside(repo.root, place)
    await mkdir(dirname(file), { recursive: true })
    const old = await entryInside(repo.root, path)
    await rename(old, (await isThere(file)) ? await freeNameAside(file) : file)
  }
  for (const [path, place] of [...places]) if (places.has(path)) await follow(path, place)
  for (const folder of moves.keys()) await removeEmptyFolders(repo.root, folder)
}

/** On a Mac, names that differ in capitals only lead to one folder: nothing in it has to follow. */
async function isOneFolder(root: string, old: string, now: string): Promise<boolean> {
  return (await lookInside(root, old))?.ino === (await lookInside(root, now))?.ino
}

/** A Study may have been renamed several times since. */
const MOST_RENAMES = 5

/**
 * The same for folders that came back after their record had moved on: an import that a pull
 * overtook, or recordings after a pull in a terminal. `repo` is at the Workspace.
 */
export async function followRecords(repo: Repository): Promise<void> {
  for (let again = 0; again < MOST_RENAMES; again++) {
    const lost = await lostFolders(repo.root)
    let hasMoved = false
    for (const { folder, file } of lost) {
      const asked = ['log', '-1', '--format=%H', '--diff-filter=D', '--no-renames', 'HEAD']
      const commit = await repo.ask(...asked, '--', `${folder}/${file}`)
      if (!commit) continue
      const prefix = (await repo.ask('rev-parse', '--show-prefix')) ?? ''
      const top = await topOf(repo)
      const moves = await movedFolders(top, `${commit}^`, commit)
      const now = moves.get(prefix + folder)
      if (now) await followFolders(top, new Map([[prefix + folder, now]]), 'HEAD')
      hasMoved ||= now !== undefined
    }
    if (!hasMoved) return
  }
}

async function filesBelow(root: string, folder: string): Promise<string[]> {
  const options = { withFileTypes: true, recursive: true } as const
  const top = await pathInside(root, folder)
  const entries = await readdir(top, options).catch(() => [])
  return entries.flatMap((entry) =>
    entry.isDirectory() || isIgnoredName(entry.name)
      ? []
      : [`${folder}/${relative(top, join(entry.parentPath, entry.name))}`],
  )
}
