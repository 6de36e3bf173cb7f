import type { Repository } from '../repository'
import { alignFolders, movedFolders } from './align-folders'
import { type FolderChange, planChange } from './change-folder'
import { renamedTree, treeFiles } from './changed-files'
import { firstLeft } from './first-left'
import { afterMoves } from './moved-folders'
import { recordFolders } from './record-folders'

/**
 * The way back from what a merge left in the folder to the researcher's own commit. Studies and
 * Sessions keep the names and places that they got since: nobody pulled those.
 */
export async function planBack(repo: Repository, merged: string): Promise<FolderChange> {
  const left = await firstLeft(repo)
  if (left === merged) return planChange(repo, merged, 'HEAD')
  const base = await withPulledAsNow(repo, left, merged)
  const aligned = await alignFolders(repo, { base, ours: merged, theirs: 'HEAD' })
  return planChange(repo, merged, aligned?.trees.theirs ?? 'HEAD', aligned?.moves)
}

/** A Session that was moved into a Study that now goes has to go back to its own. */
async function withPulledAsNow(repo: Repository, left: string, merged: string): Promise<string> {
  const [now, own] = [await treeFiles(repo, merged), await treeFiles(repo, 'HEAD')]
  const [records, known] = await recordFolders(repo, [now, own])
  const stays = new Set(known!.values())
  const pulled = [...records!].flatMap(([folder, record]) => (stays.has(record) ? [] : [folder]))
  const moves = [...(await movedFolders(repo, left, merged))].filter(([, place]) =>
    pulled.some((folder) => `${place}/`.startsWith(`${folder}/`)),
  )
  if (moves.length === 0) return left
  const into = new Map(moves)
  return renamedTree(repo, await treeFiles(repo, left), (path) => afterMoves(into, path))
}
