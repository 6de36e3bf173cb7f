import type { SyncStep } from '../model/git-sync'
import type { Identity } from '../model/identity'
import { commitMessage } from './commit-message'
import { NO_OTHERS } from './fetch'
import { hostOf, type Upstream } from './git'
import { failAtHost } from './host-failure'
import type { PrivateCheck } from './private/private-check'
import type { PrivateFind } from './private/private-finder'
import { commitTree } from './pull/merge-team'
import type { Repository } from './repository'
import { complaintOf, piecesOf } from './run-git'
import { EMPTY_TREE } from './sync-status'
import { stopSync } from './sync-stopped'
import { holdsTakenBack, mayBeTakenBack, sendUnlessTakenBack } from './taken-back'
import { holdsRecording } from './tracked-recordings'
import { versionsBetween } from './versions-between'
import { holdsExport, mayBeTable, type TableOptions } from './waiting-tables'

/** How git says that a teammate has sent something since the last look. */
const TOO_LATE =
  /\((?:fetch first|non-fast-forward|stale info|cannot lock ref|failed to update ref|incorrect old value)/

/** The researcher's own settings may send tags along, whose messages nobody has looked through. */
const NO_TAGS = ['--no-follow-tags']

interface Push extends TableOptions {
  repo: Repository
  author: Identity
  privacy: PrivateCheck
  branch: string
  upstream: Upstream
  /** The team's branch as it was fetched; null while it has none. */
  theirs: string | null
  /** The latest commit here, and how many there are that the team lacks. */
  head: string | null
  ahead: number
  /** The recordings, Sessions and Documents among what was committed here. */
  brought: readonly string[]
  /** The remote has the branch. */
  isSent: boolean
  progress?(step: SyncStep): void
}

/**
 * Sends what the team lacks, and gives how many commits that were: null when a teammate was
 * faster, so that theirs has to be merged first, as long as it may go on.
 */
export async function pushCommits(push: Push, mayGoOn: boolean): Promise<number | null> {
  const { repo, privacy, branch, upstream, theirs, head, ahead } = push
  if (!head || (ahead === 0 && push.isSent)) return 0
  push.progress?.('pushing')
  // An agent may commit meanwhile: what goes out is what is checked here.
  const base = theirs ?? EMPTY_TREE
  await privacy.stopAtHits({ base, to: { commit: head } }, 'nothing was sent')
  // What was taken out again would still go along in the commits before.
  const isOne = ahead === 1
  const found = await privacy.findsInCommits(base, head, { isOne })
  const isKept = (path: string) => mayBeTable(path) || mayBeTakenBack(path)
  const between = isOne ? [] : await versionsBetween(repo, { base, head }, isKept)
  const isClean =
    found.length === 0 &&
    !(await holdsRecording(repo, between)) &&
    !(await holdsTakenBack(repo, head, between)) &&
    !(await holdsExport(repo, between, push))
  const sent = isClean ? head : await inOneCommit(push, head, found)
  const { remote } = upstream
  const setting = `branch.${branch}`
  const known = await repo.setting(`${setting}.remote`)
  const to = `${sent}:refs/heads/${upstream.branch}`
  const result = await sendUnlessTakenBack(repo, { head: sent, brought: push.brought }, (signal) =>
    repo.withHost(['push', '-q', ...NO_OTHERS, ...NO_TAGS, remote, to], { signal }),
  )
  if (result.code !== 0 && mayGoOn && TOO_LATE.test(result.err)) return null
  if (result.code !== 0) failAtHost(result.err, await hostOf(repo, remote))
  if (known !== remote) {
    await repo.git(['config', `${setting}.remote`, remote])
    await repo.git(['config', `${setting}.merge`, `refs/heads/${upstream.branch}`])
  }
  return sent === head ? ahead : 1
}

/** Replaces the commits that the team lacks by one with the same files, and gives it. */
async function inOneCommit(
  { repo, author, privacy, theirs }: Push,
  head: string,
  found: readonly PrivateFind[],
): Promise<string> {
  const listed = async (...more: string[]) => {
    const asked = ['diff', '-z', '--name-only', '--no-renames', ...more]
    return piecesOf((await repo.git([...asked, theirs ?? EMPTY_TREE, head])).out)
  }
  const [own, all] = [await listed('--relative'), await listed()]
  if (own.length < all.length && found.length === 0)
    stopSync(
      "An earlier commit that your team doesn't have yet holds a survey export with names or addresses, a recording that stays on this Mac, or an interview that was taken out since, and others beside it belong to the rest of this repository. Take it out of those commits in the terminal (`git rebase -i`), then Sync again: nothing was sent.",
    )
  if (own.length < all.length)
    privacy.stopAt(
      found,
      "An earlier commit that your team doesn't have yet holds a value from this Mac's private store, and others beside it belong to the rest of this repository. Take it out of those commits in the terminal (`git rebase -i`), then Sync again: nothing was sent. If it names nobody, say so in the app’s window.",
    )
  const message =
    own.length > 0
      ? await commitMessage(repo.root, own, author.name, privacy.isPrivate)
      : 'Changes that were taken back'
  const parents = theirs ? [(await repo.git(['rev-parse', theirs])).out.trim()] : []
  const made = await commitTree({ repo, author, message }, `${head}^{tree}`, parents)
  const commit = made.out.trim()
  const moved =
    made.code === 0
      ? await repo.git(['update-ref', '-m', 'commit: Sync', 'HEAD', commit, head])
      : made
  if (moved.code !== 0) stopSync(`Git couldn't commit: ${complaintOf(moved)}`)
  return commit
}
