/** The same numbers for the same seed. */
export class Random {
  constructor(private state: number) {}

  /** From 0 up to 1. */
  next(): number {
    this.state = (this.state + 0x6d2b79f5) | 0
    let mixed = Math.imul(this.state ^ (this.state >>> 15), 1 | this.state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
  }

  below(end: number): number {
    return Math.floor(this.next() * end)
  }

  pick<T>(items: readonly T[]): T {
    return items[this.below(items.length)]!
  }
}

export const WORDS =
  'price trust month card phone help wait call form team shop bank train early never mostly again alone nobody friend office paper screen search button letter number answer doctor school'.split(
    ' ',
  )

/** What somebody might say; nobody else says the same. */
export const anyWords = (random: Random): string =>
  Array.from({ length: 7 }, () => random.pick(WORDS)).join(' ')
