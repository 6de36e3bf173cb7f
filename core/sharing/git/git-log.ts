/*
 * Reads a range of git's log into commits with the files each one changed. Output is split at NUL
 * characters: a piece starting with \x01 opens a commit, and one starting with a colon adds a file
 * to the commit opened last.
 */
import { APP_FOLDER } from '../../kernel/workspace-path'
import type { Repository } from './repository'
import { IN_WORKSPACE } from './sync-status'

/** Most commits read of a range. */
const SCAN = 500

export interface ScannedCommit {
  sha: string
  name: string
  email: string
  at: number
  /** Ids of a file's versions; null where it has none. */
  files: { path: string; before: string | null; after: string | null }[]
}

/** What the commits of a range changed in the Workspace, the newest first. */
export async function commitsIn(
  repo: Repository,
  range: readonly string[],
): Promise<ScannedCommit[]> {
  const asked = ['--raw', '--no-abbrev', '--no-renames', '--no-merges', '--relative', `-n${SCAN}`]
  const log = ['log', '-z', ...asked, '--format=%x01%H%x00%an%x00%ae%x00%ct', ...range]
  const { code, out, err } = await repo.git([...log, '--', ...IN_WORKSPACE])
  if (code !== 0) throw new Error(err || 'git log failed')
  const commits: ScannedCommit[] = []
  const pieces = out.split('\0').map((piece) => piece.replace(/^\n/, ''))
  for (let at = 0; at < pieces.length; at++) {
    const piece = pieces[at]!
    if (piece.startsWith('\x01')) {
      const [name = '', email = '', seconds] = pieces.slice(at + 1, at + 4)
      commits.push({ sha: piece.slice(1), name, email, at: Number(seconds) * 1000, files: [] })
      // Skips name, email and time, so that a name starting with a colon isn't taken for a file.
      at += 3
    } else if (piece.startsWith(':')) {
      // The piece holds two modes, two ids and a status, in that order; the path is the next
      // piece.
      const [, , before, after] = piece.split(' ').map(idOrNull)
      const path = pieces[++at] ?? ''
      if (!path.startsWith(`${APP_FOLDER}/`))
        commits.at(-1)?.files.push({ path, before: before ?? null, after: after ?? null })
    }
  }
  // Commits that touched only the app's own folder end up without files and drop out here, after
  // the limit was applied.
  return commits.filter(({ files }) => files.length > 0)
}

const idOrNull = (id: string) => (/^0+$/.test(id) ? null : id)
