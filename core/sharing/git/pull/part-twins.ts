import { mkdir, rename, rm } from 'node:fs/promises'
import { dirname as folderOf, join } from 'node:path'
import { dirname, nameKey } from '../../../base/text'
import { removeEmptyFolders } from '../../../kernel/empty-folders'
import { entryInside, isTakenInside, lookInside } from '../../../kernel/inside'
import { isThere } from '../../../kernel/workspace-path'
import type { Identity } from '../../model/identity'
import { gitStateFile, onIndexCopy } from '../git-state'
import type { Repository } from '../repository'
import { complaintOf } from '../run-git'
import { headOf, topOf } from '../sync-status'
import { alignFolders } from './align-folders'
import { orFail, renamed, sameOnDisk, treeFiles, treeOf, writeVersions } from './changed-files'
import { ignoresCapitals, namesApart, twinsOf } from './files-apart'
import { commitTree } from './merge-team'
import { afterMoves } from './moved-folders'
import { type Files, pathAndAbove } from './record-folders'
import { freeNameAside } from './set-aside'

/** Where each file of a commit is to be. */
type Places = ReadonlyMap<string, string>

/**
 * A team on Linux may have both `Ideas.md` and `ideas.md`. `git clone` and `git pull` leave a Mac the
 * one that they wrote last, and the next Sync would tell everybody that the other is gone. Here each
 * gets a name of its own, and Studies a folder, in a commit.
 */
export async function partTwins(repo: Repository, author: Identity): Promise<void> {
  if (!(await ignoresCapitals(repo))) return
  const head = await headOf(repo)
  if (!head) return
  const top = await topOf(repo)
  const files = await treeFiles(top, head)
  const prefix = (await repo.ask('rev-parse', '--show-prefix')) ?? ''
  const own = [...files.keys()].filter((path) => path.startsWith(prefix))
  if (twinsOf(own).length === 0) return

  const places = await placesApart(top, head, own)
  const placeOf = (path: string) => places.get(path) ?? path
  const tree = await treeOf(top, renamed(files, placeOf))
  const message = 'Names that differ only in a capital are told apart'
  const commit = (await orFail(commitTree({ repo: top, author, message }, tree, [head]))).out.trim()
  const none = `0 ${'0'.repeat(head.length)}`
  const moved = [...places].filter(([path, place]) => path !== place)
  const result = await onIndexCopy(top, {
    async steps(run) {
      await changeNames(top, files, places)
      const gone = moved.map(([path]) => `${none}\t${path}`)
      const come = moved.map(([path, place]) => `${files.get(path)}\t${place}`)
      return run(['update-index', '-z', '--index-info'], { input: [...gone, ...come].join('\0') })
    },
    last: () => top.git(['update-ref', '-m', message, 'HEAD', commit, head]),
  })
  if (result.code !== 0) throw new Error(complaintOf(result))
}

/** Records keep their folders apart, as in a merge; then other files their names. */
async function placesApart(top: Repository, head: string, own: readonly string[]): Promise<Places> {
  const { moves } = await alignFolders(top, [new Map(), await treeFiles(top, head), new Map()])
  const places = own.map((path) => [path, afterMoves(moves, path)] as const)
  const paths = places.map(([, place]) => place)
  const names = namesApart(twinsOf(paths), paths)
  return new Map(places.map(([path, place]) => [path, names.get(place) ?? place]))
}

/**
 * Of files that share a place on the disk, one is there, perhaps with the researcher's changes: it
 * goes where it belongs, and the others are written anew.
 */
async function changeNames(top: Repository, versions: Files, places: Places): Promise<void> {
  const all = [...places.keys()]
  const byKey = new Map<string, string[]>()
  for (const path of all) byKey.set(nameKey(path), [...(byKey.get(nameKey(path)) ?? []), path])
  const twinsAt = (path: string) => byKey.get(nameKey(path)) ?? []
  const folders = new Set(all.flatMap((path) => pathAndAbove(dirname(path))))
  const files = new Set([...folders].filter((folder) => twinsAt(folder).length > 0).map(nameKey))
  /** A file has the name of this folder, or the other way round. */
  const isHidden = (path: string) => pathAndAbove(path).some((each) => files.has(nameKey(each)))

  const shared = all.filter((path) => twinsAt(path).length > 1 || isHidden(path))
  const asked = shared.map((path) => {
    const [mode = '', id = ''] = versions.get(path)!.split(' ')
    return { path, before: { mode, id }, after: null }
  })
  const same = await sameOnDisk(top, asked, 'before')
  const isHere = async (path: string) => {
    const twins = twinsAt(path)
    // Git writes them in this order.
    if (path !== (twins.findLast((each) => same.has(each)) ?? twins.at(-1))) return false
    return !isHidden(path) || (await lookInside(top.root, path))?.isFile() === true
  }
  const here: string[] = []
  const missing: string[] = []
  for (const path of all) ((await isHere(path)) ? here : missing).push(path)

  const beside = await gitStateFile(top, 'quillmoor-twins')
  await rm(beside, { recursive: true, force: true })
  const fresh = missing.map((path) => `${versions.get(path)}\t${places.get(path)}`)
  await writeVersions(top, fresh, beside)
  const put = async (from: string, place: string) => {
    const file = await entryInside(top.root, place)
    await mkdir(folderOf(file), { recursive: true })
    const isTaken = twinsAt(place).length === 0 && (await isThere(file))
    await rename(from, isTaken ? await freeNameAside(file) : file)
  }
  for (const path of here)
    if (places.get(path) !== path && (await isTakenInside(top.root, path)))
      await put(await entryInside(top.root, path), places.get(path)!)
  for (const path of missing) await put(join(beside, places.get(path)!), places.get(path)!)
  await rm(beside, { recursive: true, force: true })
  for (const path of here) await removeEmptyFolders(top.root, dirname(path))
}
