import type { MergeConflict, MergePick } from '../../kernel/model/team'
import { sha256 } from '../../system/hash'

export type Picks = Readonly<Record<string, MergePick>>

/** Collects what both sides changed, and looks up what the researcher picked for it. */
export class Clashes {
  readonly met: MergeConflict[] = []

  constructor(private readonly picks: Picks) {}

  get open(): number {
    return this.met.filter(({ key }) => !Object.hasOwn(this.picks, key)).length
  }

  /**
   * The parts tell this clash from others. Its key stays the same as long as
   * they do, so that a pick can be kept and applied in a later merge.
   */
  add(parts: readonly string[], clash: Omit<MergeConflict, 'key'>): MergePick | undefined {
    const key = sha256(parts.join('\0')).slice(0, 16)
    this.met.push({ key, ...clash })
    return Object.hasOwn(this.picks, key) ? this.picks[key] : undefined
  }
}
