import { gapBelow } from '../blocks/line-spacing'
import { endsEarly } from '../blocks/paragraph-indent'
import type { PrintedLine } from '../printed-lines'

/** Of the text's size: between two lines of one part, no less is left free by an empty one. */
const EMPTY_LINE = 1.95
/** Of the usual gap: everybody sees that much. */
const SEEN = 1.25

/**
 * From which gap on a part that the file tells of has several paragraphs: an empty line may stand within it. Boxes are
 * narrower than the text around them, so that their lines don't tell how widely that is set.
 */
export function widestToldGap(lines: readonly PrintedLine[], widest: number): number {
  const gaps = lines.flatMap((line, at) => {
    const above = lines[at - 1]
    const isNext = line.told && !line.told.cell && above?.told?.id === line.told.id
    return isNext && above.page === line.page && !endsEarly(above, line)
      ? gapBelow(above, line)
      : []
  })
  const usual = gaps.sort((a, b) => a - b)[Math.floor(gaps.length / 2)] ?? 0
  return Math.max(EMPTY_LINE, widest, SEEN * usual)
}
