import type { Dimension, Note } from '../../../core/records/model/records'
import { withTag } from './tags'

/**
 * The tags last sent for each Note, until a reload brings them. Two keys
 * pressed quickly would else both start from the old tags, and the first tag
 * would be lost.
 */
export class SentTags {
  readonly #sent = new Map<string, { tags: string[]; saved: boolean }>()

  has(note: Pick<Note, 'id' | 'tags'>, tag: string): boolean {
    return (this.#sent.get(note.id)?.tags ?? note.tags).includes(tag)
  }

  /** The Note's tags, and with this one put on or taken off, which are now on their way. */
  toggle(
    note: Pick<Note, 'id' | 'tags'>,
    tag: string,
    dimensions: readonly Dimension[],
  ): { from: string[]; tags: string[] } {
    const from = this.#sent.get(note.id)?.tags ?? note.tags
    const tags = withTag(from, tag, dimensions)
    this.#sent.set(note.id, { tags, saved: false })
    return { from, tags }
  }

  /** What became of tags that `toggle` gave. */
  settle(id: string, tags: string[], saved: boolean): void {
    const last = this.#sent.get(id)
    if (last?.tags !== tags) return
    if (saved) last.saved = true
    else this.#sent.delete(id)
  }

  /** Newly loaded Notes hold what was saved. */
  loaded(): void {
    for (const [id, { saved }] of this.#sent) if (saved) this.#sent.delete(id)
  }
}
