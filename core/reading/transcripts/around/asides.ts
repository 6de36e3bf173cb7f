import type { TranscriptSegment } from '../../../sessions/model/transcript'
import { withAllColonsSaid, withOwnColons } from '../lines/said-colons'

/** Stand around a line that nobody says, such as a heading between two turns. Nobody writes these. */
const [OPEN, CLOSE] = ['\ue006', '\ue007']
const ASIDE = new RegExp(`(${OPEN}[^${CLOSE}]*${CLOSE})`)
const SIGNS = new RegExp(`[${OPEN}${CLOSE}]`, 'g')

/** A line that goes with the words above it until all lines have their speakers. */
export const asAside = (line: string): string =>
  line.trim() && `${OPEN}${withAllColonsSaid(line.trim().replace(/\s+/g, ' '))}${CLOSE}`

export const isAside = (line: string): boolean => line.startsWith(OPEN)

export const withPlainAsides = (text: string): string => withOwnColons(text.replace(SIGNS, ''))

/** Segments in which nobody says the lines that stand between what people say. */
export function withAsidesApart(
  segments: readonly TranscriptSegment[],
  timed: boolean,
): TranscriptSegment[] {
  if (!segments.some(({ text }) => ASIDE.test(text))) return [...segments]
  const parted = segments.flatMap((segment) => {
    const pieces = segment.speaker
      ? segment.text.split(ASIDE).filter((piece) => withPlainAsides(piece).trim())
      : [segment.text]
    return pieces.map((piece) => ({
      ...segment,
      speaker: piece.startsWith(OPEN) ? null : segment.speaker,
      text: withPlainAsides(piece).trim(),
    }))
  })
  return timed ? parted : parted.map((segment, at) => ({ ...segment, start: at, end: at + 1 }))
}
