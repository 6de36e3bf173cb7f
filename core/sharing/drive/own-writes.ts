import type { History } from '../../kernel/model/history'

const OWN_MS = 24 * 60 * 60_000

interface Read {
  size: number
  writes: ReadonlySet<string>
}

/** Tells the versions that were written on this machine from those that a drive brought. */
export class OwnWrites {
  private read = new Map<string, Read>()

  constructor(private readonly history: History) {}

  /** Whatever its name then: a file written here may have been renamed since. */
  async has(hash: string): Promise<boolean> {
    const ids = await this.history.ids(Date.now() - OWN_MS).catch(() => [])
    const read = new Map<string, Read>()
    for (const id of ids) {
      // An agent's request and an hour of typing are one entry each, which grows all the while.
      const size = await this.history.sizeOf(id)
      const known = this.read.get(id)
      read.set(id, known?.size === size ? known : { size, writes: await this.writesOf(id) })
    }
    this.read = read
    return [...read.values()].some(({ writes }) => writes.has(hash))
  }

  /** Every version, as a drive's app may have been slower than the next save. */
  private async writesOf(id: string): Promise<Set<string>> {
    const entry = await this.history.entry(id).catch(() => null)
    if (!entry || entry.owner === 'teammate') return new Set()
    const events = await this.history.events(id).catch(() => [])
    return new Set(
      events.flatMap((event) =>
        'after' in event && event.after && !event.unmade ? [event.after] : [],
      ),
    )
  }
}
