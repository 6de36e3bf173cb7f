import { comparePlain } from '../../base/text'
import type { Note } from '../../records/model/records'
import { shortHash } from '../../system/hash'

const sortedOnce = (texts: readonly string[]): string[] => [...new Set(texts)].sort(comparePlain)

/**
 * Stands for what a Session's Notes say. Stored summaries carry it, and the
 * agent records what `quillmoor summary` prints, so its form never changes.
 */
export const notesHash = (notes: readonly Note[]): string =>
  shortHash(
    JSON.stringify(
      [...notes]
        .sort((a, b) => comparePlain(a.id, b.id))
        .map(({ id, anchor, text, quote, tags, questions }) => [
          id,
          anchor,
          text,
          quote,
          sortedOnce(tags),
          sortedOnce(questions),
        ]),
    ),
  )
