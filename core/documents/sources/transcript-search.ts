import { TIME } from '../../reading/transcripts/clock-time'
import type { TranscriptSegment } from '../../sessions/model/transcript'

const TIMES = new RegExp(`#?${TIME}(?:-\\d+#)?`, 'g')
const BETWEEN_WORDS = /[^\p{L}\p{N}]+/gu

const words = (text: string): string => text.toLowerCase().replace(BETWEEN_WORDS, ' ').trim()

/**
 * Words alone, so that case, punctuation and line breaks don't matter. The times beside them are in no
 * transcript's lines, but somebody may have said nothing else.
 */
const plain = (text: string): string => words(text.replace(TIMES, ' ')) || words(text)

/** From so many words on, a quote is also known by its beginning and its end. */
const LONG_QUOTE = 12
const ENOUGH_WORDS = 6

/** First and last segment. */
export type SegmentRange = [TranscriptSegment, TranscriptSegment]

/**
 * Finds quotes in a transcript, also where they run over several lines. In the Document that they are
 * from, whoever speaks stands before the words: so they are looked for with the names first.
 */
export class TranscriptSearch {
  private readonly lines: [withNames: SpokenLines, words: SpokenLines]

  constructor(segments: readonly TranscriptSegment[]) {
    this.lines = [
      new SpokenLines(segments, ({ speaker, text }) => `${speaker ?? ''} ${text}`),
      new SpokenLines(segments, ({ text }) => text),
    ]
  }

  /**
   * Where the quote stands, else the passage that was marked. Of several places
   * it is the one nearest to `share`, from 0 to 1 of the whole.
   */
  find(quote: string, passage: string, share: number): SegmentRange | null {
    const texts = [quote, passage].map(plain)
    const found = this.nearest(texts, share) ?? this.lines[1].within(texts[1]!, share)
    if (found) return found
    const quoted = texts[0]!.split(' ')
    if (quoted.length < LONG_QUOTE) return null
    const [start, end] = [quoted.slice(0, ENOUGH_WORDS), quoted.slice(-ENOUGH_WORDS)]
    return this.nearest([start.join(' '), end.join(' ')], share)
  }

  /** Whole words first: “no” is no part of “know”, but Chinese and Japanese have no blanks. */
  private nearest(texts: string[], share: number): SegmentRange | null {
    for (const isWhole of [true, false])
      for (const text of texts)
        for (const lines of this.lines) {
          const found = text && lines.nearest(text, share, isWhole)
          if (found) return found
        }
    return null
  }
}

/** All that was said, as one text that knows its lines. */
class SpokenLines {
  private readonly text: string
  /** Where each segment with words begins in the text. */
  private readonly starts: number[] = []
  private readonly spoken: TranscriptSegment[] = []
  private readonly texts: string[] = []

  constructor(
    segments: readonly TranscriptSegment[],
    textOf: (segment: TranscriptSegment) => string,
  ) {
    let length = 0
    for (const segment of segments) {
      const text = plain(textOf(segment))
      if (!text) continue
      this.texts.push(text)
      this.starts.push(length)
      this.spoken.push(segment)
      length += text.length + 1
    }
    this.text = this.texts.join(' ')
  }

  /** The line that is most of a passage: a table's row has its number and codes, too. */
  within(passage: string, share: number): SegmentRange | null {
    const target = share * this.text.length
    let [found, least] = [-1, Number.POSITIVE_INFINITY]
    for (const [at, text] of this.texts.entries()) {
      const away = Math.abs(this.starts[at]! - target)
      const isMost = 2 * text.length > passage.length
      if (isMost && away < least && ` ${passage} `.includes(` ${text} `))
        [found, least] = [at, away]
    }
    const line = this.spoken[found]
    return line ? [line, line] : null
  }

  nearest(text: string, share: number, isWhole: boolean): SegmentRange | null {
    const at = this.nearestPlace(text, share * this.text.length, isWhole)
    return at < 0 ? null : [this.segmentAt(at), this.segmentAt(at + text.length - 1)]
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

/**
 * How far through the words of a Document something stands, from 0 to 1: its marks, times and addresses
 * take room that a transcript's lines don't.
 */
export function shareOfWords(markdown: string): (offset: number) => number {
  const starts: number[] = []
  const before: number[] = []
  let length = 0
  const spoken = markdown.replace(TIMES, (time) => ' '.repeat(time.length))
  for (const { index, 0: word } of spoken.matchAll(/[\p{L}\p{N}]+/gu)) {
    starts.push(index)
    before.push(length)
    length += word.length + 1
  }
  return (offset) => {
    const at = starts.findLastIndex((start) => start <= offset)
    return length > 0 ? (before[at] ?? 0) / length : 0
  }
}
