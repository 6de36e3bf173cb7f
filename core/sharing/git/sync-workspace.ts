/*
 * Takes a Workspace through a whole Sync: it refuses unfinished git work, commits what changed
 * here once the checks let it pass, then fetches, merges and pushes in rounds until a push is
 * settled. Helpers end it early by throwing SyncStopped, which becomes a result instead of an
 * error. If something is taken back while it is being sent, the Sync starts over from the top, and
 * one object keeps the counts and the commit message across those starts, so that the final
 * message tells of all of them.
 */
import { capitalise } from '../../base/text'
import { readManifest } from '../../kernel/state-folder'
import { MANIFEST } from '../../kernel/workspace-path'
import type { LargeFile, SyncResult, SyncStep } from '../model/git-sync'
import type { Identity } from '../model/identity'
import { keepLinks } from './disk-links'
import { fetchFrom } from './fetch'
import { branchesOf, hostOf, latestCommits, teamBranch, type Upstream } from './git'
import { recordingsElsewhere } from './guard/recordings-place'
import { failAtHost, noRemote } from './host-failure'
import { lookAgain } from './imported-exports'
import { ignoreOrStop } from './keep-out'
import { changedSince, largeFiles, listSizes, stopAtTooBig } from './large-files'
import { fillRecordings } from './lfs-download'
import { lfsOn } from './lfs-lines'
import { mayList } from './listed-files'
import { committer, stageChanges } from './own-changes'
import { PrivateCheck, type PrivateOptions } from './private/private-check'
import { followRecords } from './pull/follow-folders'
import { textBytesNow, writeBack } from './pull/later-edits'
import { mendPull } from './pull/mend-pull'
import { mergeTeam } from './pull/merge-team'
import { openMerge, unfinishedWork } from './pull/open-merge'
import { partTwins } from './pull/part-twins'
import { pushCommits } from './push'
import type { Repository } from './repository'
import { complaintOf, GitStoppedError } from './run-git'
import { setSyncRecord } from './sync-record'
import { commitsApart, EMPTY_TREE, hasChanges, merging, topOf } from './sync-status'
import { SyncStopped, stopSync } from './sync-stopped'
import { broughtNow, mayBeTakenBack, TakenBackError } from './taken-back'
import { untrackOwn } from './tracked-recordings'
import { stopAtExports, type TableOptions } from './waiting-tables'

export interface SyncOptions extends PrivateOptions, TableOptions {
  repo: Repository
  author: Identity
  progress?(step: SyncStep): void
}

/** A whole team may press Sync after a meeting. */
const MOST_PUSHES = 10

/** Commits the Workspace's changes, merges the team's and sends both; says how it went. */
export async function syncWorkspace(options: SyncOptions): Promise<SyncResult> {
  const repo = options.repo.at(options.repo.root) // its settings may have changed
  // Made before the try, so that the results below can still give the large files found up to the
  // failure.
  const sync = new Sync({ ...options, repo })
  try {
    return await sync.run()
  } catch (problem) {
    // The problem is spread last: one that brings its own list of large files replaces the one
    // gathered here.
    if (problem instanceof SyncStopped) return { ok: false, large: sync.large, ...problem.problem }
    if (problem instanceof GitStoppedError)
      return { ok: false, kind: 'failed', large: sync.large, message: problem.message }
    throw problem
  }
}

/**
 * One Sync with all its attempts. The fields outlive a single attempt on purpose: what was
 * committed or pulled before a restart still belongs in the final message, while the brought files
 * are listed anew when an attempt commits.
 */
class Sync {
  large: LargeFile[] = []
  /** What came in since the team's last commit, and may still be taken back. */
  private brought: string[] = []
  /** Was being sent when some of it was taken back. */
  private ended: string | null = null
  /**
   * Stays true once it was found, whatever later rounds see.
   */
  private isTooLate = false
  private committed: string | null = null
  private pulled = 0
  private readonly privacy: PrivateCheck
  private readonly commit: ReturnType<typeof committer>

  constructor(private readonly options: SyncOptions) {
    // Has to exist before the committer, which is given its test for what is private.
    this.privacy = new PrivateCheck(options.repo, options)
    this.commit = committer({ ...options, isPrivate: this.privacy.isPrivate })
  }

  /**
   * Repeats the attempt for as long as something is taken back, and keeps the commit that was
   * going out, so that the next attempt can tell whether it reached the team all the same. Every
   * other error ends the Sync.
   */
  async run(): Promise<SyncResult> {
    for (;;)
      try {
        return await this.runOnce()
      } catch (problem) {
        if (!(problem instanceof TakenBackError)) throw problem
        this.ended = problem.commit
      }
  }

