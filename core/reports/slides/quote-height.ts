import { quoteWords, untranslated } from '../model/part-texts'
import type { QuotePart } from '../model/report-model'
import { lineHeight, wrappedLines } from '../model/text-estimates'

/** Of who said it, and of what was said where a translation is shown. */
export const QUOTE_SMALL_PT = 11.5

/** Its words stand beside the opening mark; a Note has none. */
export const quoteIndent = ({ quote }: QuotePart): number => (quote ? 0.62 : 0)

/** `pt` of its words, `small` of what stands below them; `lines` counts those. */
export function quoteHeight(
  quote: QuotePart,
  {
    pt,
    small = QUOTE_SMALL_PT,
    width,
    lines = wrappedLines,
  }: { pt: number; small?: number; width: number; lines?: typeof wrappedLines },
): number {
  const room = width - quoteIndent(quote)
  const words = lines(quoteWords(quote), pt, room) * lineHeight(pt) * 1.03
  const said = untranslated(quote)
  const below = said ? lines(said, small, room) * lineHeight(small) + 0.06 : 0
  return words + below + 0.1 + lineHeight(small)
}
