import type { TranscriptSegment } from '../../../sessions/model/transcript'
import { withSpeaker } from '../lines/named-line'
import { segmentsWithoutTimes, withoutBlankRuns } from './drafts'

/** A short meeting has only the first of the times that stand every few minutes: nobody says it. */
const BEGINS = /^\P{L}?00:00:00\P{L}?$/u
/** Nobody says these, wherever they stand alone. */
const IN_BRACKETS = /^[[(]\d{1,2}(?::[0-5]\d){2}[\])]$/
/** The same where somebody takes a moment to begin, above the first turn. */
const BEGINS_SOON = /^[[(]?(?:00:)?00?:[0-5]\d[\])]?$/

/**
 * The same where no line has a time. In a part of a transcript, one line with a name is enough to tell that people
 * speak.
 */
export function untimedSegments(written: string[], isPart: boolean): TranscriptSegment[] {
  const first = written.findIndex((line) => withSpeaker(line).speaker)
  const lines = written.map((line, index) =>
    (index < first ? BEGINS_SOON : BEGINS).test(line) || IN_BRACKETS.test(line) ? '' : line,
  )
  const filled = lines.filter(Boolean)
  const spoken = filled.filter((line) => withSpeaker(line).speaker !== null).length
  const bySpeaker = spoken > 1 || (spoken === 1 && (isPart || filled.length === 1))
  const parts: { speaker: string | null; lines: string[] }[] = []
  let isNew = true
  for (const line of lines) {
    const { speaker, text } = bySpeaker ? withSpeaker(line) : { speaker: null, text: line }
    if (!line) isNew ||= !bySpeaker
    else if (isNew || speaker !== null) {
      parts.push({ speaker, lines: [text] })
      isNew = false
    } else parts.at(-1)!.lines.push(text)
  }
  return segmentsWithoutTimes(
    parts.map(({ speaker, lines: said }) => ({ speaker, text: withoutBlankRuns(said.join(' ')) })),
  )
}
