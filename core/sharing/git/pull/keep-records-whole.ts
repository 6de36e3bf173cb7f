import { dirname } from '../../../base/text'
import { APP_FOLDER } from '../../../kernel/workspace-path'
import { RECORD_FILE } from '../../feed/place-name'
import type { Repository } from '../repository'
import type { Trees } from './align-folders'
import { filesOf, type TreeChange, treeChange, treeOf } from './changed-files'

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
 * side changed would be left: here the whole folder stays and waits for one pick. Nobody is asked
 * about the app's own files: the team's hold.
 */
export async function keepRecordsWhole(
  repo: Repository,
  trees: Trees | null,
  { tree, clashes }: Merged,
): Promise<Merged> {
  const waiting = clashes.map(read)
  const whole = trees ? await deletedAndChanged(repo, trees) : []
  const isWhole = (path: string) => whole.some(({ folder }) => path.startsWith(`${folder}/`))
  const kept = whole.flatMap(({ entries }) => entries)
  const own = new Map(
    waiting.filter(isOwn).flatMap((entry) => (entry.side < OURS ? [] : [[entry.path, entry]])),
  )
  if (kept.length === 0 && own.size === 0) return { tree, clashes }

  const files = await filesOf(repo, tree)
  for (const { path, version } of [...kept, ...own.values()]) files.set(path, version)
  return {
    tree: await treeOf(repo, files),
    clashes: [...waiting.filter((entry) => !isOwn(entry) && !isWhole(entry.path)), ...kept].map(
      written,
    ),
  }
}

/** Records that one side deleted while the other wrote in their folder. */
async function deletedAndChanged(
  repo: Repository,
  { base, ours, theirs }: Trees,
): Promise<{ folder: string; entries: Entry[] }[]> {
  const [here, there] = [await treeChange(repo, base, ours), await treeChange(repo, base, theirs)]
  const found: { folder: string; entries: Entry[] }[] = []
  const look = async (deleted: TreeChange, changed: TreeChange, side: number) => {
    for (const folder of deletedRecords(deleted)) {
      if (!changed.files.some(({ path, after }) => after && path.startsWith(`${folder}/`))) continue
      const files = [...(await filesOf(repo, changed.to))]
      const entries = files.map(([path, version]) => ({ version, side, path }))
      found.push({ folder, entries: entries.filter(({ path }) => path.startsWith(`${folder}/`)) })
    }
  }
  await look(there, here, OURS)
  await look(here, there, THEIRS)
  return found
}

/** The folders of deleted records; of a whole Study, only its own. */
function deletedRecords({ files }: Pick<TreeChange, 'files'>): string[] {
  const folders = files
    .filter(({ path, after }) => !after && RECORD_FILE.test(path))
    .map(({ path }) => dirname(path))
  return folders.filter(
    (folder) => !folders.some((other) => other !== folder && folder.startsWith(`${other}/`)),
  )
}
