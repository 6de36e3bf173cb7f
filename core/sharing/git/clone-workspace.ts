/*
 * Clones a team's repository into a new folder and reports progress as one fraction from 0 to 1.
 * The clone runs from a repository object outside the new folder; the later steps work on the
 * folder itself. The result counts only once it holds files and a readable manifest, and a failure
 * at any step removes the folder again.
 */
import { mkdir, readdir, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { readManifest } from '../../kernel/state-folder'
import { isThere } from '../../kernel/workspace-path'
import type { CloneProgress } from '../model/git-sync'
import type { GitGuard } from './guard/git-guard'
import { withoutProgress } from './host-failure'
import { type Repository, WITHOUT_RECORDINGS } from './repository'
import { keepSignIn, withSignIn } from './sign-in'
import { GitStartError, remoteProblem, type TeamRemote } from './team-repository'

/** What git tells of a clone, each with its part of the whole. */
const PHASES: { line: RegExp; step: string; from: number; to: number }[] = [
  { line: /Receiving objects:\s+(\d+)%/, step: 'Downloading', from: 0, to: 0.85 },
  { line: /Resolving deltas:\s+(\d+)%/, step: 'Unpacking', from: 0.85, to: 0.95 },
  {
    line: /(?:Updating|Checking out) files:\s+(\d+)%/,
    step: 'Writing the files',
    from: 0.95,
    to: 1,
  },
]

export function cloneProgress(line: string): CloneProgress | null {
  for (const phase of PHASES) {
    const percentage = phase.line.exec(line)?.[1]
    if (!percentage) continue
    const { step, from, to } = phase
    // Maps git's percentage for one phase onto that phase's share of the whole: 40% of 'Receiving
    // objects' gives 0.34, and 50% of 'Resolving deltas' gives 0.9. A match of '0' is a non-empty
    // string, so it passes the check above and reports the start of its phase.
    return { step, fraction: from + ((to - from) * Math.min(100, Number(percentage))) / 100 }
  }
  return null
}

/** A folder that isn't there yet, named as the repository is. */
export async function cloneTarget(parent: string, address: string): Promise<string> {
  // A colon separates too, for addresses such as `host:research.git/`, which gives `research.git`
  // here and `research` below. A name with nothing left after its dots and suffix are cut becomes
  // 'Team research'.
  const last =
    address
      .replace(/[/:]+$/, '')
      .split(/[/:]/)
      .at(-1) ?? ''
  const name =
    last
      .replace(/\.git$/i, '')
      .replace(/^\.+/, '')
      .trim() || 'Team research'
  let target = join(parent, name)
  for (let n = 2; await isThere(target); n++) target = join(parent, `${name} ${n}`)
  return target
}

/** Brings a team's Workspace here whole, or leaves nothing behind. Recordings come when played. */
export async function cloneWorkspace(
  outside: Repository,
  remote: TeamRemote,
  root: string,
  guard: GitGuard,
  progress: (now: CloneProgress) => void,
): Promise<void> {
  const target = outside.at(root)
  try {
    await clone(outside, remote, root, guard.dataRoot, progress)
    await guard.trustNew(target)
    if (remote.signIn) await keepSignIn(target, remote.signIn, guard.dataRoot)
    // A clone can succeed and still write no files, when the host's default branch doesn't exist.
    // Only if the second look finds none either does the repository count as empty.
    if (!(await hasFiles(root))) await checkOutPushed(target)
    if (!(await hasFiles(root)))
      throw new GitStartError(
        'That repository is empty: whoever started your team space hasn’t sent it yet. Ask them to Sync, then try again.',
      )
    if (!(await readManifest(root).catch(() => null)))
      throw new GitStartError(
        'That repository has no Quillmoor workspace in its top folder. Check the address with whoever started your team space.',
      )
  } catch (problem) {
    // This deletes the whole folder, whatever it held, so `root` must be one that wasn't there
    // before, as `cloneTarget` gives. `force` covers a clone that failed before making it.
    await rm(root, { recursive: true, force: true })
    throw problem
  }
}

async function clone(
  outside: Repository,
  remote: TeamRemote,
  root: string,
  dataRoot: string,
  progress: (now: CloneProgress) => void,
): Promise<void> {
  await mkdir(dirname(root), { recursive: true })
  const asked = ['clone', '--progress', '-q', '--', remote.address, root]
  const { code, err } = await withSignIn(outside, asked, remote, dataRoot, {
    env: WITHOUT_RECORDINGS,
    onError(text) {
      // Git ends a progress line with a carriage return to overwrite it, so one piece of output
      // may hold several. Lines that match no phase are dropped.
      for (const now of text.split(/[\r\n]/).map(cloneProgress)) if (now) progress(now)
    },
  })
  if (code !== 0) throw remoteProblem(withoutProgress(err), remote.address)
}

const hasFiles = async (folder: string): Promise<boolean> =>
  (await readdir(folder)).some((name) => name !== '.git')

/** A host may name another branch than the one the team pushed. */
async function checkOutPushed(repo: Repository): Promise<void> {
  const asked = ['for-each-ref', '--format=%(refname:lstrip=3)', 'refs/remotes/origin']
  const names = (await repo.git(asked)).out.split('\n').filter((name) => name && name !== 'HEAD')
  // A single branch is taken whatever its name; among several only `main` is. Otherwise nothing is
  // checked out, and the caller finds the folder still without files.
  const branch = names.length === 1 ? names[0] : names.find((name) => name === 'main')
  if (branch)
    await repo.git(['checkout', '-q', '-B', branch, '--track', `origin/${branch}`], {
      env: WITHOUT_RECORDINGS,
    })
}
