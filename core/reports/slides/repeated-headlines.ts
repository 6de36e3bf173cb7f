import type { ReportPart } from '../model/report-model'
import { slideHead } from '../model/slide-layout'

/** Marks the Findings whose headline the section's heading says already, and outputs that share its words. */
export function markRepeats(parts: readonly ReportPart[]): ReportPart[] {
  const { head } = slideHead(parts)
  if (head === null) return [...parts]
  return parts.map((part) =>
    (part.kind === 'finding' && saysTheSame(head, part.headline)) ||
    (part.kind === 'output' && wordsOf(head) === wordsOf(part.title))
      ? { ...part, repeats: true }
      : part,
  )
}

const wordsOf = (text: string): string =>
  text
    .toLowerCase()
    .replace(/[\p{P}\s]+/gu, ' ')
    .trim()

const STOP_WORDS = new Set(
  'the and for but not are its with from that this than into they their what who how why all any one our was were has have can only more most also just'.split(
    ' ',
  ),
)

/** Words that carry the meaning; in scripts without spaces, a whole phrase. */
const contentWords = (text: string): Set<string> =>
  new Set(
    text
      .toLowerCase()
      .replace(/[*_`[\]]/g, '')
      .split(/[^\p{L}\p{M}\p{N}]+/u)
      .filter((word) => word.length > 2 && !STOP_WORDS.has(word)),
  )

/** “Nobody finds the export button” is no repeat of “Finding the export button”. */
const DENIES =
  /(?<!\p{L})(?:no|not|never|nobody|none|nothing|without|cannot|\p{L}+n['’]t)(?!\p{L})/iu

function saysTheSame(a: string, b: string): boolean {
  const [fewer, more] = [contentWords(a), contentWords(b)].sort((x, y) => x.size - y.size) as [
    Set<string>,
    Set<string>,
  ]
  const shared = [...fewer].filter((word) => more.has(word)).length
  if (DENIES.test(a) !== DENIES.test(b)) return false
  return fewer.size > 0 && shared >= 0.6 * fewer.size && shared >= 0.5 * more.size
}
