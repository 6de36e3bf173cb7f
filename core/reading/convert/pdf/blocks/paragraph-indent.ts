import { hasLabel } from '../../../questionnaire-lines'
import type { PrintedLine } from '../printed-lines'
import { roomOfNext } from '../words/asian-words'
import { beginsFootnote } from './footnotes'
import { gapBelow } from './line-spacing'

/** Behind no capital, as in "J. Doe"; a footnote's mark may follow, and be a plain figure where the font has no other. */
const SENTENCE_END =
  /[\p{Ll}\p{Lo}\p{M}\p{N}%％][)\]”“"»«’」』）]*[.!?:…。！？：؟۔।]+[)”“"»«’」』）]*[¹²³⁴-⁹⁰]*$|\p{Lo}[.。]\d$/u
/** Looking for it in whole lines would take longer than all else. */
export const endsSentence = ({ text }: PrintedLine): boolean => SENTENCE_END.test(text.slice(-8))

export const BEGINNING = /^[^\p{L}]*[\p{Lu}\p{Lo}]|^\p{N}/u

/** Of the text's size: the first line of a paragraph stands so much further in. */
const LEAST_INDENTED = 0.8
const MOST_INDENTED = 4

export const isIndented = ({ x, left = x, size }: PrintedLine): boolean =>
  x - left > LEAST_INDENTED * size && x - left < MOST_INDENTED * size

export const isOutsideCells = ({ isInCell, cell }: PrintedLine): boolean =>
  !isInCell && cell === undefined

/** A word of wide letters takes more room than others. */
const WIDE_WORD = 1.2

/** Whether the next word had room before the edge: nobody ends a line there within a paragraph. */
export const endsEarly = (above: PrintedLine, line: PrintedLine, edge = above.edge!): boolean =>
  edge - above.end > WIDE_WORD * roomOfNext(above, line, 1) + line.size / 2

export const followsSentence = (above: PrintedLine, line: PrintedLine): boolean =>
  endsSentence(above) &&
  BEGINNING.test(line.text) &&
  isOutsideCells(above) &&
  // A short line above a table counts among its cells.
  line.cell === undefined

/** The first line of an item, with its bullet or number, stands further out; "%). Then" and "[8]." go on with a sentence. */
export const isItem = ({ text }: PrintedLine): boolean =>
  hasLabel(text) || /^(?![%)\]”»]|\[\d|\d+\)[.,;])[^\p{L}]{1,4} /u.test(text)

/** Of the text's size: a quote stands still further in. */
export const SAME = 0.2

export const indentOf = ({ x, left = x, size }: PrintedLine): number => (x - left) / size

/** Whether a line stands as far in as the first ones of paragraphs do. */
export const isAtIndent = (line: PrintedLine, indent: number): boolean =>
  indent > 0 && Math.abs(indentOf(line) - indent) < SAME

/** Thai and its like have no sign at a sentence's end; a quote's end or a footnote's mark may follow. */
export const UNENDED = /[\p{Script=Thai}\p{Script=Lao}][”"’»)]*[¹²³⁴-⁹⁰]*$/u

/** In letters: headings and captions are shorter. */
const TEXT = 40

/** Of the paragraphs that begin at the edge, as what people say beside their names does. */
const FEWEST = 0.3

/** Of the text's size. */
const HEADING = 1.1

/**
 * How far the first line of each paragraph stands further in, of its size, and 0 in a text that doesn't do so, or whose
 * paragraphs mostly begin at its edge. In a list of books, the other lines stand further in: those follow full lines.
 */
export function paragraphIndent(lines: readonly PrintedLine[]): number {
  const counts = new Map<number, { first: number; early: number; others: number }>()
  let atEdge = 0
  for (const [at, line] of lines.entries()) {
    const above = lines[at - 1]
    if (above?.page !== line.page || gapBelow(above, line) <= 0) continue
    // A heading's number makes no item of it.
    const isBelowItem = isItem(above) && above.size < HEADING * line.size
    if (!isOutsideCells(line) || isBelowItem || hasLabel(line.text) || beginsFootnote(line))
      continue
    const isEarly = endsEarly(above, line)
    const isFirst = followsSentence(above, line) || (UNENDED.test(above.text) && isEarly)
    const next = lines[at + 1]
    if (!isIndented(line)) {
      // No line of a narrow column is that long.
      const isText = line.text.length > TEXT || (next?.x === line.x && !endsEarly(line, next))
      if (isFirst && isEarly && !isIndented(above) && isText) atEdge++
      continue
    }
    const isAlone = next?.page === line.page && !isIndented(next)
    const fifths = Math.round(5 * indentOf(line))
    const count = counts.get(fifths) ?? { first: 0, early: 0, others: 0 }
    counts.set(fifths, count)
    if (isFirst && isAlone) {
      count.first++
      if (isEarly) count.early++
    }
    // The paragraph above may have had one line; a heading, or what stands in a table, ends early.
    else if (!isFirst && !isEarly && !isIndented(above) && !UNENDED.test(above.text)) count.others++
  }
  // What somebody says beside a name goes on further in, too, but below full lines.
  const [usual] = [...counts].sort(
    ([, one], [, other]) => other.early - one.early || other.first - one.first,
  )
  if (!usual || usual[1].first < usual[1].others || usual[1].first < FEWEST * atEdge) return 0
  return usual[0] / 5
}
