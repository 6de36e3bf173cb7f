import type { SeenFile } from './conflict-host'

/**
 * How long files are waited for. A drive brings Ben's copy of the plan, the plan, and what is said of
 * both in any order, so that a file may turn out to be a copy only when the rest is there.
 */
export class DriveTime {
  /** Since when a file may be one, not counting while this Mac sleeps. */
  private readonly waiting = new Map<string, number>()
  /** Copies that had their time: given it anew at each look, they would never be merged. */
  private readonly over = new Set<string>()
  /** Copies that came so long before their file that they counted as files of their own. */
  private readonly first = new Set<string>()

  constructor(private readonly waitMs: number) {}

  /** Those that may turn out to be copies. */
  get files(): string[] {
    return [...this.waiting.keys()]
  }

  /** For how many milliseconds more the drive may bring the rest. */
  left(path: string): number {
    if (this.over.has(path)) return 0
    const since = this.waiting.get(path)
    return since === undefined ? this.waitMs : since + this.waitMs - performance.now()
  }

  /** It is too early to tell what a file is: so long, it is waited for. */
  wait(path: string, left: number): void {
    if (!this.waiting.has(path)) this.waiting.set(path, performance.now() + left - this.waitMs)
  }

  known(path: string, isCopy: boolean, left: number): void {
    this.waiting.delete(path)
    if (isCopy && left <= 0) this.over.add(path)
  }

  /** Its file came only now. */
  cameFirst(path: string): boolean {
    return this.first.has(path)
  }

  noteFirst(path: string): void {
    this.first.add(path)
  }

  /** Ben wrote on in the plan or in its copy: the drive may be about to bring more. */
  beginAnew(changed: readonly SeenFile[], originalOf: (copy: string) => string | undefined): void {
    for (const copy of this.over) {
      const original = originalOf(copy)
      if (!original || changed.some(({ path }) => path === copy || path === original))
        this.over.delete(copy)
    }
  }

  forget(path: string): void {
    this.waiting.delete(path)
    this.first.delete(path)
  }
}
