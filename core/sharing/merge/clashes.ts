import type { MergeConflict, MergePick } from '../../kernel/model/team'
import { sha256 } from '../../system/hash'
import type { OneOf } from './one-of'

export type Picks = Readonly<Record<string, MergePick>>

/** What one side and the other made of something. */
interface Clash {
  label: string
  sides: readonly [first: string, second: string]
  prose: boolean
}

/**
 * Collects what both sides changed, and looks up what the researcher picked for it. A merge has a
 * first and a second side, the same on every machine: all below `mergeText` is written so.
 * `isSwapped` when the first is theirs.
 */
export class Clashes {
  readonly met: MergeConflict[] = []

  constructor(
    private readonly picks: Picks,
    readonly isSwapped = false,
    /** What a record can't carry together. */
    readonly onlyOne: OneOf = [],
  ) {}

  /** What stands while nobody picked: ours. */
  readonly ours = <T>(first: T, second: T): T => (this.isSwapped ? second : first)

  get open(): number {
    return this.met.filter(({ key }) => !Object.hasOwn(this.picks, key)).length
  }

  /**
   * The parts tell this clash from others. Its key stays the same as long as they and both sides
   * do, whatever else the file holds, so that a pick can be kept and applied in a later merge.
   */
  add(parts: readonly string[], { label, sides, prose }: Clash): MergePick | undefined {
    const [ours, theirs] = this.isSwapped ? [sides[1], sides[0]] : sides
    const key = sha256([...parts, ours, theirs].join('\0')).slice(0, 16)
    this.met.push({ key, label, ours, theirs, prose })
    return Object.hasOwn(this.picks, key) ? this.picks[key] : undefined
  }
}
