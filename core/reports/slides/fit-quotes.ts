import { leftOutLine, quoteWords, untranslated } from '../model/part-texts'
import type { QuotePart, ReportPart } from '../model/report-model'
import { BODY_W, headHeight, lineHeight, linesFor, SLIDE, SPLIT_GAP } from '../model/slide-geometry'
import { slideDensity, slideHead, slideSplit } from '../model/slide-layout'
import { BODY_GAP, BODY_PT, HEAD_GAP } from './slide-sizes'

/** Beside a Finding, however short they are. */
const SPLIT_QUOTES = 3
/** Quotes may be set a little smaller before one is left out. */
const QUOTE_SHRINK = 0.9
/** Of the quotes' type to the slide's. */
export const SPLIT_QUOTE = 1.1

/** Who said it, and what was said where a translation is shown. */
export const QUOTE_SMALL_PT = 11.5
/** Its words stand beside the opening mark; a Note has none. */
export const quoteIndent = ({ quote }: QuotePart): number => (quote ? 0.62 : 0)

export interface QuoteHeights {
  words: number
  /** What was said, under its translation. */
  original: number
  who: number
  text: number
}

export function quoteHeights(
  quote: QuotePart,
  { pt, small, width }: { pt: number; small: number; width: number },
): QuoteHeights {
  const room = width - quoteIndent(quote)
  const words = linesFor(quoteWords(quote), pt, room) * lineHeight(pt) * 1.03
  const said = untranslated(quote)
  const original = said ? linesFor(said, small, room) * lineHeight(small) + 0.06 : 0
  const who = lineHeight(small)
  return { words, original, who, text: words + original + 0.1 + who }
}

export const quoteHeight = (quote: QuotePart, pt: number, width: number): number =>
  quoteHeights(quote, {
    pt: quote.quote ? pt : pt / SPLIT_QUOTE,
    small: QUOTE_SMALL_PT,
    width,
  }).text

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
  const pt = BODY_PT[slideDensity(parts)] * SPLIT_QUOTE * QUOTE_SHRINK
  const width = (BODY_W - SPLIT_GAP) / 2
  let room = SLIDE.bottom - SLIDE.top - (head === null ? 0 : headHeight(head) + HEAD_GAP)
  let kept = 0
  return split.quotes.filter((quote) => {
    const height = quoteHeight(quote, pt, width) + (kept > 0 ? BODY_GAP.normal : 0)
    if (kept === SPLIT_QUOTES || height > room) return true
    room -= height
    kept++
    return false
  })
}
