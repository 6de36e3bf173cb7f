import { mkdir, readdir, rename } from 'node:fs/promises'
import { join, relative } from 'node:path'
import { dirname } from '../../base/text'
import { removeEmptyFolders } from '../../kernel/empty-folders'
import { isIgnoredName, isThere } from '../../kernel/workspace-path'
import { afterMoves, type Moves } from './moved-folders'
import { LITERAL, type Repository } from './repository'
import { piecesOf } from './run-git'
import { freeName } from './set-aside'

/**
 * Takes along what git doesn't know of when the folder around it has moved: recordings that stay on
 * this machine, and what was made there since. `tree` is what git has brought.
 */
export async function followFolders(repo: Repository, moves: Moves, tree: string): Promise<void> {
  for (const folder of moves.keys()) {
    const listed = ['ls-tree', '-r', '-z', '--name-only', tree, '--', `${folder}/`]
    const known = new Set(piecesOf((await repo.git(listed, { env: LITERAL })).out))
    for (const path of await filesBelow(repo.root, folder)) {
      if (known.has(path)) continue
      const file = join(repo.root, afterMoves(moves, path))
      await mkdir(dirname(file), { recursive: true })
      await rename(join(repo.root, path), (await isThere(file)) ? await freeName(file) : file)
    }
    await removeEmptyFolders(repo.root, folder)
  }
}

async function filesBelow(root: string, folder: string): Promise<string[]> {
  const options = { withFileTypes: true, recursive: true } as const
  const entries = await readdir(join(root, folder), options).catch(() => [])
  return entries.flatMap((entry) =>
    entry.isDirectory() || isIgnoredName(entry.name)
      ? []
      : [relative(root, join(entry.parentPath, entry.name))],
  )
}
