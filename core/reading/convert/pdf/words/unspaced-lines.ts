import { boxText, hasLabel, listText } from '../../../questionnaire-lines'
import { gapBelow } from '../blocks/line-spacing'
import { CELL } from '../column-edges'
import type { PrintedLine } from '../printed-lines'
import { isUnspaced, isWordsEnd, roomOfFirst, WHOLE_WORDS } from './asian-words'

const BEGINS_WHOLE = /^[\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u
const OWN_LETTER = /(?!\p{Script=Latin})\p{L}/u
const SENTENCE_END = /(?:[。！？：」』）]|。\))[¹²³⁴-⁹⁰]*$/u

/** As Korean ends them, too. */
const ENDED = /[。！？：」』）.!?:][)”"]?$/
/** In letters: shorter ones are lists, or the questions of a form. */
const SHORTEST = 11
/** No word begins with these. */
const WITHIN = /^[ーッャュョァィゥェォっゃゅょぁぃぅぇぉ、。，．]/

/** LibreOffice may part it from its letter. */
const THAI_VOWEL = /^[ะ-ฺๅ็-๎]/

/** In the narrow cells of a table. */
const SHORTEST_IN_CELL = 4

/** Letters of Thai and its like are narrower. */
const shortest = ({ text, isInCell }: PrintedLine): number =>
  WITHIN.test(text)
    ? 0
    : isInCell
      ? SHORTEST_IN_CELL
      : WHOLE_WORDS.test(text.slice(0, 2))
        ? (2 / 3) * SHORTEST
        : SHORTEST

/** So many letters may be left free at a line's end, as no comma begins the next one. */
const MOST_FREE = 3.5
/** In a table of contents. */
const LEADER = /[.·…]{5} ?\d+$/
/** Behind a sentence's end or a whole word, less says that something else begins. */
const MOST_FREE_BEHIND = 1.04
/** But not in a paragraph that the file tells of. */
const MOST_FREE_WITHIN = 2
/** Lists may end earlier than the text, and whether a Korean word is parted shows in its syllables. */
const MOST_IN_LIST = 1.5
const KOREAN = /^\p{Script=Hangul}{2}$/u
/** A full stop or comma may stand behind the edge, and ReportLab fills a line too far now and then. */
const BEYOND = 1.6
const ADDRESS_END = /[@/][!-~]+[、。，．]?$/

/** The cells of a table don't go on in each other, nor do its rows. */
const isInNextCell = (above: PrintedLine, line: PrintedLine): boolean =>
  (above.isInCell === true && above.column !== line.column) ||
  (above.cell !== undefined && above.cell > Math.max(above.x, line.x) + CELL * line.size)

const isOfPart = ({ told }: PrintedLine, other: PrintedLine['told']): boolean =>
  Boolean(told) && told!.id === other?.id

/** Whether a line left no room for the word that the next one begins with. */
function isFull(above: PrintedLine, line: PrintedLine): boolean {
  const free = above.edge! - above.end
  if (isInNextCell(above, line)) return false
  const isNew = line.beginsPart && !isOfPart(above, line.told)
  if (isNew && (SENTENCE_END.test(above.text) || isWordsEnd(above.text, line.text))) return false
  const isEnd = SENTENCE_END.test(above.text) || BEGINS_WHOLE.test(line.text)
  const most = isEnd
    ? isOfPart(above, line.told)
      ? MOST_FREE_WITHIN
      : MOST_FREE_BEHIND
    : MOST_FREE + (KOREAN.test(above.text.slice(-1) + line.text.slice(0, 1)) ? MOST_IN_LIST : 0)
  // A row of a table may go on far beyond the edge, and so may an address, which has no place to part.
  const beyond = above.isRow ? MOST_FREE_BEHIND : ADDRESS_END.test(above.text) ? LONG : BEYOND
  return free > -beyond * above.size && free < most * above.size + roomOfFirst(line)
}

/** Whether a line goes on in the next one without a blank between them. */
export type AreJoined = (above: PrintedLine, line: PrintedLine) => boolean

/** In languages with blanks between all words. */
export const neverJoined: AreJoined = () => false

/** In letters: the first line of a paragraph stands no further in, but the items of a list do. */
const MOST_INDENTED = 2.3

const indentOf = ({ x, left = x }: PrintedLine): number => x - left

/** The first line of a paragraph may stand further in than the others; the first one of an item stands further out. */
const beginsElsewhere = (above: PrintedLine, line: PrintedLine): boolean =>
  SENTENCE_END.test(above.text) &&
  ((indentOf(line) > (2 / 3) * line.size && indentOf(above) < line.size / 2) ||
    indentOf(above) - indentOf(line) > MOST_INDENTED * line.size)

