import type { PrintedLine } from '../printed-lines'

/** Of the larger text size: a wider gap between two lines begins a paragraph. */
const WIDE_GAP = 1.6
/** No text is set as widely as that, but for Urdu, whose words begin high above their end, and high fonts of Hindi. */
const WIDEST = 3.5
const WIDEST_OF_ALL = 5
export const URDU = /[ٹڈڑںےۓ]/
/** Fewer full lines may as well be paragraphs. */
const ENOUGH = 3
/** Of the text's width: a line that leaves no more free goes on in the next one. */
const FREE = 0.1

/** In letters: the items of a list are shorter. */
const TEXT = 40

/** The mark of a footnote stands behind a sentence. */
const WITHIN = /[\p{L}\p{M}\p{Nd},،]$/u
/** Many languages have neither these nor capitals. */
const SMALL = /^[\p{Ll}\p{Lo}]/u

const goesOnSurely = (line: PrintedLine, next: PrintedLine): boolean =>
  SMALL.test(next.text) &&
  WITHIN.test(line.text.slice(-2)) &&
  line.size === next.size &&
  line.cell === undefined &&
  !line.isInCell

export const gapBelow = (line: PrintedLine, next: PrintedLine): number =>
  (line.y - next.y) / Math.max(line.size, next.size)

const middleOf = (gaps: readonly number[]): number =>
  gaps.toSorted((a, b) => a - b)[Math.floor(gaps.length / 2)] ?? Number.POSITIVE_INFINITY

/** Of the gaps within sentences: fewer tell only what is usual. */
const MANY = 3
/** Of the usual gap. */
const HIGHEST = 1.4
/** Thai and its like have no sign at a sentence's end. */
const UNENDED = /[\p{Script=Thai}\p{Script=Lao}]/u

/** Of the usual gap: behind the end of a sentence, everybody sees that much, and nearly half a line in any text. */
const SEEN = 1.25
const SEEN_FURTHER = 0.4

/**
 * From which gap on a paragraph begins, and from which behind the end of a sentence. Theses and transcripts are set
 * with one and a half lines' space, or two, and most of Japanese is: the gaps below full lines tell, as the last line
 * of a paragraph seldom is one.
 */
export function paragraphGaps(
  lines: readonly PrintedLine[],
): readonly [widest: number, behindSentence: number, areKnown: boolean] {
  const left = lines.reduce((least, { x }) => Math.min(least, x), Number.POSITIVE_INFINITY)
  const right = lines.reduce((most, { end }) => Math.max(most, end), 0)
  // Each column of a page has full lines; a cell's don't reach as far as the text around it.
  const isFull = ({ end, isInCell, ...line }: PrintedLine) => {
    const edge = isInCell ? right : (line.edge ?? right)
    return end > edge - FREE * (edge - (isInCell ? left : (line.left ?? left)))
  }
  const most = lines.some(({ text }) => URDU.test(text)) ? WIDEST_OF_ALL : WIDEST
  const gaps: number[] = []
  const within: number[] = []
  const surely: number[] = []
  /** A table may be wider than the text, of which no line is full then. */
  const besideWider: number[] = []
  for (const [at, line] of lines.entries()) {
    const next = lines[at + 1]
    if (next?.page !== line.page || line.told?.cell || next.told?.cell) continue
    const gap = gapBelow(line, next)
    if (gap <= 0 || gap > WIDEST_OF_ALL) continue
    if (!isFull(line)) {
      if (line.text.length > TEXT && goesOnSurely(line, next)) besideWider.push(gap)
      continue
    }
    if (gap <= most) gaps.push(gap)
    if (!goesOnSurely(line, next)) continue
    within.push(gap)
    if (!UNENDED.test(line.text.slice(-1))) surely.push(gap)
  }
  if (gaps.length < ENOUGH) {
    const least = Math.min(...surely, ...besideWider)
    const widest = least <= WIDEST_OF_ALL ? Math.max(WIDE_GAP, SEEN * least) : WIDE_GAP
    return [widest, widest, false]
  }
  // Where most paragraphs have one line, those that go on tell more.
  const usual = Math.min(middleOf(gaps), middleOf(within))
  // Signs of another font may make many lines higher, as figures do in Arabic.
  const high = surely.sort((a, b) => b - a)[Math.floor(surely.length / 10)] ?? 0
  const least = surely.length >= MANY && high < HIGHEST * usual ? 1.01 * high : 0
  const widest = Math.max(WIDE_GAP, 1.2 * usual, least)
  return [widest, Math.max(least, Math.min(widest, SEEN * usual, usual + SEEN_FURTHER)), true]
}
