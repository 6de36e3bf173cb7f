import { rm } from 'node:fs/promises'
import { writeFileAtomic } from '../../../system/atomic-file'
import { nullIfMissing } from '../../../system/null-if-missing'
import { readFile } from '../../../system/read-file'
import { gitStateFile } from '../git-state'
import type { Repository } from '../repository'
import { headOf, mergeHeadOf } from '../sync-status'

/**
 * What the folder is changing from and to. While it stands, files may be of either side, or of
 * none: nobody has written them.
 */
export interface PullNote {
  /** Commits or trees. */
  from: string
  to: string
  /** Folders that take along what git doesn't know of. */
  moves: [from: string, to: string][]
  /** Where the branch and an open merge stood: as soon as either moves on, the change counts. */
  head: string | null
  merge: string | null
  /** The program that is at it. */
  pid: number
}

const noteFile = (repo: Repository): Promise<string> => gitStateFile(repo, 'quillmoor-pull.json')

export async function writePullNote(
  repo: Repository,
  change: Pick<PullNote, 'from' | 'to' | 'moves'>,
): Promise<void> {
  const [head, merge] = [await headOf(repo), await mergeHeadOf(repo)]
  const note: PullNote = { ...change, head, merge, pid: process.pid }
  await writeFileAtomic(await noteFile(repo), `${JSON.stringify(note)}\n`)
}

export async function readPullNote(repo: Repository): Promise<PullNote | null> {
  const text = await readFile(await noteFile(repo), 'utf8').catch(nullIfMissing)
  return text === null ? null : JSON.parse(text)
}

export const isOver = async (repo: Repository, { head, merge }: PullNote): Promise<boolean> =>
  (await headOf(repo)) !== head || (await mergeHeadOf(repo)) !== merge

export const removePullNote = async (repo: Repository): Promise<void> =>
  rm(await noteFile(repo), { force: true })
