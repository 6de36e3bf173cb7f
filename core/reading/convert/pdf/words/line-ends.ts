import { gapBelow, paragraphGaps } from '../blocks/line-spacing'
import { isOfSize, textSize } from '../column-edges'
import type { PrintedLine } from '../printed-lines'
import { isAsian, isUnspaced, isWordsEnd, restOfWord, roomOfFirst } from './asian-words'
import { partedKorean } from './korean-lines'
import { seenElsewhere } from './seen-elsewhere'
import { thaiBlanks } from './thai-blanks'
import { kindsAround, typedBeside } from './typed-beside'
import { type AreJoined, neverJoined } from './unspaced-lines'

/** Room left behind a line, in letters. */
const freeBehind = ({ edge = 0, end, size }: PrintedLine): number => (edge - end) / size

/** Of the lines that go on: so many left room for the next word. */
const MOST = 0.6
/** Fewer lines may as well be items of a list. */
const ENOUGH = 4
/** In letters: more is free behind a paragraph's last line. */
const LONGEST = 12
/** In letters: no more is free behind a line that surely goes on. */
const GOES_ON = 4

/** The items of a list end in any word. */
const endsParagraph = (line: PrintedLine): boolean =>
  freeBehind(line) > LONGEST && !line.isInCell && !line.firstCell && /^\p{L}/u.test(line.text)

const areAlike = (above: PrintedLine, line: PrintedLine): boolean =>
  above.page === line.page && above.size === line.size

/** Some fonts make a line a little higher; paragraphs stand further apart. */
const WIDER = 1.2

function tightestGap(lines: readonly PrintedLine[]): number {
  const gaps = lines
    .slice(1)
    .flatMap((line, at) => (areAlike(lines[at]!, line) ? gapBelow(lines[at]!, line) : []))
  return gaps.reduce(
    (least, gap) => (gap > 0.9 && gap < least ? gap : least),
    Number.POSITIVE_INFINITY,
  )
}

/** Some programs end lines only at blanks, which Thai has between its sentences: many a next word had room. */
function endAtBlanks(lines: readonly PrintedLine[]): boolean {
  const widest = Math.min(paragraphGaps(lines)[0], WIDER * tightestGap(lines))
  let [early, all] = [0, 0]
  for (const [at, line] of lines.slice(1).entries()) {
    const above = lines[at]!
    if (!isWordsEnd(above.text, line.text)) continue
    const gap = gapBelow(above, line)
    const goesOn = areAlike(above, line) && gap > 0 && gap <= widest
    if (!goesOn || line.beginsPart || freeBehind(above) > LONGEST) continue
    all++
    if (freeBehind(above) > 1 + roomOfFirst(line) / line.size) early++
  }
  return all >= ENOUGH && early > MOST * all
}

/** Of a letter's size: as wide as most blanks. */
const BLANK = 0.4
/** In letters: shorter lines are labels, and may end in a blank in any file. */
const LABEL = 6
/** Of the full lines: some programs draw a blank beyond the edge now and then. */
const FEW = 0.1

const NOTE_MARK = /[¹²³⁴-⁹⁰]+$/