/** Of the text's size: Chinese and Japanese may be set so widely, where their lines are too few to tell. */
const WIDE = 2.4
/** Neither a bullet nor a box. */
const BEGINNING = /^[\p{L}\p{M}\p{N}「『（“([]/u

/** Whether a sentence that has no blank there goes on at the top of the next page, or below a wide gap. */
export const goesOnAnyway = (
  above: PrintedLine,
  line: PrintedLine,
  areJoined: AreJoined,
  areGapsKnown = false,
): boolean =>
  (above.page !== line.page ||
    (!areGapsKnown &&
      gapBelow(above, line) < WIDE &&
      isUnspaced(above.text, line.text) &&
      !isWordsEnd(above.text, line.text))) &&
  BEGINNING.test(line.text) &&
  Math.abs(above.size - line.size) < 1 &&
  above.end - above.x >= shortest(line) * above.size &&
  !beginsElsewhere(above, line) &&
  !SENTENCE_END.test(above.text) &&
  !beginsItem(line) &&
  isFull(above, line) &&
  areJoined(above, line)

/** Whether a line had room for what stands in the next one, which thus begins anew. */
export const beginsAnew = (above: PrintedLine, line: PrintedLine): boolean =>
  isUnspaced(above.text, line.text) && !isFull(above, line)

/** What happened then, in field notes and minutes. In Thai, น. behind a time means the hour. */
const TIME = /^\p{Nd}{1,2}:\p{Nd}{2} (?!น\.)/u
const ENTRY_END = new RegExp(`${SENTENCE_END.source}|\\p{Script=Thai}$`, 'u')

const beginsItem = ({ text }: PrintedLine): boolean =>
  hasLabel(text) || listText(text) !== null || boxText(text) !== null

/** In letters: shorter lines may be an address, or the items of a list. */
const LONG = 15

const isLongWithin = ({ text, x, end, size }: PrintedLine): boolean =>
  end - x > LONG * size && !SENTENCE_END.test(text)

/** In letters: a line that begins at its column's edge and leaves as much free on the other side is in no box. */
const OUTSIDE = 12
const isOutside = (line: PrintedLine): boolean =>
  indentOf(line) < line.size / 2 && (line.edge ?? 0) - line.end > OUTSIDE * line.size

/**
 * Whether the file tells that a sentence goes on in its paragraph, though a box may part its lines anywhere. The lines of
 * narrow ones may be short, but no address ends in a full stop.
 */
const goesOnInPart = (above: PrintedLine, { told }: PrintedLine, last: PrintedLine): boolean =>
  isOfPart(above, told) &&
  ((isLongWithin(above) && !isOutside(above)) ||
    (/[。！？]$/.test(last.text) && !SENTENCE_END.test(above.text)))

/** Whether lines end where a box does: those of an address end anywhere. */
function areBoxed(lines: readonly PrintedLine[]): boolean {
  const widthOf = ({ x, end }: PrintedLine) => end - x
  const widest = Math.max(...lines.map(widthOf))
  return lines.slice(1).every((line, at) => {
    const free = widest - widthOf(lines[at]!)
    return free < MOST_FREE_WITHIN * line.size + roomOfFirst(line)
  })
}

/** Few programs end a line with one of these. */
const OPENED = /[「『（“《【〈]$/

/** The lines of a quote end as far before the edge as they begin behind the other one. */
function withOwnEdge(lines: readonly PrintedLine[]): readonly PrintedLine[] {
  const inside = Math.min(...lines.map(indentOf))
  const free = Math.min(...lines.map(({ edge = 0, end }) => edge - end))
  const { size, isInCell } = lines[0]!
  if (isInCell || inside < size || free < inside - size / 2) return lines
  return lines.map((line) => ({ ...line, edge: line.edge! - inside }))
}

/** A paragraph's lines, with those in one that only the page's width has parted. */
export function withUnspacedLines(
  printed: readonly PrintedLine[],
  areJoined: AreJoined,
  isHeading = false,
): string[] {
  if (areJoined === neverJoined || printed.length < 2) return printed.map(({ text }) => text)
  const lines = withOwnEdge(printed)
  const follow = lines.slice(1).map((line, at) => [lines[at]!, line] as const)
  // Items of a list, rows, and sentences of their own may end anywhere.
  const ends = follow.filter(
    ([above, line]) =>
      !line.beginsPart &&
      above.cell === undefined &&
      !beginsItem(line) &&
      (isFull(above, line) || !ENDED.test(above.text)),
  )
  const full = ends.filter(([above, line]) => isFull(above, line))
  const isText = full.length >= ends.length / 3
  const texts = lines.slice(0, 1).map(({ text }) => text)
  const isBox = areBoxed(lines)
  for (const [above, line] of follow) {
    const goesOn =
      isHeading ||
      OPENED.test(above.text) ||
      THAI_VOWEL.test(line.text) ||
      (isBox && goesOnInPart(above, line, lines.at(-1)!) && !beginsItem(line)) ||
      ((isText || isLongWithin(above)) &&
        (isOfPart(above, line.told) || !(above.isRow || line.isRow)) &&
        !LEADER.test(above.text) &&
        isFull(above, line) &&
        !beginsItem(line) &&
        !beginsElsewhere(above, line) &&
        !(TIME.test(line.text) && ENTRY_END.test(above.text)) &&
        // Else one is a table's row of figures.
        OWN_LETTER.test(above.text) &&
        (OWN_LETTER.test(line.text) || WITHIN.test(line.text) || SENTENCE_END.test(line.text)) &&
        above.end - above.x >= shortest(line) * above.size)
    if (!goesOn || !areJoined(above, line)) texts.push(line.text)
    else if (isUnspaced(above.text, line.text)) texts.push(texts.pop() + line.text)
    else {
      const [rest = ''] = line.text.split(' ', 1)
      texts.push(texts.pop() + rest)
      if (rest.length < line.text.length) texts.push(line.text.slice(rest.length + 1))
    }
  }
  return texts
}
