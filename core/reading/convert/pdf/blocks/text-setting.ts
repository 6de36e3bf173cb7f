import { paragraphGaps } from '../line-spacing'
import type { PrintedLine } from '../printed-lines'
import { paragraphIndent } from '../tight-paragraphs'
import { withRowsAsLines } from '../told/row-lines'
import type { AreJoined } from '../unspaced-lines'
import { isLarge } from './pdf-block'

/** How a text is set, by which its paragraphs are told apart. */
export interface Setting {
  bodySize: number
  /** From which gap on a paragraph begins, and from which behind the end of a sentence. */
  widest: number
  behindSentence: number
  /** Of the full lines. */
  width: number
  /** How far paragraphs begin further in; 0 where they don't. */
  indent: number
  areJoined: AreJoined
}

export function settingOf(
  lines: readonly PrintedLine[],
  bodySize: number,
  areJoined: AreJoined,
): Setting {
  const withRows = withRowsAsLines(lines)
  const [widest, behindSentence] = paragraphGaps(withRows)
  const width = textWidth(withRows, bodySize)
  return { bodySize, widest, behindSentence, width, indent: paragraphIndent(lines), areJoined }
}

/** Of all lines: so many are wider than the text, as addresses don't part. */
const TOO_WIDE = 0.05

/** How wide the full lines of ordinary text are. */
function textWidth(lines: readonly PrintedLine[], bodySize: number): number {
  const body = lines.filter((line) => !isLarge(line, bodySize))
  const widths = body.map(({ x, end }) => end - x).sort((a, b) => b - a)
  return widths[Math.floor(TOO_WIDE * widths.length)] ?? 0
}
