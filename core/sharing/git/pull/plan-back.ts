import type { Repository } from '../repository'
import { alignFolders, movedFolders } from './align-folders'
import { type FolderChange, planChange } from './change-folder'
import { renamed, treeFiles, treeOf } from './changed-files'
import { firstLeft } from './first-left'
import { afterMoves } from './moved-folders'
import { type Files, recordFolders } from './record-folders'

/**
 * The way back from what a merge left in the folder to the researcher's own commit. Studies and
 * Sessions keep the names and places that they got since: nobody pulled those.
 */
export async function planBack(repo: Repository, merged: string): Promise<FolderChange> {
  const left = await firstLeft(repo)
  if (left === merged) return planChange(repo, merged, 'HEAD')
  const base = await withPulledAsNow(repo, left, merged)
  const sides = [base, await treeFiles(repo, merged), await treeFiles(repo, 'HEAD')] as const
  const { trees, moves } = await alignFolders(repo, sides)
  return planChange(repo, merged, await treeOf(repo, trees[2]), moves)
}

/** A Session that was moved into a Study that now goes has to go back to its own. */
async function withPulledAsNow(repo: Repository, left: string, merged: string): Promise<Files> {
  const [now, own] = [await treeFiles(repo, merged), await treeFiles(repo, 'HEAD')]
  const [records, known] = await recordFolders(repo, [now, own])
  const stays = new Set(known!.values())
  const pulled = [...records!].flatMap(([folder, record]) => (stays.has(record) ? [] : [folder]))
  const moves = [...(await movedFolders(repo, left, merged))].filter(([, place]) =>
    pulled.some((folder) => `${place}/`.startsWith(`${folder}/`)),
  )
  const into = new Map(moves)
  return renamed(await treeFiles(repo, left), (path) => afterMoves(into, path))
}
