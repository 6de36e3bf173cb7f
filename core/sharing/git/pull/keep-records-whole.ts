import { dirname } from '../../../base/text'
import { APP_FOLDER } from '../../../kernel/workspace-path'
import { RECORD_YAML } from '../../record-title'
import type { Repository } from '../repository'
import type { Aligned, Trees } from './align-folders'
import { type TreeChange, treeChange, treeFiles, treeOf } from './changed-files'

/** A merge that git made beside the folder. */
export interface Merged {
  tree: string
  /** What each side has of the files that wait for picks, as git lists it. */
  clashes: string[]
}

/** A file of one side in such a list; the sides are numbered from 1: the base, ours, theirs. */
interface Entry {
  version: string
  side: number
  path: string
}

const [OURS, THEIRS] = [2, 3]

const read = (entry: string): Entry => {
  const [, version = '', side, path = ''] = /^(\d+ \w+) (\d)\t(.*)$/s.exec(entry) ?? []
  return { version, side: Number(side), path }
}
const written = ({ version, side, path }: Entry) => `${version} ${side}\t${path}`

/** What the app keeps for itself in a Workspace. */
const isOwn = ({ path }: Entry) => `/${path}`.includes(`/${APP_FOLDER}/`)

/**
 * Git asks about each file alone. Of a Session that one side deleted, only the file that the other
 * side changed would be left: here the whole folder stays and waits for one pick, but for what the
 * deleting side still has, such as a Session that was moved there: that stays as git merged it. So
 * does, without a pick, what was moved out of a deleted Study: it was no part of that any more.
 * Nobody is asked about the app's own files: the team's hold.
 */
export async function keepRecordsWhole(
  repo: Repository,
  trees: Trees | null,
  { tree, clashes }: Merged,
  moved: Aligned['moved'] = { ours: [], theirs: [], saved: [] },
): Promise<Merged> {
  const waiting = clashes.map(read)
  const kept = trees ? await deletedAndChanged(repo, trees, moved) : []
  const whole = new Set(kept.map(({ path }) => path))
  const own = new Map(
    waiting.filter(isOwn).flatMap((entry) => (entry.side < OURS ? [] : [[entry.path, entry]])),
  )
  if (kept.length === 0 && own.size === 0) return { tree, clashes }

  const files = await treeFiles(repo, tree)
  for (const { path, version } of [...kept, ...own.values()]) files.set(path, version)
  const isSaved = ({ path }: Entry) => moved.saved.some((folder) => path.startsWith(`${folder}/`))
  const asked = [
    ...waiting.filter((entry) => !isOwn(entry) && !whole.has(entry.path)),
    ...kept.filter((entry) => !isSaved(entry)),
  ]
  return { tree: await treeOf(repo, files), clashes: asked.map(written) }
}

/** Records that one side deleted while the other wrote in their folder, or moved something there. */
async function deletedAndChanged(
  repo: Repository,
  { base, ours, theirs }: Trees,
  moved: Aligned['moved'],
): Promise<Entry[]> {
  const [here, there] = [await treeChange(repo, base, ours), await treeChange(repo, base, theirs)]
  const found = async (deleted: TreeChange, changed: TreeChange, side: number, came: string[]) => {
    const changes = changed.files.flatMap(({ path, after }) => (after ? [path] : []))
    const folders = deletedRecords(deleted).filter((folder) =>
      [...changes, ...came.map((each) => `${each}/`)].some((path) => path.startsWith(`${folder}/`)),
    )
    if (folders.length === 0) return []
    const left = await treeFiles(repo, deleted.to)
    return [...(await treeFiles(repo, changed.to))].flatMap(([path, version]) =>
      !left.has(path) && folders.some((folder) => path.startsWith(`${folder}/`))
        ? [{ version, side, path }]
        : [],
    )
  }
  return [
    ...(await found(there, here, OURS, moved.ours)),
    ...(await found(here, there, THEIRS, moved.theirs)),
  ]
}

/** The folders of deleted records; of a whole Study, only its own. */
function deletedRecords({ files }: Pick<TreeChange, 'files'>): string[] {
  const folders = files
    .filter(({ path, after }) => !after && RECORD_YAML.test(path))
    .map(({ path }) => dirname(path))
  return folders.filter(
    (folder) => !folders.some((other) => other !== folder && folder.startsWith(`${other}/`)),
  )
}
