import { versionsSince } from './private/private-hits'
import type { FileVersion } from './private/whole-files'
import { LITERAL, type Repository } from './repository'
import { piecesOf } from './run-git'

/** What the team has, and what would go out. */
export interface Between {
  base: string
  head: string
}

/**
 * What files held in commits in between, which neither end has: it would go along in the history.
 */
export async function versionsBetween(
  repo: Repository,
  { base, head }: Between,
  isAskedFor: (path: string) => boolean,
): Promise<FileVersion[]> {
  const versions = (await versionsSince(repo, base, head)).filter(({ path }) => isAskedFor(path))
  if (versions.length === 0) return []
  const paths = versions.map(({ path }) => path)
  const [known, now] = [await filesIn(repo, base, paths), await filesIn(repo, head, paths)]
  return versions.filter(({ path, id }) => !known.has(path) && now.get(path) !== id)
}

/** Which of the paths a commit has, with the ids of what they hold. */
export async function filesIn(
  repo: Repository,
  commit: string,
  paths: readonly string[],
): Promise<Map<string, string>> {
  const { out } = await repo.git(['ls-tree', '-z', commit, '--', ...paths], { env: LITERAL })
  return new Map(
    piecesOf(out).map((piece) => {
      const [about = '', path = ''] = piece.split('\t', 2)
      return [path, about.split(' ')[2] ?? '']
    }),
  )
}
