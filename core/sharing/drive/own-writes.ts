import type { History } from '../../kernel/model/history'

const OWN_MS = 24 * 60 * 60_000

interface Read {
  size: number
  writes: ReadonlySet<string>
  /** What stood there before is back: its words may be anybody's. */
  isUndo: boolean
}

/** Tells the versions that were written on this machine from those that a drive brought. */
export class OwnWrites {
  private read = new Map<string, Read>()

  constructor(private readonly history: History) {}

  /** Whatever its name then: a file written here may have been renamed since. */
  async has(hash: string): Promise<boolean> {
    return (await this.all()).some(({ writes }) => writes.has(hash))
  }

  /** Whether its words are the researcher's: when Ana takes back a merge, Ben's copy is still by him. */
  async areMine(hash: string): Promise<boolean> {
    return (await this.all()).some(({ writes, isUndo }) => !isUndo && writes.has(hash))
  }

  private async all(): Promise<Read[]> {
    const ids = await this.history.ids(Date.now() - OWN_MS).catch(() => [])
    const read = new Map<string, Read>()
    for (const id of ids) {
      // An agent's request and an hour of typing are one entry each, which grows all the while.
      const size = await this.history.sizeOf(id)
      const known = this.read.get(id)
      read.set(id, known?.size === size ? known : { size, ...(await this.readEntry(id)) })
    }
    this.read = read
    return [...read.values()]
  }

  /** Every version, as a drive's app may have been slower than the next save. */
  private async readEntry(id: string): Promise<Omit<Read, 'size'>> {
    const entry = await this.history.entry(id).catch(() => null)
    const isUndo = entry?.undoes !== undefined
    if (!entry || entry.owner === 'teammate') return { writes: new Set(), isUndo }
    const events = await this.history.events(id).catch(() => [])
    const writes = events.flatMap((event) =>
      'after' in event && event.after && !event.unmade ? [event.after] : [],
    )
    return { writes: new Set(writes), isUndo }
  }
}
