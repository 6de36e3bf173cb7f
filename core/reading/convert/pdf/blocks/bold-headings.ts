import { LONGEST_HEADING } from '../../markdown-text'
import { gapBelow } from '../line-spacing'
import { isOutsideCells } from '../paragraph-indent'
import { type PrintedLine, ROW_END } from '../printed-lines'

/** In letters, or of the text's width: what stands below a table's title, a name or a question is shorter. */
const TEXT = 40
const WIDE = 0.7
/** Of the gap below it. */
const WIDER = 1.25
const MOST_LINES = 2

/** Sentences, questions and what somebody says at a time are none. */
const NO_HEADING = /[.:;,…?!]$|\d:\d\d/
const BEGINNING = /^[^\p{L}]*[\p{Lu}\p{Lo}]/u

/** Bold lines with room above them. */
interface BoldText {
  text: string
  lines: readonly PrintedLine[]
  next: PrintedLine
}

/**
 * Lines hardly larger than the text that everybody takes for headings: they are bold, with room above them and text
 * below. Where most come again, they are the names of those who speak.
 */
export function boldHeadings(
  lines: readonly PrintedLine[],
  gaps: { widest: number; width: number },
): ReadonlySet<PrintedLine> {
  const texts = boldTexts(lines, gaps.widest)
  const places = new Map<string, Set<number>>()
  for (const { text, lines } of texts)
    places.set(text, (places.get(text) ?? new Set()).add(Math.round(lines[0]!.y)))
  const single = texts.filter(({ text }) => places.get(text)!.size === 1)
  const headings = new Set<PrintedLine>()
  if (single.length < texts.length / 2) return headings
  for (const { text, lines, next } of single.reverse()) {
    const isShort = lines.length <= MOST_LINES && text.length < LONGEST_HEADING
    if (!isShort || !BEGINNING.test(text) || NO_HEADING.test(text)) continue
    if (headings.has(next) || isText(next, gaps.width)) for (const line of lines) headings.add(line)
  }
  return headings
}

function boldTexts(all: readonly PrintedLine[], widest: number): BoldText[] {
  const texts: BoldText[] = []
  for (let at = 0; at < all.length; at++) {
    const [first, above] = [all[at]!, all[at - 1]]
    if (!first.isBold) continue
    const lines = [first]
    while (all[at + 1]?.isBold && isBelow(all[at]!, all[at + 1]!, widest)) lines.push(all[++at]!)
    const next = all[at + 1]
    if (next?.page !== first.page || !lines.every((line) => !line.told && isOutsideCells(line)))
      continue
    const isApart = !above || !isBelow(above, first, widest)
    if (isApart || above.y - first.y > WIDER * (all[at]!.y - next.y))
      texts.push({ text: lines.map(({ text }) => text).join(' '), lines, next })
  }
  return texts
}

const isBelow = (above: PrintedLine, line: PrintedLine, widest: number): boolean => {
  const gap = gapBelow(above, line)
  return above.page === line.page && gap > 0 && gap <= widest
}

/** Also what somebody says beside a name, but no row of a table. */
const isText = (line: PrintedLine, width: number): boolean =>
  (line.text.length >= TEXT || line.end - line.x > WIDE * width) &&
  !ROW_END.test(line.text) &&
  (isOutsideCells(line) || /:$/.test(line.firstCell?.text ?? ''))
