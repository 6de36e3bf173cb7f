import { isWithin, movedPath } from '../../base/moved-path'
import type { HistoryMove } from '../model/history'
import type { Trashed } from './trashed'

/** A move; or something went to the Trash; or came back from there, to another place where that is given. */
export type TrailStep = HistoryMove | { gone: Trashed } | { back: Trashed; place: string | null }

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
  /** It went to the Trash, alone or in a folder: what has its name since is another. */
  private away: { thing: Trashed; path: string } | null = null

  constructor(
    public place: string,
    private readonly isMissing: boolean,
  ) {}

  /** While it is in the Trash: where the thing would be that went there. */
  get trashed(): string | null {
    return this.away?.path ?? null
  }

  follow(step: TrailStep): void {
    if ('gone' in step) this.leave(step.gone)
    else if (!('back' in step)) this.move(step)
    else if (this.away?.thing === step.back) {
      this.place = movedPath(this.place, { from: this.away.path, to: step.place ?? this.away.path })
      this.away = null
    }
  }

  private leave(thing: Trashed): void {
    const { path } = thing
    const other = this.others.at(-1)
    if (path === other) this.others.pop()
    else if (this.away || (other !== undefined && isWithin(other, path))) return
    else if (isWithin(path, this.place) && !(this.isMissing && path === this.place))
      this.away = { thing, path }
  }

  private move(move: HistoryMove): void {
    const { from, to } = move
    if (this.away) {
      if (from === this.away.path || !isWithin(from, this.away.path)) return
      this.away.path = movedPath(this.away.path, move)
      this.place = movedPath(this.place, move)
      return
    }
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
