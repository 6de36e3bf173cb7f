import { hasLabel } from '../../../questionnaire-lines'
import { LONGEST_HEADING } from '../../markdown-text'
import { NOTE_SIZE } from '../across-pages'
import { type PrintedLine, ROW_END } from '../printed-lines'
import { roomOfNext } from '../words/asian-words'
import { beginsFootnote } from './footnotes'
import { gapBelow } from './line-spacing'
import { isElsewhere } from './page-tops'
import { endsEarly, isOutsideCells } from './paragraph-indent'
import { BEGINS_WITH_BULLET, isLarge } from './pdf-block'
import type { Setting } from './text-setting'

/** In letters, or of the text's width: what stands below a table's title, a name or a question is shorter. */
const TEXT = 40
const WIDE = 0.7
/** Of the gap below it. */
const WIDER = 1.25
const MOST_LINES = 2
/** Of the bold lines: in a form or a talk, some have a few words below them. */
const MOSTLY = 0.75

/** Than the text: nobody signs in larger letters. */
const LARGER = 1.1

/** Sentences, questions and what somebody says at a time are none. */
const NO_HEADING = /[.:;,…?!]$|\d:\d\d/
const BEGINNING = /^[^\p{L}]*[\p{Lu}\p{Lo}]/u

interface BoldText {
  text: string
  lines: readonly PrintedLine[]
  /** What stands below, maybe on the next page, and the line after that. */
  next: PrintedLine
  second: PrintedLine | undefined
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
  gaps: Pick<Setting, 'running' | 'widest' | 'width' | 'bodySize'>,
): ReadonlySet<PrintedLine> {
  const all = boldTexts(lines, gaps)
  const isLargeText = ({ lines: [line] }: BoldText) => isLarge(line!, gaps.bodySize)
  const texts = all.filter((text) => !isLargeText(text))
  const headings = new Set<PrintedLine>()
  if (comeAgain(all, isLargeText)) return headings
  const isHeading = ({ text, lines, next, second, isApart }: BoldText) =>
    isApart &&
    lines.length <= MOST_LINES &&
    text.length < LONGEST_HEADING &&
    BEGINNING.test(text) &&
    !BEGINS_WITH_BULLET.test(text) &&
    !NO_HEADING.test(text) &&
    !goesOnBelow(lines.at(-1)!, next, gaps) &&
    (headings.has(next) || isText(next, second, gaps.width))
  let [found, behind] = [0, 0]
  for (const [at, text] of [...texts].reverse().entries()) {
    if (!isHeading(text)) continue
    for (const line of text.lines) headings.add(line)
    found++
    // A title and "Contents" may stand above the first one.
    behind = at + 1
  }
  const isLarger = [...headings].some(({ size }) => size > LARGER * gaps.bodySize)
  if (found < (isLarger ? 1 : 2) || found <= MOSTLY * behind) return new Set()
  // Below one that comes again, a few words may stand.
  const known = new Set([...headings].map(({ text }) => text))
  for (const { text, lines, isApart } of texts)
    if (isApart && known.has(text)) headings.add(lines[0]!)
  return headings
}

/** "2. Costs", "Search is strict" or four words: no names. */
const TITLE = /(?:\S+ ){3}|\s\p{Ll}{4}/u
/** Of the others: a chapter may have a short title, too. */
const MOST_OTHERS = 0.25

/**
 * At another place of a page, unlike its header. In a report, "Recommendation" may stand once below each finding, but
 * no other word does: several that come again are people, also where everybody speaks once in each chapter.
 */