  private async runOnce(): Promise<SyncResult> {
    const { repo, author, progress } = this.options
    // The Workspace may be one folder of a larger repository, but a merge concerns the whole of
    // it.
    const top = await topOf(repo)
    await mendPull(top)
    if (await merging(repo)) throw new SyncStopped(await openMerge(repo))
    const unfinished = await unfinishedWork(repo)
    if (unfinished) stopSync(unfinished)
    const { branch, head, upstream } = await branchesOf(repo)
    if (!branch)
      stopSync(
        "The repository isn't on a branch (a commit is checked out on its own). Check out the team's branch in the terminal, then Sync again.",
      )
    if (!upstream) throw new SyncStopped(noRemote())

    progress?.('checking')
    await keepLinks(top)
    if (this.options.imported) await lookAgain(repo, this.options.imported)
    // Null while the team's branch has no commit. The empty tree then stands in for it, and every
    // file counts as changed.
    const base = upstream.commit
    // The cheapest answer that is true ends the search. Commits that were made here without a Sync
    // count too, since they get the same checks before they go out.
    const hasNews =
      (await hasChanges(repo, { noted: true })) ||
      (await commitsApart(repo, head, base)).ahead > 0 ||
      (await mayList(repo, '\\.DS_Store')) // which a Sync takes out
    if (hasNews) await partTwins(repo, author)
    await followRecords(repo)
    await setSyncRecord(repo, null)
    // After a restart there may be nothing left to commit; the earlier message is kept then, as
    // that commit was made in this Sync.
    if (hasNews) this.committed = (await this.commitAll(base ?? EMPTY_TREE)) ?? this.committed

    let pushed: number | null = null
    let isNew = false
    // A push that gives null asks for another round, in which the team's newest commits are
    // fetched and merged first. Rounds 1 to 9 may ask for it; the tenth is told that it is the
    // last.
    for (let tries = 1; pushed === null; tries++) {
      await this.fetch(upstream)
      const { head, team, isSent } = await latestCommits(repo, branch, upstream)
      // If the interrupted commit has nothing that the team's branch lacks, it had arrived before
      // it could be stopped.
      if (this.ended && team)
        this.isTooLate ||= (await commitsApart(repo, this.ended, team)).ahead === 0
      let latest = { head, ...(await commitsApart(repo, head, team)) }
      if (team && latest.incoming > 0) {
        // Added up, since each round may bring more: 2 commits first and 1 after a rejected push
        // make 3.
        this.pulled += latest.incoming
        const merged = await this.merge(top, upstream, head, team)
        latest = { head: merged, ...(await commitsApart(repo, merged, team)) }
        // A teammate's rename moves it.
        if (this.brought.length > 0)
          this.brought = (await changedSince(repo, team)).filter(mayBeTakenBack)
      }
      // A teammate may have deleted the Session whose recording was sent along.
      if (latest.ahead > 0 && (await untrackOwn(repo, team ?? EMPTY_TREE))) {
        await this.commit()
        // The commit just made has moved the branch, so its head and the count of commits to send
        // are read again.
        const own = await latestCommits(repo, branch, upstream)
        latest = { head: own.head, ...(await commitsApart(repo, own.head, team)) }
      }
      await setSyncRecord(repo, null)
      // An agent may commit all there is before the next Sync.
      if (this.pulled > 0) await ignoreOrStop(repo.root)
      const commits = { head: latest.head, ahead: latest.ahead, theirs: team, isSent }
      const { brought, privacy } = this
      const what = { ...this.options, privacy, brought, branch, upstream, ...commits }
      pushed = await pushCommits(what, tries < MOST_PUSHES)
      // A branch that the host doesn't have yet is worth a mention even when it goes out with 0
      // new commits.
      isNew = !isSent
    }
    const sent = pushed > 0 || isNew ? await this.sent(pushed, upstream) : ''
    const { committed, pulled, large } = this
    return { ok: true, committed, pulled, pushed, large, message: this.told(sent) }
  }

  /** Commits all that was changed here, once it may be sent. */
  private async commitAll(base: string): Promise<string | null> {
    // All that can refuse comes before the commit, so a stop leaves the history as it was. The
    // search for private text reads what is staged and therefore has to follow the staging. The
    // large files are stored before the check that may throw, because a failed result gives them
    // too.
    const { repo } = this.options
    const changed = await changedSince(repo, base)
    this.brought = await broughtNow(repo, changed)
    this.large = await largeFiles(repo, changed)
    await stopAtTooBig(repo, base, this.large)
    await stopAtExports(repo, { base, changed }, this.options)
    await stageChanges(repo, base)
    const outcome = 'nothing was committed or sent'
    await this.privacy.stopAtHits({ base, to: { staged: true } }, outcome)
    return this.commit()
  }

