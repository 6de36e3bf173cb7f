import type { HistoryMove } from '../model/history'
import { isWithin, movedPath } from './entry-log'

/**
 * Where something gets to while it, or a folder above it, is renamed. `isMissing`
 * is for what was deleted: its place is in its folder, whoever took its name since.
 */
export class Trail {
  /** What took its name, or that of its folder, after those were gone. */
  private other: string | null = null

  constructor(
    public place: string,
    private readonly isMissing: boolean,
  ) {}

  follow(move: HistoryMove): void {
    const { from, to } = move
    if (from === this.other) this.other = null
    else if (this.other !== null && isWithin(this.other, from)) return
    else if (isWithin(from, this.place)) {
      if (this.isMissing && from === this.place) return
      this.place = movedPath(this.place, move)
      this.other &&= movedPath(this.other, move)
    } else if (isWithin(to, this.place)) this.other ??= to
  }
}
