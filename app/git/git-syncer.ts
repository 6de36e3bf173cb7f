import { setTimeout as wait } from 'node:timers/promises'
import { createChain } from '../../core/base/chain'
import { messageOf, ReadableError } from '../../core/base/errors'
import { placeOf } from '../../core/kernel/workspace-path'
import { UnansweredError } from '../../core/sharing/git/guard/git-guard'
import { keepOutOfGit } from '../../core/sharing/git/large-files'
import { LfsMissingError, lfsView, setUpLfs, turnOnLfs } from '../../core/sharing/git/lfs'
import { lfsOn } from '../../core/sharing/git/lfs-lines'
import { configureMergeDriver } from '../../core/sharing/git/merge-driver'
import { finishGitMerge } from '../../core/sharing/git/pull/finish-merge'
import { mendPull } from '../../core/sharing/git/pull/mend-pull'
import { undoPull } from '../../core/sharing/git/pull/undo-pull'
import type { Repository } from '../../core/sharing/git/repository'
import { hidePasswords, setUpKeeper } from '../../core/sharing/git/sign-in'
import { topOf } from '../../core/sharing/git/sync-status'
import { SyncStopped } from '../../core/sharing/git/sync-stopped'
import { syncWorkspace } from '../../core/sharing/git/sync-workspace'
import type {
  LfsView,
  MergeFilePicks,
  SyncResult,
  SyncView,
} from '../../core/sharing/model/git-sync'
import { FETCH_MS, fetchInBackground } from './background-fetch'
import type { GitHost } from './git-host'
import { ShownSync } from './shown-sync'

const WAIT_POLL_MS = 1000

/** A Sync under way. */
interface Run {
  step: SyncView['step']
  /** Starts although the agent is in the middle of a request. */
  skipWait: boolean
}

const failed = (message: string): SyncResult => ({ ok: false, kind: 'failed', large: [], message })

/** Runs Syncs, one at a time for each Workspace, and what else the researcher asks of git. */
export class GitSyncer {
  /** By the Workspace's folder: one goes on when another Workspace is opened. */
  private readonly runs = new Map<string, { run: Run; result: Promise<SyncResult> }>()
  /** Finishing and undoing merges. */
  private readonly merges = createChain()
  private timer: NodeJS.Timeout | undefined
  private driver: Promise<void> = Promise.resolve()
  private fetching: ReturnType<typeof fetchInBackground> | null = null

  /** What the page shows of git. */
  readonly shown: ShownSync

  constructor(readonly host: GitHost) {
    this.shown = new ShownSync(host)
  }

  /** Starts anew for the Workspace that is open now, or was just shared. */
  async opened(): Promise<void> {
    this.close()
    const root = this.host.root()
    const step = (root !== null && this.runs.get(root)?.run.step) || null
    this.shown.begin(root, step)
    const driver = this.setUpDriver()
    this.driver = driver
    await driver
    if (!(await this.fetch()) || this.driver !== driver) return
    this.timer = setInterval(() => void this.fetch(), FETCH_MS).unref()
  }

  close(): void {
    clearInterval(this.timer)
  }

  /** Looks what teammates have sent. False when the open Workspace isn't a git one. */
  async fetch(): Promise<boolean> {
    await this.shown.refresh()
    const at = await this.host.repository().catch(() => null)
    if (!at) return false
    if (this.runs.has(at.root) || this.shown.isOff()) return true
    await this.merges.run(() => this.mend(at))
    const fetching = fetchInBackground(at)
    this.fetching = fetching
    const fetchProblem = await fetching.result
    if (!fetching.isEnded()) this.shown.update(at.root, { fetchProblem })
    await this.shown.refresh()
    return true
  }

  /** Puts right what a pull left that was cut short, before anybody works with it. */
  private async mend(repo: Repository): Promise<void> {
    if (this.runs.has(repo.root)) return
    await topOf(repo)
      .then(mendPull)
      .catch(() => undefined) // the next Sync says why
  }

  /** Starts a Sync of the open Workspace, or joins the one under way. */
  async sync({ byAgent = false } = {}): Promise<SyncResult> {
    const at = await this.host.repository()
    if (!at)
      return failed(
        'Sync is for a Workspace shared via git; a drive syncs this one by itself, and a Workspace on this Mac only has nothing to sync.',
      )
    let current = this.runs.get(at.root)
    if (!current) {
      const run: Run = { step: null, skipWait: byAgent }
      current = { run, result: this.run(at, run) }
      this.runs.set(at.root, current)
    }
    // The agent's own request is the one under way.
    current.run.skipWait ||= byAgent
    return current.result
  }

