import { setTimeout as wait } from 'node:timers/promises'
import { createChain } from '../../core/base/chain'
import { messageOf, ReadableError } from '../../core/base/errors'
import { lastAnswer } from '../../core/base/last-answer'
import type { FeedLine } from '../../core/kernel/model/team'
import { placeOf } from '../../core/kernel/workspace-path'
import { UnansweredError } from '../../core/sharing/git/guard/git-guard'
import { keepOutOfGit } from '../../core/sharing/git/keep-out'
import { LfsMissingError, lfsOn, lfsView, setUpLfs, turnOnLfs } from '../../core/sharing/git/lfs'
import { configureMergeDriver } from '../../core/sharing/git/merge-driver'
import { finishGitMerge } from '../../core/sharing/git/pull/finish-merge'
import { mendPull } from '../../core/sharing/git/pull/mend-pull'
import { gitMergeView } from '../../core/sharing/git/pull/open-merge'
import { undoPull } from '../../core/sharing/git/pull/undo-pull'
import { incomingChanges, pulledChanges } from '../../core/sharing/git/pulled-changes'
import type { Repository } from '../../core/sharing/git/repository'
import { hidePasswords, setUpKeeper } from '../../core/sharing/git/sign-in'
import { headOf, incomingRange, syncStatus, topOf } from '../../core/sharing/git/sync-status'
import { SyncStopped } from '../../core/sharing/git/sync-stopped'
import { syncWorkspace } from '../../core/sharing/git/sync-workspace'
import type { GitQuestion } from '../../core/sharing/model/git-question'
import type {
  IncomingSummary,
  LfsView,
  MergeFilePicks,
  SyncResult,
  SyncView,
} from '../../core/sharing/model/git-sync'
import type { App } from '../app'
import { FETCH_MS, fetchInBackground } from './background-fetch'
import { createGitHost, type GitHost } from './git-host'

const WAIT_POLL_MS = 1000

const INITIAL: SyncView = {
  question: null,
  step: null,
  status: null,
  last: null,
  fetchProblem: null,
  merge: null,
  incoming: [],
}

/** A Sync under way. */
interface Run {
  step: SyncView['step']
  /** Starts although the agent is in the middle of a request. */
  skipWait: boolean
}

/** Where only recordings wait for a yes, everything but a Sync goes on. */
const isOff = ({ question }: Pick<SyncView, 'question'>): boolean =>
  question?.demands.some(({ kind }) => kind !== 'recordings') ?? false

const failed = (message: string): SyncResult => ({ ok: false, kind: 'failed', large: [], message })

/** Keeps what the page shows of git, and runs Syncs: one at a time for each Workspace. */
class GitSyncer {
  private view = INITIAL
  /** By the Workspace's folder: one goes on when another Workspace is opened. */
  private readonly runs = new Map<string, { run: Run; result: Promise<SyncResult> }>()
  /** Finishing and undoing merges. */
  private readonly merges = createChain()
  private timer: NodeJS.Timeout | undefined
  private driver: Promise<void> = Promise.resolve()
  private fetching: ReturnType<typeof fetchInBackground> | null = null
  private counted = { last: 0, shown: 0 }
  private readonly feed = lastAnswer<FeedLine[]>()
  private readonly feedSinceCount = lastAnswer<FeedLine[]>()
  private readonly waiting = lastAnswer<IncomingSummary[]>()

  constructor(private readonly host: GitHost) {}

  current(): SyncView {
    return this.view
  }

  /** Git does nothing here before the researcher has said yes. */
  isOff(): boolean {
    return isOff(this.view)
  }

  /** Starts anew for the Workspace that is open now, or was just shared. */
  async opened(): Promise<void> {
    this.close()
    const root = this.host.root()
    const step = (root !== null && this.runs.get(root)?.run.step) || null
    this.update(root, { ...INITIAL, step })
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
    await this.refresh()
    const at = await this.host.repository().catch(() => null)
    if (!at) return false
    if (this.runs.has(at.root) || this.isOff()) return true
    await this.merges.run(() => this.mend(at))
    const fetching = fetchInBackground(at)
    this.fetching = fetching
    const fetchProblem = await fetching.result
    if (!fetching.isEnded()) this.update(at.root, { fetchProblem })
    await this.refresh()
    return true
  }

  /** Puts right what a pull left that was cut short, before anybody works with it. */
  private async mend(repo: Repository): Promise<void> {
    if (this.runs.has(repo.root)) return
    await topOf(repo)
      .then(mendPull)
      .catch(() => undefined) // the next Sync says why
  }

  /** Counts again what waits on either side. */
  async refresh(): Promise<void> {
    const count = ++this.counted.last
    const root = this.host.root()
    const at = await this.host.repository().catch(() => null)
    const question = await this.question(at !== null).catch(() => null)
    if (!at && !this.view.status && !question && !this.view.question) return
    const here = isOff({ question }) ? null : at
    const status = here && (await syncStatus(here).catch(() => null))
    const merge = here && status?.merging ? await gitMergeView(here).catch(() => null) : null
    const range = here && (await incomingRange(here).catch(() => null))
    const incoming = here && range ? await this.incoming(here, range).catch(() => []) : []
    // Counts that took longer than later ones are old.
    if (count < this.counted.shown) return
    this.counted.shown = count
    this.update(root, { question, status, merge, incoming })
  }

  /**
   * What teammates changed, from the commits that were pulled. The page asks all day; what a pull
   * brings is counted, so git is asked once after each count.
   */
  changes(): Promise<FeedLine[]> {
    const key = `${this.host.root()}\0${this.counted.shown}`
    return this.feedSinceCount(key, () => this.changesNow()).catch(() => [])
  }

  private async changesNow(): Promise<FeedLine[]> {
    const at = await this.host.repository()
    const head = at && !this.isOff() && (await headOf(at))
    return head ? this.feed(`${at.root}\0${head}`, () => pulledChanges(at)) : []
  }

  private async incoming(repo: Repository, range: string[]): Promise<IncomingSummary[]> {
    const { code, out } = await repo.git(['rev-parse', ...range])
    if (code !== 0) return []
    return this.waiting(`${repo.root}\0${out}`, () => incomingChanges(repo, range))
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
      this.update(root, { step })
    }
    this.update(root, { last: null })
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
    await this.refresh()
    this.runs.delete(root)
    this.update(root, { step: null, last: result, ...(result.ok && { fetchProblem: null }) })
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
        this.update(at.root, { last: null })
      } finally {
        await this.refresh()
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
    await this.refresh()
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

  /** Also where a drive syncs the folder: terminals have git there. */
  private async question(syncs: boolean): Promise<GitQuestion | null> {
    const folder = await this.host.folder()
    const question = folder && (await this.host.guard.question(folder))
    return syncs || isOff({ question }) ? question : null
  }

  /** The researcher has read the question and said yes; it may be another one by now. */
  async allow(id: string): Promise<void> {
    const question = await this.question(true)
    if (question?.id === id) await this.host.guard.allow(question)
    await this.refresh()
    if (!this.isOff()) void this.fetch()
  }

  /** Only what is known of the open Workspace is shown. */
  private update(root: string | null, patch: Partial<SyncView>): void {
    if (root !== this.host.root()) return
    this.view = { ...this.view, ...patch }
    this.host.send(this.view)
  }
}

const syncers = new WeakMap<App, GitSyncer>()

/** The app's one syncer. */
export function syncerOf(app: App): GitSyncer {
  const syncer = syncers.get(app) ?? new GitSyncer(createGitHost(app))
  syncers.set(app, syncer)
  return syncer
}
