import { textChanges } from '../../base/text-changes'

/**
 * A quote from words that were corrected since. One that isn't there, or could be in two places, or from
 * which only a part of a correction would come, stays as it is.
 */
export function correctedQuote(quote: string, before: string, after: string): string {
  const from = before.indexOf(quote)
  const to = from + quote.length
  if (!quote || from < 0 || from !== before.lastIndexOf(quote)) return quote
  const changes = textChanges(before, after).filter((each) => each.to > from && each.from < to)
  if (changes.some((each) => each.from < from || each.to > to)) return quote
  const corrected = changes.reduceRight(
    (text, each) =>
      text.slice(0, each.from - from) +
      after.slice(each.start, each.end) +
      text.slice(each.to - from),
    quote,
  )
  return corrected.trim() || quote
}
