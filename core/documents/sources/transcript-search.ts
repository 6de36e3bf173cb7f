import { TIME } from '../../reading/transcripts/lines/clock-time'
import type { TranscriptSegment } from '../../sessions/model/transcript'

/** A chat has the day there, too. */
const DATE = String.raw`(?<!\d)\d{1,4}(?<sign>[./-])\d{1,2}\k<sign>\d{1,4}(?!\d)`
const TIMES = new RegExp(`#?${TIME}(?:-\\d+#)?|${DATE}`, 'g')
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
    const [named, words] = this.lines
    const isMost = (line: string) => 2 * line.length > texts[1]!.length
    const found =
      this.nearest(texts, share) ??
      named.within(texts[1]!, share, (_, speaker) => speaker !== null) ??
      words.within(texts[1]!, share, isMost)
    if (found) return found
    const quoted = texts.find(Boolean)?.split(' ') ?? []
    if (quoted.length < LONG_QUOTE) return null
    const [start, end] = [quoted.slice(0, ENOUGH_WORDS), quoted.slice(-ENOUGH_WORDS)]
    return this.nearest([start.join(' '), end.join(' ')], share)
  }

  /** The line that is as far through all that was said. */
  at(share: number): SegmentRange | null {
    return this.lines[0].at(share)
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

  /** The first line in a passage that has more around it: a table's row has its number and codes, too. */
  within(
    passage: string,
    share: number,
    counts: (line: string, speaker: string | null) => boolean,
  ): SegmentRange | null {
    const target = share * this.text.length
    const [found] = this.texts
      .map((text, at) => ({
        line: this.spoken[at]!,
        length: text.length,
        place: counts(text, this.spoken[at]!.speaker) ? ` ${passage} `.indexOf(` ${text} `) : -1,
        away: Math.abs(this.starts[at]! - target),
      }))
      .filter(({ place }) => place >= 0)
      .sort((a, b) => a.place - b.place || b.length - a.length || a.away - b.away)
    return found ? [found.line, found.line] : null
  }

  at(share: number): SegmentRange | null {
    const line = this.spoken.length > 0 && this.segmentAt(share * this.text.length)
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
