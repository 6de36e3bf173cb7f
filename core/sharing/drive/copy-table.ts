import { isInside } from '../../kernel/workspace-path'
import { sha256 } from '../../system/hash'
import type { SeenFile } from './conflict-host'
import { BROUGHT_MS, type CopyMerger, SOON_MS, type TrackedCopy } from './merge-copy'

/** The copies that wait to be merged or decided on, and when each is looked at again. */
export class CopyTable {
  private readonly copies = new Map<string, TrackedCopy>()
  private readonly timers = new Map<string, NodeJS.Timeout>()
  /** What copies held that Ben merged or deleted: one that is back with that was asked for. */
  private readonly gone = new Map<string, string>()
  /** Those of which Ben's Mac says in a moment what he wrote over, and since when. */
  private readonly soon = new Map<string, number>()
  /** Those whose time for another look has come. */
  private readonly due = new Set<string>()

  constructor(
    private readonly merger: CopyMerger,
    private readonly onDue: () => void,
  ) {}

  get(path: string): TrackedCopy | undefined {
    return this.copies.get(path)
  }

  has(path: string): boolean {
    return this.copies.has(path)
  }

  all(): TrackedCopy[] {
    return [...this.copies.values()]
  }

  /** `text` is what it holds now. */
  track(
    path: string,
    copy: Omit<TrackedCopy, 'path' | 'since' | 'cameBack'>,
    now: number,
    text: string,
  ) {
    const { since = now, cameBack } = this.copies.get(path) ?? {}
    const isBack = this.gone.get(path) === sha256(text)
    this.copies.set(path, { ...copy, path, since, cameBack: cameBack ?? isBack })
    this.gone.delete(path)
  }

  forget(path: string): void {
    clearTimeout(this.timers.get(path))
    this.timers.delete(path)
    this.copies.delete(path)
    this.soon.delete(path)
    this.merger.forget(path)
  }

  /** Others took away a file or folder: whether there were copies in it. */
  forgetUnder(path: string): boolean {
    const copies = [...this.copies.keys()].filter((copy) => isInside(path, copy))
    for (const copy of copies) {
      const text = this.merger.lastText(copy)
      if (text !== undefined) this.gone.set(copy, sha256(text))
      this.forget(copy)
    }
    return copies.length > 0
  }

  /** Also what isn't known as a copy yet. */
  lookAgain(path: string, wait: number): void {
    clearTimeout(this.timers.get(path))
    this.timers.set(path, setTimeout(() => this.isDue(path), wait).unref())
  }

  /** They are looked at together, or a slow Mac would never catch up. */
  takeDue(): SeenFile[] {
    const files = [...this.due].map((path) => ({ path }))
    this.due.clear()
    return files
  }

  private isDue(path: string): void {
    const isTold = this.due.size > 0
    this.due.add(path)
    if (!isTold) this.onDue()
  }

  /** A try to merge ended so: done, never, or after how many milliseconds the next comes. */
  tried(path: string, done: boolean | number): void {
    if (done === true) this.forget(path)
    else if (done) this.lookAgain(path, done)
    if (typeof done !== 'number' || done > SOON_MS) this.soon.delete(path)
    else if (!this.soon.has(path)) this.soon.set(path, performance.now())
  }

  /** A moment has an end, also for a copy that another program holds. */
  get anySoon(): boolean {
    const oldest = performance.now() - BROUGHT_MS
    return [...this.soon.values()].some((since) => since > oldest)
  }

  close(): void {
    for (const timer of this.timers.values()) clearTimeout(timer)
  }
}
