import { hasLabel } from '../../../questionnaire-lines'
import type { PrintedLine } from '../printed-lines'
import { ADDRESS, endsInAddress } from './address-lines'
import { CAPTION, CAPTION_UNCASED } from './captions'
import { beginsFootnote } from './footnotes'
import { gapBelow } from './line-spacing'
import { isElsewhere } from './page-tops'
import {
  endsEarly,
  followsSentence,
  isIndented,
  isItem,
  isOutsideCells,
  UNENDED,
} from './paragraph-indent'
import { CHAPTER, LARGER } from './title-lines'

/** Programs that leave out a full stop without room still draw the mark of the footnote behind it. */
export const NOTE_MARK = /[¹²³⁴-⁹⁰]$/
/** Of a sentence, in any language. */
export const ANY_END = /[.!?:;…؟؛۔।॥。！？：；][)”“"»«’」』）]*[¹²³⁴-⁹⁰]*$/u
/** A name or a noun may begin the next page, and a title, too: that follows no full line. */
const GOES_ON = /^(?:[–—-] )?[(“"«„‘–—]?\p{Ll}|^[\p{Lu}\p{N}].*\p{L}|^(?:%|= |[[(]\d)/u
/** Most scripts have neither small letters nor capitals. */
const GOES_ON_UNCASED = /^[(“"«„‘「『（《〈]?\p{Lo}|^[、，。：；）」』》〉]/u
/** In letters: no row of a form. */
const SHORTEST = 12
/** No heading, nor the item of a list. */
const TEXT = 40
/** In points. */
const OTHER_SIZE = 1
/** So many paragraphs begin further in for each that doesn't. */
const FEW_OTHERS = 4

/** Of the text's size: no lines of one text stand so far apart. */
const FAR = 3

/** Headings, captions, and what people say beside their names stand at the edge of any text. */
const isParagraph = ({ text, isBold, firstCell }: PrintedLine): boolean =>
  text.length > TEXT && !isBold && !firstCell && !CAPTION.test(text)

/** Whether all paragraphs of a text begin further in, but for a few, as those below headings. */
export function areAllIndented(lines: readonly PrintedLine[]): boolean {
  let [further, others] = [0, 0]
  for (const [at, line] of lines.entries()) {
    const above = lines[at - 1]
    if (above?.page !== line.page || above.size !== line.size || isItem(line)) continue
    // A footnote tells nothing, nor does a quote below a table.
    if (beginsFootnote(line) || gapBelow(above, line) > FAR) continue
    if (!followsSentence(above, line) || !endsEarly(above, line)) continue
    if (isIndented(line)) further++
    else if (isParagraph(line)) others++
  }
  return further > FEW_OTHERS * others
}

/** In such a text, a line that doesn't goes on with one, also behind a sentence. */
export const goesOnUnindented = (above: PrintedLine, line: PrintedLine): boolean =>
  followsSentence(above, line) &&
  isOutsideCells(line) &&
  above.page !== line.page &&
  Math.abs(above.size - line.size) < LARGER * line.size &&
  above.text.length > SHORTEST &&
  // Nor a page's number.
  line.text.length > SHORTEST &&
  !isIndented(line) &&
  !hasLabel(above.text) &&
  !hasLabel(line.text) &&
  !CHAPTER.test(line.text) &&
  !CAPTION.test(line.text) &&
  !CAPTION_UNCASED.test(line.text) &&
  !endsEarly(above, line)

/** What somebody says stands behind a colon. */
const beginsSpeech = (above: PrintedLine, line: PrintedLine): boolean =>
  /[:：]$/.test(above.text) && /^[“"«„‘「『]/.test(line.text)

const goesOnBehindColon = (above: PrintedLine, line: PrintedLine): boolean =>
  /\p{L}:$/u.test(above.text) &&
  (ADDRESS.test(line.text) || (/^\p{Ll}/u.test(line.text) && line.text.length > TEXT))

/** Whether a paragraph that a page's or a column's end cuts goes on in a line. */
export const goesOnElsewhere = (above: PrintedLine, line: PrintedLine): boolean =>
  (GOES_ON.test(line.text) ||
    (GOES_ON_UNCASED.test(line.text) && (isElsewhere(above, line) || !UNENDED.test(above.text)))) &&
  above.text.length > SHORTEST &&
  (beginsSpeech(above, line) ||
    goesOnBehindColon(above, line) ||
    (/ \p{Lu}$/u.test(above.text) && /^\p{Ll}/u.test(line.text)) ||
    (/[\p{Ll}\p{Lo}\p{Lm}\p{M}\p{N}%=,،，、「『《〈–—‐\u00ad-][”’»」』）》〉]?$/u.test(
      above.text,
    ) &&
      !ANY_END.test(above.text.slice(-8)) &&
      (!NOTE_MARK.test(above.text) || /^\p{Ll}/u.test(line.text)))) &&
  Math.abs(above.size - line.size) < OTHER_SIZE &&
  isOutsideCells(above) &&
  !hasLabel(line.text) &&
  !CAPTION_UNCASED.test(line.text) &&
  // Many a paragraph ends in an address.
  !(endsInAddress(above.text) && !/^\p{Ll}/u.test(line.text)) &&
  // The first lines of a column may stand beside others like a cell.
  (/^\p{Ll}/u.test(line.text)
    ? line.cell === undefined
    : isOutsideCells(line) && (!isIndented(line) || isIndented(above) || isItem(above))) &&
  // A quote has an edge of its own.
  ((isIndented(above) && isIndented(line) && /^\p{Ll}/u.test(line.text)) || !endsEarly(above, line))