function comeAgain(texts: readonly BoldText[], isLarge: (text: BoldText) => boolean): boolean {
  const places = new Map<string, Set<number>>()
  const counts = new Map<string, number>()
  for (const { text, lines } of texts) {
    places.set(text, (places.get(text) ?? new Set()).add(Math.round(lines[0]!.y)))
    counts.set(text, (counts.get(text) ?? 0) + 1)
  }
  const beginsChapter = (each: BoldText) =>
    !NO_HEADING.test(each.text) &&
    (isLarge(each) ||
      (counts.get(each.text) === 1 && (hasLabel(each.text) || TITLE.test(each.text))))
  const others = texts.filter((each) => !isLarge(each) && !beginsChapter(each))
  const again = others.find(({ text }) => places.get(text)!.size > 1)?.text
  if (again === undefined) return false
  const titles = texts.filter((each) => each.text === again || beginsChapter(each))
  return (
    others.filter(({ text }) => text !== again).length > MOST_OTHERS * others.length ||
    titles.some(({ text }, at) => text === again && titles[at - 1]?.text === again)
  )
}

/** The bold beginning of a paragraph: the next word had no room beside it. */
const goesOnBelow = (
  line: PrintedLine,
  next: PrintedLine,
  { widest, width }: Pick<Setting, 'widest' | 'width'>,
): boolean =>
  (isElsewhere(line, next) || isBelow(line, next, widest)) &&
  // What a page has beside its heading may stand in columns of its own.
  line.end + roomOfNext(line, next, 0) > Math.max(line.edge!, line.left! + WIDE * width)

/** At a page's or column's end, footnotes, footer and header stand between a heading and its text. */
function placeBelow(
  all: readonly PrintedLine[],
  at: number,
  running: ReadonlySet<PrintedLine>,
): number {
  const { size } = all[at]!
  let place = at + 1
  let isInNotes = false
  for (; place < all.length; place++) {
    const line = all[place]!
    isInNotes = line.size < NOTE_SIZE * size && (isInNotes || beginsFootnote(line))
    if (!isInNotes && !running.has(line)) break
  }
  return all[place] && isElsewhere(all[at]!, all[place]!) ? place : at + 1
}

/** The header of a table that goes on in the next column: the number of a heading may stand apart, too. */
const hasCells = ({ firstCell }: PrintedLine): boolean => /\p{L}{2}/u.test(firstCell?.text ?? '')

function boldTexts(
  all: readonly PrintedLine[],
  { running, widest }: Pick<Setting, 'running' | 'widest'>,
): BoldText[] {
  const texts: BoldText[] = []
  for (let at = 0; at < all.length; at++) {
    const [first, above] = [all[at]!, all[at - 1]]
    if (!first.isBold || running.has(first)) continue
    const lines = [first]
    while (
      all[at + 1]?.isBold &&
      !isSmaller(all[at]!, all[at + 1]!) &&
      isBelow(all[at]!, all[at + 1]!, widest)
    )
      lines.push(all[++at]!)
    const below = placeBelow(all, at, running)
    const next = all[below]
    if (!next || !lines.every((line) => !line.told && isOutsideCells(line) && !hasCells(line)))
      continue
    const isApart =
      !above ||
      isSmaller(above, first) ||
      !isBelow(above, first, widest) ||
      (!isElsewhere(first, next) && above.y - first.y > WIDER * (all[at]!.y - next.y))
    const text = lines.map(({ text }) => text).join(' ')
    texts.push({ ...{ text, lines, next, second: all[below + 1] }, isApart })
  }
  return texts
}

const isBelow = (above: PrintedLine, line: PrintedLine, widest: number): boolean => {
  const gap = gapBelow(above, line)
  return above.page === line.page && gap > 0 && gap <= widest
}

/** Below a heading. */
const isSmaller = (above: PrintedLine, line: PrintedLine): boolean => above.size - line.size > 0.5

/** Also what somebody says beside or below a name, but no row of a table: that ends in a figure, with room behind it. */
const isText = (line: PrintedLine, next: PrintedLine | undefined, width: number): boolean => {
  const isRow = ROW_END.test(line.text) && (line.isRow || !next || endsEarly(line, next))
  const isLong = line.text.length >= TEXT || line.end - line.x > WIDE * width
  const isName = /:$/.test(line.text) && next !== undefined && next.x > line.x + line.size
  return (
    ((isLong && !isRow) || (isName && isText(next, undefined, width))) &&
    (isOutsideCells(line) || /:$/.test(line.firstCell?.text ?? ''))
  )
}
