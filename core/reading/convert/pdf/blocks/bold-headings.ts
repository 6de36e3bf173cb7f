import { LONGEST_HEADING } from '../../markdown-text'
import { type PrintedLine, ROW_END } from '../printed-lines'
import { roomOfNext } from '../words/asian-words'
import { gapBelow } from './line-spacing'
import { isOutsideCells } from './paragraph-indent'
import { BEGINS_WITH_BULLET, isLarge } from './pdf-block'

/** In letters, or of the text's width: what stands below a table's title, a name or a question is shorter. */
const TEXT = 40
const WIDE = 0.7
/** Of the gap below it. */
const WIDER = 1.25
const MOST_LINES = 2
/** Of the bold lines: in a form or a talk, some have a few words below them. */
const MOSTLY = 0.75

/** Sentences, questions and what somebody says at a time are none. */
const NO_HEADING = /[.:;,…?!]$|\d:\d\d/
const BEGINNING = /^[^\p{L}]*[\p{Lu}\p{Lo}]/u

interface BoldText {
  text: string
  lines: readonly PrintedLine[]
  next: PrintedLine
  /** Whether there is room above it. */
  isApart: boolean
}

/**
 * Lines hardly larger than the text that everybody takes for headings: they are bold, with room above them and text
 * below. Where one comes again or others can't be headings, all are names, questions or labels; one alone may sign a
 * letter.
 */
export function boldHeadings(
  lines: readonly PrintedLine[],
  gaps: { widest: number; width: number; bodySize: number },
): ReadonlySet<PrintedLine> {
  const texts = boldTexts(lines, gaps.widest).filter(
    ({ lines }) => !isLarge(lines[0]!, gaps.bodySize),
  )
  const headings = new Set<PrintedLine>()
  if (comeAgain(texts)) return headings
  const isHeading = ({ text, lines, next, isApart }: BoldText) =>
    isApart &&
    lines.length <= MOST_LINES &&
    text.length < LONGEST_HEADING &&
    BEGINNING.test(text) &&
    !BEGINS_WITH_BULLET.test(text) &&
    !NO_HEADING.test(text) &&
    !goesOnBelow(lines.at(-1)!, next, gaps.widest) &&
    (headings.has(next) || isText(next, gaps.width))
  let [found, behind] = [0, 0]
  for (const [at, text] of [...texts].reverse().entries()) {
    if (!isHeading(text)) continue
    for (const line of text.lines) headings.add(line)
    found++
    // A title and "Contents" may stand above the first one.
    behind = at + 1
  }
  return found > 1 && found > MOSTLY * behind ? headings : new Set()
}

/** At another place of a page, unlike its header. */
function comeAgain(texts: readonly BoldText[]): boolean {
  const places = new Map<string, number>()
  return texts.some(({ text, lines: [line] }) => {
    const place = Math.round(line!.y)
    const isElsewhere = (places.get(text) ?? place) !== place
    places.set(text, place)
    return isElsewhere
  })
}

/** The bold beginning of a paragraph: the next word had no room beside it. */
const goesOnBelow = (line: PrintedLine, next: PrintedLine, widest: number): boolean =>
  isBelow(line, next, widest) && line.end + roomOfNext(line, next, 0) > line.edge!

function boldTexts(all: readonly PrintedLine[], widest: number): BoldText[] {
  const texts: BoldText[] = []
  for (let at = 0; at < all.length; at++) {
    const [first, above] = [all[at]!, all[at - 1]]
    if (!first.isBold) continue
    const lines = [first]
    while (
      all[at + 1]?.isBold &&
      !isSmaller(all[at]!, all[at + 1]!) &&
      isBelow(all[at]!, all[at + 1]!, widest)
    )
      lines.push(all[++at]!)
    const next = all[at + 1]
    if (next?.page !== first.page || !lines.every((line) => !line.told && isOutsideCells(line)))
      continue
    const isApart =
      !above ||
      isSmaller(above, first) ||
      !isBelow(above, first, widest) ||
      above.y - first.y > WIDER * (all[at]!.y - next.y)
    texts.push({ text: lines.map(({ text }) => text).join(' '), lines, next, isApart })
  }
  return texts
}

const isBelow = (above: PrintedLine, line: PrintedLine, widest: number): boolean => {
  const gap = gapBelow(above, line)
  return above.page === line.page && gap > 0 && gap <= widest
}

/** Below a heading. */
const isSmaller = (above: PrintedLine, line: PrintedLine): boolean => above.size - line.size > 0.5

/** Also what somebody says beside a name, but no row of a table. */
const isText = (line: PrintedLine, width: number): boolean =>
  (line.text.length >= TEXT || line.end - line.x > WIDE * width) &&
  !ROW_END.test(line.text) &&
  (isOutsideCells(line) || /:$/.test(line.firstCell?.text ?? ''))
