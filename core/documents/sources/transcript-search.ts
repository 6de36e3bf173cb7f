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

  /**
   * Where the quote stands, else the passage that was marked. Of several places
   * it is the one nearest to `share`, from 0 to 1 of the whole.
   */
  find(quote: string, passage: string, share: number): Span | null {
    const texts = [quote, passage].map(plain)
    const found = this.nearest(texts, share)
    if (found) return found
    const words = texts[0]!.split(' ')
    if (words.length < LONG_QUOTE) return null
    const [start, end] = [words.slice(0, ENOUGH_WORDS), words.slice(-ENOUGH_WORDS)]
    return this.nearest([start.join(' '), end.join(' ')], share)
  }

  /** Whole words first: “no” is no part of “know”, but Chinese and Japanese have no blanks. */
  private nearest(texts: string[], share: number): Span | null {
    for (const isWhole of [true, false])
      for (const text of texts) {
        const at = text ? this.nearestPlace(text, share * this.text.length, isWhole) : -1
        if (at >= 0) return [this.segmentAt(at), this.segmentAt(at + text.length - 1)]
      }
    return null
  }

  private nearestPlace(text: string, target: number, isWhole: boolean): number {
    const fits = (at: number) =>
      at < 0 ||
      !isWhole ||
      ((this.text[at - 1] ?? ' ') === ' ' && (this.text[at + text.length] ?? ' ') === ' ')
    let after = this.text.indexOf(text, target)
    while (!fits(after)) after = this.text.indexOf(text, after + 1)
    let before = target < 1 ? -1 : this.text.lastIndexOf(text, target - 1)
    while (!fits(before)) before = before === 0 ? -1 : this.text.lastIndexOf(text, before - 1)
    const isBefore = before >= 0 && (after < 0 || target - before <= after - target)
    return isBefore ? before : after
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
