import { leftOutLine } from '../model/part-texts'
import type { QuotePart, ReportPart } from '../model/report-model'
import { BODY_GAP, BODY_PT, BODY_W, HEAD_GAP, SLIDE, SPLIT_GAP } from '../model/slide-geometry'
import { slideDensity, slideHead, slideSplit } from '../model/slide-layout'
import { headHeight } from '../model/text-estimates'
import { quoteHeight } from './quote-height'

/** Beside a Finding, however short they are. */
const SPLIT_QUOTES = 3
/** Quotes may be set a little smaller before one is left out. */
const QUOTE_SHRINK = 0.9
/** Of the quotes' type to the slide's. */
export const SPLIT_QUOTE = 1.1

/** Quotes that find no room beside their Finding are left out and told; gives them by section. */
export function fitQuotes(
  sections: readonly ReportPart[][],
  problems: string[],
): { sections: ReportPart[][]; leftOut: Map<number, QuotePart[]> } {
  const leftOut = new Map<number, QuotePart[]>()
  const fitted = sections.map((parts, index) => {
    const skipped = quotesWithoutRoom(parts)
    if (skipped.length === 0) return parts
    leftOut.set(index, skipped)
    problems.push(leftOutLine(index, skipped))
    return parts.filter((part) => part.kind !== 'quote' || !skipped.includes(part))
  })
  return { sections: fitted, leftOut }
}

function quotesWithoutRoom(parts: readonly ReportPart[]): QuotePart[] {
  const { head, body } = slideHead(parts)
  const split = slideSplit(body)
  if (!split) return []
  const notePt = BODY_PT[slideDensity(parts)] * QUOTE_SHRINK
  const width = (BODY_W - SPLIT_GAP) / 2
  let room = SLIDE.bottom - SLIDE.top - (head === null ? 0 : headHeight(head) + HEAD_GAP)
  let kept = 0
  return split.quotes.filter((quote) => {
    const pt = notePt * (quote.quote ? SPLIT_QUOTE : 1)
    const height = quoteHeight(quote, { pt, width }) + (kept > 0 ? BODY_GAP.normal : 0)
    if (kept === SPLIT_QUOTES || height > room) return true
    room -= height
    kept++
    return false
  })
}
