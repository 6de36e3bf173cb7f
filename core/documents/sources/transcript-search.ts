import type { TranscriptSegment } from '../../sessions/model/transcript'

/** Words alone, so that case, punctuation and line breaks don't matter. */
const plain = (text: string): string =>
  text
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()

/** From so many words on, a quote is also known by its beginning and its end. */
const LONG_QUOTE = 12
const ENOUGH_WORDS = 6

/** First and last segment. */
export type Span = [TranscriptSegment, TranscriptSegment]

/** Finds quotes in a transcript, also where they run over several lines. */
export class TranscriptSearch {
  private readonly text: string
  /** Where each segment with words begins in the text. */
  private readonly starts: number[] = []
  private readonly spoken: TranscriptSegment[] = []

  constructor(segments: readonly TranscriptSegment[]) {
    const texts: string[] = []
    let length = 0
    for (const segment of segments) {
      const text = plain(segment.text)
      if (!text) continue
      texts.push(text)
      this.starts.push(length)
      this.spoken.push(segment)
      length += text.length + 1
    }
    this.text = texts.join(' ')
  }

  /** Where the first of these texts stands that can be found. */
  find(...quotes: string[]): Span | null {
    const texts = quotes.map(plain)
    const words = texts[0]?.split(' ') ?? []
    if (words.length >= LONG_QUOTE)
      texts.push(words.slice(0, ENOUGH_WORDS).join(' '), words.slice(-ENOUGH_WORDS).join(' '))
    for (const text of texts) {
      const at = text ? this.text.indexOf(text) : -1
      if (at >= 0) return [this.segmentAt(at), this.segmentAt(at + text.length - 1)]
    }
    return null
  }

  private segmentAt(offset: number): TranscriptSegment {
    let low = 0
    let high = this.starts.length - 1
    while (low < high) {
      const middle = Math.ceil((low + high) / 2)
      if (this.starts[middle]! <= offset) low = middle
      else high = middle - 1
    }
    return this.spoken[low]!
  }
}
