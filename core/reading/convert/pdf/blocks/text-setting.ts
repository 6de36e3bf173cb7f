import { runningLines } from '../across-pages'
import type { PrintedLine } from '../printed-lines'
import { withRowsAsLines } from '../told/row-lines'
import { widestToldGap } from '../told/told-gap'
import type { AreJoined } from '../words/unspaced-lines'
import { boldHeadings } from './bold-headings'
import { paragraphGaps } from './line-spacing'
import { type ItemSetting, itemSetting } from './list-items'
import { paragraphIndent } from './paragraph-indent'
import { isLarge } from './pdf-block'

/** How a text is set, by which its paragraphs are told apart. */
export interface Setting {
  bodySize: number
  /** Headers, footers and the pages' numbers. */
  running: ReadonlySet<PrintedLine>
  /** From which gap on a paragraph begins, and from which behind the end of a sentence. */
  widest: number
  behindSentence: number
  /** Whether there are enough lines to tell. */
  areGapsKnown: boolean
  /** The same for what the file tells of. */
  widestTold: number
  /** The size of the largest heading that it tells of below a title. */
  toldHeading: number
  /** Those of the text's own size. */
  boldHeadings: ReadonlySet<PrintedLine>
  /** Of the full lines. */
  width: number
  /** How far paragraphs begin further in; 0 where they don't. */
  indent: number
  items: ItemSetting
  areJoined: AreJoined
}

export function settingOf(
  lines: readonly PrintedLine[],
  bodySize: number,
  areJoined: AreJoined,
): Setting {
  const withRows = withRowsAsLines(lines)
  const [widest, behindSentence, areGapsKnown] = paragraphGaps(withRows)
  const width = textWidth(withRows, bodySize)
  const headings = lines.filter(({ told }) => told?.level === 2)
  const running = runningLines(lines)
  const toldHeading = headings.reduce((most, { size }) => Math.max(most, size), 0)
  return {
    ...{ bodySize, running, widest, behindSentence, areGapsKnown, width, areJoined },
    widestTold: widestToldGap(lines, widest),
    toldHeading: toldHeading || Number.POSITIVE_INFINITY,
    boldHeadings: boldHeadings(lines, { running, widest: behindSentence, width, bodySize }),
    indent: paragraphIndent(lines),
    items: itemSetting(lines),
  }
}

/** Of all lines: so many are wider than the text, as addresses don't part. */
const TOO_WIDE = 0.05

/** How wide the full lines of ordinary text are. */
function textWidth(lines: readonly PrintedLine[], bodySize: number): number {
  const body = lines.filter((line) => !isLarge(line, bodySize))
  const widths = body.map(({ x, end }) => end - x).sort((a, b) => b - a)
  return widths[Math.floor(TOO_WIDE * widths.length)] ?? 0
}
