import { mkdir, rename } from 'node:fs/promises'
import { dirname as folderOf } from 'node:path'
import { dirname } from '../../../base/text'
import { removeEmptyFolders } from '../../../kernel/empty-folders'
import { entryInside, isTakenInside } from '../../../kernel/inside'
import { RECORD_YAML } from '../../record-title'
import { LITERAL, type Repository } from '../repository'
import { piecesOf } from '../run-git'
import { topOf } from '../sync-status'
import { movedFolders } from './align-folders'
import { orFail } from './changed-files'
import { afterMoves } from './moved-folders'

/** A folder that was picked to be gone, and the commit of the side that deleted it. */
export interface Deleted {
  folder: string
  by: 'HEAD' | 'MERGE_HEAD'
}

/**
 * Takes what somebody had moved into a deleted folder, such as a Session into a Study, back to where
 * the deleting side has it. The result undoes that on disk.
 */
export async function returnRecords(
  repo: Repository,
  deleted: readonly Deleted[],
): Promise<() => Promise<void>> {
  const moved: [from: string, to: string][] = []
  const move = async (from: string, to: string) => {
    const [old, now] = [await entryInside(repo.root, from), await entryInside(repo.root, to)]
    await mkdir(folderOf(now), { recursive: true })
    await rename(old, now)
  }
  for (const { folder, by } of deleted) {
    const listed = await repo.git(['ls-files', '-z', '--', `${folder}/`], { env: LITERAL })
    const records = piecesOf(listed.out).filter((path) => RECORD_YAML.test(path))
    if (records.length === 0) continue
    const top = await topOf(repo)
    const prefix = ((await repo.ask('rev-parse', '--show-prefix')) ?? '').trim()
    const tree = (await orFail(repo.git(['write-tree']))).out.trim()
    const moves = await movedFolders(top, tree, by)
    for (const from of records.map(dirname)) {
      const place = afterMoves(moves, prefix + from).slice(prefix.length)
      if (`${place}/`.startsWith(`${folder}/`) || !(await isTakenInside(repo.root, from))) continue
      let to = place
      for (let n = 2; await isTakenInside(repo.root, to); n++) to = `${place}-${n}`
      await move(from, to)
      moved.push([from, to])
      await repo.must(['add', '-A', '--', from, to], LITERAL)
    }
    await removeEmptyFolders(repo.root, folder)
  }
  return async () => {
    for (const [from, to] of moved.reverse()) await move(to, from)
  }
}
