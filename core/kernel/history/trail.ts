import { isWithin, movedPath } from '../../base/moved-path'
import type { HistoryMove } from '../model/history'

/**
 * Where something gets to while it, or a folder above it, is renamed. `isMissing`
 * is for what was deleted: its place is in its folder, whoever took its name since.
 */
export class Trail {
  /**
   * What took its name, or that of its folder, after those were gone. One that was
   * deleted may come back once the next has left.
   */
  private others: string[] = []

  constructor(
    public place: string,
    private readonly isMissing: boolean,
  ) {}

  follow(move: HistoryMove): void {
    const { from, to } = move
    const other = this.others.at(-1)
    if (from === other) this.others.pop()
    else if (to === other) this.others.push(to)
    else if (other !== undefined && (isWithin(other, from) || isWithin(other, to))) return
    else if (isWithin(from, this.place)) {
      if (this.isMissing && from === this.place) return
      this.place = movedPath(this.place, move)
      this.others = this.others.map((each) => movedPath(each, move))
    } else if (isWithin(to, this.place)) this.others.push(to)
  }
}
