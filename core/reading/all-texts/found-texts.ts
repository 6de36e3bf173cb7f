import { DATASET_LIMITS } from '../limits'
import type { PlacedTexts } from '../model/placed-texts'

/** Soft hyphens and the like, which nobody sees within a word. */
const UNSEEN = /[\u00ad\u200b-\u200f\u2060\ufeff]/g

/** Reads a file that lies within the one being read. */
export type AddFile = (name: string, bytes: Uint8Array) => Promise<void>

/** What is found in one file and in the files within it, each text of a place once. */
export class FoundTexts {
  private readonly places = new Map<string, Set<string>>()
  private readonly authors = new Set<string>()

  /** An archive within an archive has no more room than its own. */
  constructor(private readonly unpacked = { bytes: 0 }) {}

  add(place: string, text: string): void {
    const lines = this.places.get(place) ?? new Set()
    for (const line of text.replace(UNSEEN, '').split(/[\r\n]+/))
      if (/[\p{L}\p{N}]/u.test(line)) lines.add(line.trim())
    if (lines.size > 0) this.places.set(place, lines)
  }

  /** Signed as the records of a Workspace are, so that a researcher's name can be told. */
  addAuthor(place: string, written: string): void {
    const name = written.trim()
    if (!name) return
    this.authors.add(name)
    this.add(place, `author: ${name}`)
  }

  /** Unpacks what an archive holds, as long as there is room. */
  unpack(entry: { unpack(most: number): Uint8Array }): Uint8Array {
    const room = DATASET_LIMITS.bytes - this.unpacked.bytes
    try {
      const bytes = entry.unpack(room)
      this.unpacked.bytes += bytes.length
      return bytes
    } catch (problem) {
      // The next one would fill it as well, and take as long.
      if (problem instanceof RangeError) this.unpacked.bytes = DATASET_LIMITS.bytes
      throw problem
    }
  }

  /** What a file within this one holds. If that is damaged, the rest of this one isn't. */
  async addWithin(name: string, read: (inner: FoundTexts) => Promise<void>): Promise<void> {
    const inner = new FoundTexts(this.unpacked)
    await read(inner).catch(() => {})
    for (const { place, lines } of inner.list())
      for (const line of lines) this.add(name ? `${place} of ${name}` : place, line)
  }

  list(): PlacedTexts[] {
    return [...this.places].map(([place, lines]) => ({
      place,
      lines: [...lines].map((line) => this.signed(line)),
    }))
  }

  /** Excel begins a comment with `Ann Lee:`. */
  private signed(line: string): string {
    const name = line.endsWith(':') ? line.slice(0, -1) : ''
    return this.authors.has(name) ? `author: ${name}` : line
  }
}
