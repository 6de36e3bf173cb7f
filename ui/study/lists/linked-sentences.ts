/*
 * Turns three lists of recordings into at most three sentences, in a fixed order: linked from
 * here, on another Mac, missing.
 */
import type { LinkedRecordings } from '../../../core/sessions/model/linked-recordings'

/** What to know about recordings that lie outside the Workspace; empty when there are none. */
export function linkedSentences({ here, elsewhere, missing }: LinkedRecordings): string {
  const [h, e, m] = [here.length, elsewhere.length, missing.length]
  const sentences: string[] = []
  if (h === 1)
    sentences.push(
      "One recording in this Workspace is linked from this Mac, so teammates can't play it.",
    )
  if (h > 1)
    sentences.push(
      `${h} recordings in this Workspace are linked from this Mac, so teammates can't play them.`,
    )
  if (e > 0) {
    // The noun is left out when the sentence before has already named it: with h = 3 and e = 1
    // this reads “One is on another Mac”, with h = 0 and e = 2 “2 recordings in this Workspace are
    // on another Mac”.
    const which = h > 0 ? '' : ` recording${e === 1 ? '' : 's'} in this Workspace`
    sentences.push(
      e === 1
        ? `One${which} is on another Mac: whoever has it can copy it in.`
        : `${e}${which} are on another Mac: whoever has them can copy them in.`,
    )
  }
  if (m === 1)
    sentences.push(
      'One recording linked from this Mac is missing: put it back where it was, or import it again.',
    )
  if (m > 1)
    sentences.push(
      `${m} recordings linked from this Mac are missing: put them back where they were, or import them again.`,
    )
  return sentences.join(' ')
}