  private async fetch(upstream: Upstream): Promise<void> {
    const { repo, progress } = this.options
    progress?.('pulling')
    const { code, err } = await fetchFrom(repo, upstream)
    if (code === 0) return
    await setSyncRecord(repo, null)
    failAtHost(err, await hostOf(repo, upstream.remote))
  }

  /** Merges the team's commits, and gives the one that the branch is at then. */
  private async merge(
    top: Repository,
    { remote, branch }: Upstream,
    head: string | null,
    theirs: string,
  ): Promise<string | null> {
    const { repo, author } = this.options
    const message = `Merge remote-tracking branch '${remote}/${branch}'`
    const merge = { repo: top, theirs, author, message }
    // Read before the merge, which may delete or break the file; afterwards it is too late to get
    // this text from the disk.
    const manifest = await textBytesNow(repo.root, MANIFEST)
    // For changes that aren't in a commit yet when the team's are merged. They pass the same
    // checks as in commitAll, but against HEAD, and are added to the brought files instead of
    // replacing them.
    const { result, commit } = await mergeTeam(merge, head, async () => {
      const changed = await changedSince(repo, 'HEAD')
      this.brought.push(...changed.filter(mayBeTakenBack))
      await stopAtExports(repo, { base: 'HEAD', changed }, this.options)
      await stageChanges(repo, theirs)
      await this.privacy.stopAtHits({ base: 'HEAD', to: { staged: true } }, 'nothing was sent')
      await this.commit()
    })
    // Whoever tidied it away or broke it didn't know that the folder is no Workspace without it.
    if (manifest && !(await readManifest(repo.root))) await writeBack(repo.root, MANIFEST, manifest)
    await fillRecordings(repo)
    // Asked before the exit code: a merge left open by conflicts is told with its files, and only
    // a failure without one gives git's complaint.
    if (await merging(repo)) throw new SyncStopped(await openMerge(repo))
    if (result.code !== 0) {
      await setSyncRecord(repo, null)
      stopSync(`Git couldn't merge your team's changes: ${complaintOf(result)}`)
    }
    return commit ?? null
  }

  /**
   * Joins what was done and leaves out the rest: with a commit, 2 pulled and “sent 3” it reads
   * “Committed your changes, pulled 2 from your team, sent 3.” Warnings follow as sentences of
   * their own, also after “Nothing new to sync”.
   */
  private told(sent: string): string {
    const { committed, pulled } = this
    const done = [
      committed !== null && 'committed your changes',
      pulled > 0 && `pulled ${pulled} from your team`,
      sent,
    ].filter(Boolean)
    const large = this.large.length > 0 ? `. Over 50 MB: ${listSizes(this.large)}` : ''
    const { unreadable } = this.privacy
    const unread = unreadable.length > 0 ? `. Not searched for names: ${unreadable.join(', ')}` : ''
    const late = this.isTooLate
      ? '. What you took back meanwhile had just gone out: it stays in the repository’s history'
      : ''
    return `${capitalise(done.join(', ')) || 'Nothing new to sync'}${late}${large}${unread}.`
  }

  /**
   * On the team's branch, 1 commit gives “sent 1”. On a branch “idea” it gives “sent 1 to the
   * branch “idea”, …”, and with 0 commits “sent the branch “idea”, …”. Nothing is said of a new
   * team branch with 0 commits.
   */
  private async sent(pushed: number, { remote, branch }: Upstream): Promise<string> {
    const team = await teamBranch(this.options.repo, remote)
    const isApart = team !== null && team !== branch
    const what = [
      ...(pushed > 0 ? [`${pushed}`] : []),
      ...(isApart ? [`the branch “${branch}”, which your team on “${team}” doesn’t see`] : []),
    ]
    return what.length > 0 ? `sent ${what.join(' to ')}${await this.recordingsElsewhere()}` : ''
  }

  /**
   * Empty unless LFS is on and the recordings go to another place than the rest; the first such
   * place is named.
   */
  private async recordingsElsewhere(): Promise<string> {
    const { repo } = this.options
    const [place] = (await lfsOn(repo.root)) ? await recordingsElsewhere(repo) : []
    return place ? `: recordings to ${place.recordings}, everything else to ${place.rest}` : ''
  }
}
