import { AsyncLocalStorage } from 'node:async_hooks'
import { setTimeout as wait } from 'node:timers/promises'
import { createChain } from '../../base/chain'
import { inGroups } from '../../base/in-groups'
import { basename, comparePlain } from '../../base/text'
import { filesBelow } from '../../kernel/file-tree'
import { isTakenInside } from '../../kernel/inside'
import { createListeners } from '../../kernel/listeners'
import { WorkspacePathError } from '../../kernel/model/errors'
import type { ConflictCopy, MergePick } from '../../kernel/model/team'
import { studyOf } from '../../records/model/paths'
import type { ConflictHost, SeenFile } from './conflict-host'
import { CopyFinder } from './copy-finder'
import { CopyTable } from './copy-table'
import { EarlyCopies } from './early-copies'
import { clearAway } from './left-behind'
import { CopyMerger, othersWait, SOON_MS } from './merge-copy'
import { SeenVersions } from './seen-versions'

const DAY_MS = 24 * 60 * 60_000

/**
 * Has the copies that a drive keeps when two machines change one file merged into their originals;
 * what only a person can decide is offered.
 */
export class ConflictCopies {
  private readonly seen: SeenVersions
  private readonly merger: CopyMerger
  private readonly tracked: CopyTable
  private readonly finder: CopyFinder
  private readonly early: EarlyCopies
  private readonly closing = new AbortController()
  private readonly changes = createListeners<[]>()
  private readonly queue = createChain()
  // A merge is an entry of its own in the History, also when whoever asks is in the middle of one.
  private readonly detached = AsyncLocalStorage.snapshot()
  /** Looks under way that may merge copies: what comes meanwhile may belong to those. */
  private merging = 0
  /** When texts of files that are long gone were last cleared away. */
  private clearedAt = 0

  constructor(private readonly host: ConflictHost) {
    this.seen = new SeenVersions(host.stateDir, (hashes) => host.origins.lastHad(hashes))
    this.merger = new CopyMerger(host, this.seen)
    this.tracked = new CopyTable(this.merger, () => {
      void this.queued(() => this.lookAt(this.tracked.takeDue(), true))
    })
    this.early = new EarlyCopies(host, this.seen)
    const { seen, tracked, early } = this
    this.finder = new CopyFinder(host, seen, tracked, early, this.closing.signal)
  }

  async look(files: SeenFile[]): Promise<void> {
    const isMerge = this.mayMerge(files)
    if (isMerge) this.merging++
    try {
      await this.queued(() => this.lookAt(files, false))
      while (isMerge && this.tracked.anySoon && !this.closing.signal.aborted) await wait(SOON_MS)
    } finally {
      if (isMerge) this.merging--
    }
  }

  /** Whether copies may be merged once these are looked at. */
  mayMerge(files: readonly SeenFile[]): boolean {
    return this.host.auto && (this.merging > 0 || this.finder.concerns(files))
  }

  async list(): Promise<ConflictCopy[]> {
    await this.queue.idle()
    const copies = this.tracked.all().sort((a, b) => comparePlain(a.path, b.path))
    const views = await inGroups(copies, (copy) => this.merger.offered(copy).catch(() => null))
    return views.filter(
      (each) => each !== null && (each.conflicts.length > 0 || each.declined || each.doubtful),
    ) as ConflictCopy[]
  }

  /** Gives the copy as it is left; null once it is merged. */
  resolve(
    copy: string,
    resolutions: Record<string, MergePick>,
    merge?: boolean,
  ): Promise<ConflictCopy | null> {
    return this.queued(async () => {
      const found = this.tracked.get(copy)
      if (!found)
        throw new WorkspacePathError(`No conflict copy ${copy}: it was merged or removed.`)
      await this.merger.pick(copy, resolutions)
      const isMerged = await this.attempt(copy, merge)
      this.changes.tell()
      return isMerged ? null : this.merger.view(found)
    })
  }

  discard(copy: string): Promise<void> {
    return this.settle(copy, async () => {
      const { history, remove, root } = this.host
      const label = `Delete conflict copy ${basename(copy)}`
      await history
        .action({ actor: 'you', label }, () => remove(copy, { keep: true }))
        .catch(async (problem) => {
          // Another machine merged or deleted it at the same moment.
          if (await isTakenInside(root, copy)) throw problem
        })
      this.tracked.forget(copy)
      await this.merger.forgetPicks(copy)
    })
  }

  /** It is a file of somebody's own. */
  keep(copy: string): Promise<void> {
    return this.settle(copy, async () => {
      this.tracked.forget(copy)
      await this.finder.keepAsFile(copy)
    })
  }

  onChange(listener: () => void): () => void {
    return this.changes.add(listener)
  }

  idle(): Promise<void> {
    return this.queue.idle()
  }

  close(): void {
    this.closing.abort()
    this.tracked.close()
    this.changes.clear()
  }

  private queued<T>(work: () => Promise<T>): Promise<T> {
    return this.detached(() => this.queue.run(work))
  }

  private settle(copy: string, work: () => Promise<void>): Promise<void> {
    return this.queued(async () => {
      if (!this.tracked.has(copy)) return
      await work()
      this.changes.tell()
    })
  }

  private async lookAt(files: readonly SeenFile[], isAgain: boolean): Promise<void> {
    if (this.closing.signal.aborted) return
    const { copies, isGone } = await this.finder.look(files, isAgain)
    for (const copy of copies) {
      if (this.closing.signal.aborted) return
      // Another program may hold the file, and nothing tells when it lets go.
      await this.attempt(copy).catch(() => this.tracked.lookAgain(copy, othersWait(this.host)))
    }
    if (isGone || copies.size > 0) this.changes.tell()
    await this.clearAwayDaily()
  }

  /** Merges a copy when it may be, and gives whether it was. */
  private async attempt(copy: string, asked?: boolean): Promise<boolean> {
    const found = this.tracked.get(copy)!
    const done = await this.merger.attempt(found, asked)
    if (done === true) {
      await this.early.noteTaken(copy, this.merger.lastText(copy)!)
      const study = studyOf(copy)
      if (study && study !== studyOf(found.original)) await clearAway(this.host.root, study)
    }
    this.tracked.tried(copy, done)
    return done === true
  }

  private async clearAwayDaily(): Promise<void> {
    const now = Date.now()
    if (now - this.clearedAt < DAY_MS) return
    this.clearedAt = now
    // A drive may be away for a moment.
    await filesBelow(this.host.root)
      .then((there) => this.seen.clearAway(there))
      .catch(() => undefined)
  }
}
