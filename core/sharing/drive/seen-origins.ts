import type { Said } from '../merge/origins'
import { lineOf, shortOf } from './origin-lines'

/** So many times later than anything else is told, whoever wrote a text will have said so. */
const LATER = 40

/**
 * What this machine only saw: a text took the place of another. Where Ben's agent has no hooks, nobody
 * says what it wrote over; but his drive wouldn't have put it over Ana's text if it didn't come from that.
 */
export class SeenOrigins {
  private seen: readonly Said[] = []
  private untold: readonly Said[] = []
  /** Lines that turned out wrong. They may stand in the file already. */
  private readonly wrong = new Set<string>()
  private timer: NodeJS.Timeout | undefined

  constructor(
    private readonly toldAfterMs: number,
    private readonly tell: () => void,
  ) {}

  get all(): readonly Said[] {
    return this.seen
  }

  add(hash: string, before: string): void {
    const said = { hash, from: [before], at: Date.now(), isSeen: true }
    this.seen = [...this.seen, said]
    this.wait([said])
  }

  /** Those are told later. */
  wait(said: readonly Said[]): void {
    this.untold = [...said, ...this.untold]
    if (this.untold.length === 0) return
    this.timer ??= setTimeout(
      () => {
        this.timer = undefined
        this.tell()
      },
      (LATER + 1) * this.toldAfterMs,
    ).unref()
  }

  /** What is to be told now; all of it before the app closes. */
  takeDue(isLast: boolean): readonly Said[] {
    const before = isLast ? Number.POSITIVE_INFINITY : Date.now() - LATER * this.toldAfterMs
    const due = this.untold.filter(({ at }) => at <= before)
    this.untold = this.untold.filter(({ at }) => at > before)
    this.wait([])
    return due
  }

  /**
   * Ana's text was put beside its file, so Ben's, which stands there now, doesn't come from hers.
   * `replaced` are the versions that hers may have been, `past` all that it came from. Gives whether
   * something else had been seen.
   */
  takeBack(replaced: readonly string[], past: ReadonlySet<string>): boolean {
    const isWrong = ({ hash, from }: Said) =>
      replaced.includes(shortOf(from[0]!)) && !past.has(shortOf(hash))
    const wrong = this.seen.filter(isWrong)
    for (const each of wrong) this.wrong.add(lineOf(each))
    this.seen = this.seen.filter((each) => !wrong.includes(each))
    this.untold = this.untold.filter((each) => !wrong.includes(each))
    return wrong.length > 0
  }

  /** A file without what turned out wrong. */
  corrected(text: string): string {
    if (this.wrong.size === 0) return text
    const lines = text.split('\n')
    return lines.filter((line) => !this.wrong.has(line)).join('\n')
  }

  close(): void {
    clearTimeout(this.timer)
  }
}
