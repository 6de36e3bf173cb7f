import { rm } from 'node:fs/promises'
import { createChain } from '../../../base/chain'
import { dirname } from '../../../base/text'
import { isTakenInside } from '../../../kernel/inside'
import { RECORD_YAML } from '../../record-title'
import { copyIndex, gitStateFile, onIndexCopy } from '../git-state'
import type { Repository } from '../repository'
import { piecesOf } from '../run-git'
import { IN_WORKSPACE, merging, topOf } from '../sync-status'
import { movedFolders } from './align-folders'
import { orFail, treeFiles, treeOf } from './changed-files'
import { keepFirstLeft } from './first-left'
import { leftByMerge } from './later-edits'
import { afterMoves, type Moves } from './moved-folders'

const NONE: Moves = new Map()

const looking = createChain()
/** What has moved since a pull stopped, by the Workspace's folder. */
const moved = new Map<string, Moves[]>()

/**
 * A Study or Session may be renamed, moved or deleted while a pull waits for picks. Git's list of
 * files goes along, so that picks and undoing the pull find it where it is; for one that is deleted
 * there is nothing left to pick. Tells where a file is now that somebody saw waiting, maybe before
 * another look found it elsewhere; by paths from the repository's top.
 */
export const followWaiting = (repo: Repository): Promise<(path: string) => string> =>
  looking.run(async () => {
    if (!(await merging(repo))) moved.delete(repo.root)
    else {
      const moves = await followNow(repo)
      if (moves.size > 0) moved.set(repo.root, [...(moved.get(repo.root) ?? []), moves])
    }
    const all = moved.get(repo.root) ?? []
    return (path) => all.reduce((place, moves) => afterMoves(moves, place), path)
  })

async function followNow(repo: Repository): Promise<Moves> {
  const top = await topOf(repo)
  const left = await leftByMerge(top)
  if (!left) return NONE
  const files = await treeFiles(top, left)
  const missing: string[] = []
  for (const path of files.keys())
    if (RECORD_YAML.test(path) && !(await isTakenInside(top.root, path))) missing.push(path)
  if (missing.length === 0) return NONE

  // A merge that is open outside of the Workspace, too, ends in the terminal.
  const disk = await treeOnDisk(repo).catch(() => null)
  if (!disk) return NONE
  const [now, moves] = [await treeFiles(top, disk), await movedFolders(top, left, disk)]
  const deleted = missing.filter((path) => !now.has(afterMoves(moves, path))).map(dirname)
  const isDeleted = (path: string) => deleted.some((folder) => path.startsWith(`${folder}/`))
  const placeOf = (path: string) => (isDeleted(path) ? path : afterMoves(moves, path))
  const waiting = piecesOf((await top.git(['ls-files', '-u', '-z'])).out)
  const isSettled = !waiting.some((piece) => isDeleted(piece.slice(piece.indexOf('\t') + 1)))
  if (isSettled && [...files.keys()].every((path) => placeOf(path) === path)) return NONE
  const none = `0 ${'0'.repeat(left.length)}`
  const result = await onIndexCopy(top, {
    async steps(run) {
      // Whoever ended the merge meanwhile has changed the folder, too.
      if ((await leftByMerge(top)) !== left) return { code: 1, out: '', err: '' }
      const listed = piecesOf((await run(['ls-files', '-s', '-z'])).out)
      const entries = listed.map((piece) => {
        const [, version = '', stage = '', path = ''] = /^(\w+ \w+) (\d)\t(.*)$/s.exec(piece) ?? []
        return { version, stage, path }
      })
      const changed = entries.filter(
        ({ path, stage }) => placeOf(path) !== path || (stage !== '0' && isDeleted(path)),
      )
      const lines = changed.map(
        ({ version, stage, path }) => `${version} ${isDeleted(path) ? 0 : stage}\t${placeOf(path)}`,
      )
      const gone = [...new Set(changed.map(({ path }) => `${none}\t${path}`))]
      return run(['update-index', '-z', '--index-info'], { input: [...gone, ...lines].join('\0') })
    },
    async last() {
      await keepFirstLeft(top)
      const moved = new Map([...files].map(([path, version]) => [placeOf(path), version]))
      return top.git(['update-ref', 'AUTO_MERGE', await treeOf(top, moved)])
    },
  })
  return result.code === 0 ? moves : NONE
}

let looks = 0

/** What the Workspace holds now, as git would commit it. */
async function treeOnDisk(repo: Repository): Promise<string> {
  const list = await gitStateFile(repo, `quillmoor-now-${process.pid}-${++looks}`)
  const env = { GIT_INDEX_FILE: list }
  try {
    await copyIndex(await gitStateFile(repo, 'index'), list)
    await orFail(repo.git(['add', '-A', '--', ...IN_WORKSPACE], { env, timeoutMs: null }))
    return (await orFail(repo.git(['write-tree'], { env }))).out.trim()
  } finally {
    for (const file of [list, `${list}.lock`]) await rm(file, { force: true })
  }
}