  /** The Sync under way stops waiting for the agent. */
  syncAnyway(): void {
    const current = this.runs.get(this.host.root() ?? '')
    if (current) current.run.skipWait = true
  }

  private async run(repo: Repository, run: Run): Promise<SyncResult> {
    const { root } = repo
    const progress = (step: SyncView['step']) => {
      run.step = step
      this.shown.update(root, { step })
    }
    this.shown.update(root, { last: null })
    const result = await this.syncNow(repo, run, progress).catch((problem) =>
      problem instanceof SyncStopped
        ? { ok: false as const, large: [], ...problem.problem }
        : failed(
            problem instanceof LfsMissingError || problem instanceof UnansweredError
              ? problem.message
              : `Git couldn't sync: ${messageOf(problem)}`,
          ),
    )
    // Counted before it is told, or it would say "sent 2" beside "2 to send".
    await this.shown.refresh()
    this.runs.delete(root)
    this.shown.update(root, { step: null, last: result, ...(result.ok && { fetchProblem: null }) })
    return result
  }

  private async syncNow(
    repo: Repository,
    run: Run,
    progress: (step: SyncView['step']) => void,
  ): Promise<SyncResult> {
    while (!run.skipWait && this.host.root() === repo.root && (await this.host.agentBusy())) {
      if (run.step !== 'waiting') progress('waiting')
      await wait(WAIT_POLL_MS)
    }
    progress('checking')
    await this.driver
    await this.setUpDriver() // the folder may have become a repository since it was opened
    // What is private is known of the open Workspace only.
    if (this.host.root() !== repo.root)
      return failed(
        'Another Workspace was opened before this Sync began, so nothing was committed or sent. Open this one again, then Sync.',
      )
    await this.host.guard.check(repo, { movesRecordings: true })
    const privacy = await this.host.privateOptions(repo.root)
    await Promise.all([this.merges.idle(), this.fetching?.overOrEnded()])
    if (await lfsOn(repo.root)) await setUpLfs(repo)
    const author = await this.host.author(repo.root)
    return syncWorkspace({ repo, author, ...privacy, progress })
  }

  finishMerge(picks: MergeFilePicks): Promise<void> {
    return this.settle(async (repo) =>
      finishGitMerge(repo, picks, await this.host.author(repo.root)),
    )
  }

  undoPull(): Promise<void> {
    return this.settle(undoPull)
  }

  private settle(step: (repo: Repository) => Promise<void>): Promise<void> {
    return this.merges.run(async () => {
      const at = await this.repository()
      if (this.runs.has(at.root))
        throw new ReadableError('A Sync is under way: wait until it is done.')
      try {
        await step(at)
        this.shown.update(at.root, { last: null })
      } finally {
        await this.shown.refresh()
      }
    })
  }

  async lfs(): Promise<LfsView | null> {
    const at = await this.host.repository()
    return at && lfsView(at)
  }

  async turnOnLfs(): Promise<LfsView> {
    const repo = await this.repository()
    await turnOnLfs(repo)
    await this.shown.refresh()
    return lfsView(repo)
  }

  /** Leaves a file on this machine, and syncs without it. */
  async keepOut(path: string): Promise<SyncResult> {
    const repo = await this.repository()
    await keepOutOfGit(repo, placeOf(repo.root, path).path)
    return this.sync()
  }

  private async repository(): Promise<Repository> {
    const at = await this.host.repository()
    if (!at) throw new ReadableError('This Workspace isn’t shared via git.')
    return at
  }

  /** Pulls in a terminal merge research files item by item, too. */
  private async setUpDriver(): Promise<void> {
    try {
      const [at, command] = await Promise.all([this.host.repository(), this.host.mergeDriver()])
      if (at && command) await configureMergeDriver(at, command)
      if (!at) return
      await hidePasswords(at, this.host.guard.dataRoot)
      await setUpKeeper(at, this.host.guard.dataRoot)
    } catch {
      // Without the driver, git merges these files as it does any other.
    }
  }

  /** The researcher has read the question and said yes; it may be another one by now. */
  async allow(id: string): Promise<void> {
    const question = await this.shown.question(true)
    if (question?.id === id) await this.host.guard.allow(question)
    await this.shown.refresh()
    if (!this.shown.isOff()) void this.fetch()
  }
}
