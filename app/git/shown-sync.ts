import { lastAnswer } from '../../core/base/last-answer'
import type { FeedLine } from '../../core/kernel/model/team'
import { gitMergeView } from '../../core/sharing/git/pull/open-merge'
import { incomingChanges, pulledChanges } from '../../core/sharing/git/pulled-changes'
import type { Repository } from '../../core/sharing/git/repository'
import { headOf, incomingRange, syncStatus } from '../../core/sharing/git/sync-status'
import type { GitQuestion } from '../../core/sharing/model/git-question'
import type { IncomingSummary, SyncView } from '../../core/sharing/model/git-sync'
import type { GitHost } from './git-host'

const INITIAL: SyncView = {
  question: null,
  step: null,
  status: null,
  last: null,
  fetchProblem: null,
  merge: null,
  incoming: [],
}

/** Where only recordings wait for a yes, everything but a Sync goes on. */
const isOff = ({ question }: Pick<SyncView, 'question'>): boolean =>
  question?.demands.some(({ kind }) => kind !== 'recordings') ?? false

/** What the page shows of git in the open Workspace. */
export class ShownSync {
  private view = INITIAL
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

  /** Another Workspace is open; `step` is that of its Sync under way. */
  begin(root: string | null, step: SyncView['step']): void {
    this.update(root, { ...INITIAL, step })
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

  /** Also where a drive syncs the folder: terminals have git there. */
  async question(syncs: boolean): Promise<GitQuestion | null> {
    const folder = await this.host.folder()
    const question = folder && (await this.host.guard.question(folder))
    return syncs || isOff({ question }) ? question : null
  }

  /** Only what is known of the open Workspace is shown. */
  update(root: string | null, patch: Partial<SyncView>): void {
    if (root !== this.host.root()) return
    this.view = { ...this.view, ...patch }
    this.host.send(this.view)
  }
}