/** No quote ends where a line begins. */
const KOREAN_END = /^(?:[.,:;!?]H|H["“'‘])$/
/** What Thai has a blank behind, as behind the words that end what people say, and before. */
const THAI_END = /(?:ๆ|ครับ|ค่ะ|คะ)$/
const THAI_BEGINNING =
  /^(?:ๆ|แต่(?!ละ|ง)|ซึ่ง|โปรด|กรุณา|เพราะ|ดังนั้น|จากนั้น|นอกจากนี้|อย่างไรก็ตาม|ได้แก่|เพียงแต่|ในทางกลับกัน|ในขณะเดียวกัน|ตัวอย่างเช่น|ทั้งนี้|อีกทั้ง)/

/** "Each", "only", "and then", "early" and "most" are one with what stands before them, as all vowels are: ครั้งละ, เพียงแต่, แล้วจึง, ก่อนเวลา, มากที่สุด. */
const THAI_WITHIN = /(?:ครั้ง|คน|วัน|เดือน|ปี|ชั่วโมง)\nละ|เพียง\nแต่|แล้ว\nจึง|ก่อน\nเวลา|\nที่สุด|\n[ะ-ฺๅ็-๎]/

/** These have blanks between all but their own letters: around figures, quotes and other alphabets. */
const KHMER_AND_ALIKE = /[\p{Script=Khmer}\p{Script=Myanmar}\p{Script=Lao}]/u
const BETWEEN_LETTERS = /^[\p{L}\p{M}]{2}$/u
const isBesideOther = (above: string, line: string): boolean => {
  const signs = above.slice(-1) + line.slice(0, 1)
  return KHMER_AND_ALIKE.test(signs) && !BETWEEN_LETTERS.test(signs)
}

/** Whether a full line was parted anywhere, as some programs do with Thai. */
const isWithinWord = (above: PrintedLine, line: PrintedLine): boolean =>
  freeBehind(above) < 1 && restOfWord(above.text, line.text) !== ''

/** A Korean date has blanks, as in 2026. 8. 12. */
const DATE = /(?:\d\. \d+|\d{4})\.$/

/** Some programs part even 45 where a line of Chinese or Korean is full, and 28.8% behind its point. */
function isPartedNumber(above: PrintedLine, line: PrintedLine): boolean {
  // In a paragraph that the file tells of, the rest of a number may be its end.
  const isWithin = isAsian(line.text) || Boolean(line.told)
  if (!isAsian(above.text) || !isWithin || DATE.test(above.text)) return false
  const isAfterPoint = /[.,:]$/.test(above.text)
  const room = isAfterPoint || line.told ? roomOfFirst(line) / line.size : 0
  return freeBehind(above) < 1 + room
}

/** In files that tell what their texts are, these draw every blank, also one that has no room before the edge. */
const DRAWS_BLANKS = /LibreOffice|Microsoft/

/**
 * Tells for a text whether one of its lines goes on in the next one without a blank. Where a program draws the blanks
 * at the ends of lines, that is certain; but some leave out those that have no room before the edge.
 */
export function joinedLines(lines: readonly PrintedLine[], program = ''): AreJoined {
  if (!lines.some(({ text }) => isAsian(text))) return neverJoined
  // What parts a cell from the next one looks like a blank, too.
  const isDrawn = ({ text, endsInBlank, isInCell }: PrintedLine) =>
    endsInBlank && text.length > LABEL && !isInCell
  // People also type one behind a paragraph.
  const areDrawn = lines.filter((line) => isDrawn(line) && freeBehind(line) < GOES_ON).length > 1
  const size = textSize(lines)
  const full = lines.filter(
    (line) =>
      !line.isInCell &&
      isOfSize(line, size) &&
      freeBehind(line) < BLANK / 4 &&
      !isUnspaced(line.text, ''),
  )
  const areAllDrawn = full.filter(isDrawn).length > Math.max(1, FEW * full.length)
  const isTyped = typedBeside(lines)
  const isPartedKorean = partedKorean(lines)
  const drawsBlanks = DRAWS_BLANKS.test(program)
  const isLibreOffice = /LibreOffice/.test(program)
  let isBlankElsewhere: ReturnType<typeof seenElsewhere> | undefined
  const areAtBlanks = endAtBlanks(lines)
  let hasThaiBlank: ReturnType<typeof thaiBlanks> | undefined
  const isAtThaiBlank = (above: PrintedLine, line: PrintedLine): boolean => {
    if (!isWordsEnd(above.text, line.text)) return false
    hasThaiBlank ??= thaiBlanks(lines, endsParagraph)
    return areAtBlanks || hasThaiBlank(above.text, line.text)
  }
  return (printed, line) => {
    const above = { ...printed, text: printed.text.replace(NOTE_MARK, '') }
    const kinds = kindsAround(above.text, line.text)
    if (above.endsInBlank || KOREAN_END.test(kinds) || isBesideOther(above.text, line.text))
      return false
    if (/\d[.,:]?$/.test(above.text) && /^\d/.test(line.text)) return isPartedNumber(above, line)
    if (kinds === 'N%') return true
    if (!/[AH]/.test(kinds)) return isUnspaced(above.text, line.text)
    // LibreOffice leaves out those that have no room, and may do so beside any figure or other letter.
    const isCertain =
      (areDrawn && freeBehind(above) > BLANK) || (Boolean(above.told) && drawsBlanks)
    const hadRoom = freeBehind(above) > BLANK || !kinds.includes('N')
    const isKnown = (areAllDrawn && hadRoom) || (isCertain && !/[LN]/.test(kinds))
    const isUndrawn = isKnown && above.endsInBlank === false
    // No blank ends the lines of an address.
    const isText = above.told && isLibreOffice && !above.firstCell
    if (isUndrawn && (kinds !== 'HH' || isText)) return true
    if (kinds === 'HH' || isWordsEnd(above.text, line.text)) {
      isBlankElsewhere ??= seenElsewhere(lines)
      const isBlank = isBlankElsewhere(above.text, line.text)
      if (isBlank !== null) return !isBlank
    }
    if (kinds === 'HH') return isPartedKorean(above, line, isUndrawn)
    if (THAI_WITHIN.test(`${above.text.slice(-7)}\n${line.text.slice(0, 6)}`)) return true
    if (THAI_END.test(above.text) || THAI_BEGINNING.test(line.text)) return false
    if (kinds === 'AA') return !isAtThaiBlank(above, line) || isWithinWord(above, line)
    return !isTyped(above.text, line.text)
  }
}
