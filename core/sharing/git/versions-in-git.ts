import { orFail } from './pull/changed-files'
import { readBlobs } from './read-blobs'
import type { Repository } from './repository'

/** What a pull under way may bring, before a branch has it. */
const ON_THEIR_WAY = ['HEAD', 'FETCH_HEAD', 'MERGE_HEAD']

/** Every text that a small file has had in any commit that is here, whatever its letters' case. */
export async function versionsInGit(repo: Repository, path: string): Promise<string[]> {
  const asked = ['rev-list', '--all', '--objects', '--ignore-missing', ...ON_THEIR_WAY]
  const { out } = await orFail(repo.git([...asked, '--', `:(icase)${path}`]))
  const ids = out.split('\n').flatMap((line) => (line.includes(' ') ? line.split(' ', 1) : []))
  return [...(await readBlobs(repo, ids)).values()].map(String)
}
