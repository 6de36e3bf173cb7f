import { type Piece, signPiece, textOfPieces } from './from-right'
import { raised } from './markdown-text'
import type { PdfItem } from './pdf-extractor'

interface DrawnSign {
  sign: string
  from: number[]
  end: number
  /** Those of one block were drawn in one go. */
  block: number
  isUpright: boolean
}

/** What the library tells of each sign, and of a part of the page, when it is asked for text as it stands. */
export type SignOrMark = DrawnSign | { type: string; tag?: string | null; actual?: string | null }

/** Their signs stand above, below and before each other, and don't lie in the file as they are read. */
export const IS_COMPLEX =
  /[\p{Script=Hebrew}\p{Script=Arabic}\p{Script=Devanagari}\p{Script=Bengali}\p{Script=Tamil}\p{Script=Gurmukhi}\p{Script=Gujarati}\p{Script=Oriya}\p{Script=Telugu}\p{Script=Kannada}\p{Script=Malayalam}\p{Script=Sinhala}\p{Script=Ethiopic}\p{Script=Armenian}\p{Script=Georgian}]/u
const FROM_RIGHT = /(?=\p{L})[\p{Script=Hebrew}\p{Script=Arabic}]/u

interface Sign {
  text: string
  x: number
  end: number
  y: number
  size: number
  /** When it was drawn. */
  at: number
  block: number
  /** In a part that the file says to be read from the right. */
  isTurned: boolean
}

/** A page's lines, each as one item that reads as it was typed; null where some of the text is turned. */
export function linesOfSigns(
  drawn: readonly SignOrMark[],
  view: readonly number[],
  asTyped: (text: string) => string,
): PdfItem[] | null {
  const signs = signsOf(drawn)?.filter((sign) => isWithin(sign, view))
  if (!signs || signs.length === 0) return null
  for (const sign of signs) sign.text = asTyped(sign.text)
  const letters = signs.filter(({ text }) => /\p{L}/u.test(text))
  const fromRight = letters.filter(({ text }) => FROM_RIGHT.test(text)).length
  const isFromRight = 2 * fromRight > letters.length
  const blanks = signs.filter(isBlank).length
  const hasBlanks = blanks > MOST_BLANKS * signs.length
  const isFromLeft = isDrawnFromLeft(signs)
  const lines = partedInLines(signs, isFromLeft).flatMap(
    (line) => seenLine(line, isFromLeft, isFromRight) ?? [],
  )
  return withoutWidening(lines).map((line, at, all) =>
    itemOf(line, hasBlanks, isFromRight, goesOnBelow(all[at - 1], line)),
  )
}

/** A line that a page's end has cut stands beyond its edge, too. */
const isWithin = (
  { x, end, y }: Sign,
  [left = 0, bottom = 0, right = 0, top = 0]: readonly number[],
) => end >= left && x <= right && y >= bottom && y <= top

/** Of a page's signs: a program that draws blanks at all has more of them. */
const MOST_BLANKS = 0.03
/** Of the text's size: a gap as wide is a blank where the file has none … */
const BLANK = 0.15
/** … and where it has them, one between two cells. */
const CELLS = 0.6

const isBlank = ({ text }: Sign): boolean => /^\s+$/.test(text)
const isJoiner = ({ text }: { text: string }): boolean => /^[\u200c\u200d]$/.test(text)
const isMark = ({ text }: Sign): boolean => /^[\p{M}\u200c\u200d]+$/u.test(text)

/** Where a part has a text that it stands for, its signs are that text. Null where some text is turned. */
function signsOf(drawn: readonly SignOrMark[]): Sign[] | null {
  const signs: Sign[] = []
  let part: { text: string; first: number; inner: number } | null = null
  /** How many parts are open since one that is to be read from the right. */
  let turned = 0
  let at = 0
  for (const each of drawn) {
    // A library that couldn't be mended tells of words instead.
    if ('str' in each) return null
    if ('sign' in each) {
      if (!each.isUpright && each.sign.trim()) return null
      signs.push(signOf(each, at++, turned > 0))
    } else if (each.type.startsWith('begin')) {
      if (turned > 0 || each.tag === 'ReversedChars') turned++
      if (part) part.inner++
      else if (each.actual) part = { text: each.actual, first: signs.length, inner: 0 }
    } else {
      turned = Math.max(0, turned - 1)
      if (!part || part.inner-- > 0) continue
      signs.push(...inPlaceOf(signs.splice(part.first), part.text, signs.at(-1)))
      part = null
    }
  }
  return signs
}

function signOf({ sign, from, end, block }: DrawnSign, at: number, isTurned: boolean): Sign {
  const [, , skew = 0, height = 0, x = 0, y = 0] = from
  const size = Math.hypot(skew, height)
  return { text: sign, x: Math.min(x, end), end: Math.max(x, end), y, size, at, block, isTurned }
}

/** Accents and dots among them may stand far off. */
function inPlaceOf(signs: Sign[], text: string, before: Sign | undefined): Sign[] {
  const wide = signs.filter((sign) => sign.end > sign.x)
  const [widest] = (wide.length > 0 ? wide : signs).toSorted((a, b) => b.end - b.x - a.end + a.x)
  const isOneLine = signs.every(({ y }) => !widest || Math.abs(y - widest.y) < 1.5 * widest.size)
  if (!widest || !isOneLine) return signs
  const x = wide.reduce((least, sign) => Math.min(least, sign.x), widest.x)
  const end = wide.reduce((most, sign) => Math.max(most, sign.end), x)
  const line = before?.y ?? Number.NEGATIVE_INFINITY
  const y = signs.reduce(
    (best, sign) => (Math.abs(sign.y - line) < Math.abs(best - line) ? sign.y : best),
    widest.y,
  )
  return [{ ...widest, text, x, y, end: isJoiner({ text }) ? x : end }]
}

/** Of the text's size: what stands as far off is another line's … */
const SAME_LINE = 0.35
/** … but for accents, and what is raised beside a word. */
const NEAR_LINE = 0.9
const TOUCHING = 0.35

function partedInLines(signs: readonly Sign[], isFromLeft: boolean): Sign[][] {
  const lines: Sign[][] = []
  /** Accents are drawn before their letter there, maybe the first of a line. */
  let marks: Sign[] = []
  let [y, size, x, end] = [0, 0, 0, 0]
  for (const sign of signs) {
    if (isMark(sign)) {
      if (isFromLeft || lines.length === 0) marks.push(sign)
      else lines.at(-1)!.push(sign)
      continue
    }
    const line = lines.at(-1)
    const above = (sign.y - y) / Math.max(size, sign.size)
    const isSmall = sign.size < 0.9 * size && /^\d$/.test(sign.text)
    const near = (isSmall ? 1 : TOUCHING) * Math.max(size, sign.size)
    const touches = sign.x < end + near && sign.end > x - near
    // The mark of a footnote; what stands beside it may be drawn from its other end.
    const isFirst = size < 0.9 * sign.size && line?.every(({ text }) => /^[\d\s]$/.test(text))
    // Words of Urdu begin high above their end.
    const isNear = touches && above > 0 && above < (ARABIC.test(sign.text) ? 1.5 : 1) * NEAR_LINE
    const isSame =
      Math.abs(above) < SAME_LINE || isNear || (isFirst && above > -NEAR_LINE && above < 0)
    if (line && isSame) {
      line.push(...marks, sign)
      ;[x, end] = [Math.min(x, sign.x), Math.max(end, sign.end)]
      if (sign.size > 1.1 * size) [y, size] = [sign.y, sign.size]
    } else {
      lines.push([...marks, sign])
      ;[x, end, y, size] = [sign.x, sign.end, sign.y, sign.size]
    }
    marks = []
  }
  lines.at(-1)?.push(...marks)
  return lines
}

/** A line's signs from left to right, each letter with its accents. */
interface SeenLine {
  signs: Sign[]
  /** Where most of it stands. */
  y: number
  size: number
}

function seenLine(
  line: readonly Sign[],
  isFromLeft: boolean,
  isFromRight: boolean,
): SeenLine | null {
  const written = line.filter((sign) => !isBlank(sign))
  if (written.length === 0) return null
  const size = written.reduce((most, sign) => Math.max(most, sign.size), 0)
  const large = written.filter((sign) => sign.size > 0.9 * size && !isMark(sign))
  const ys = large.map((sign) => sign.y).sort((a, b) => a - b)
  const y = ys[Math.floor(ys.length / 2)] ?? written[0]!.y
  return { signs: asSeen(withMarks(line, isFromLeft), isFromRight), y, size }
}

/** Whether a line begins below one with Arabic letters: figures that go on there are drawn as behind those. */
function goesOnBelow(above: SeenLine | undefined, { signs, size, y }: SeenLine): boolean {
  const [end, endAbove] = [signs, above?.signs].map((all) =>
    all?.findLast((sign) => !isBlank(sign)),
  )
  return (
    above !== undefined &&
    above.y - y < 2.5 * size &&
    Math.abs(endAbove!.end - end!.end) < size / 2 &&
    above.signs.some(({ text }) => ARABIC.test(text))
  )
}

function itemOf(
  { signs, y, size }: SeenLine,
  hasBlanks: boolean,
  isFromRight: boolean,
  isBelowArabic: boolean,
): PdfItem {
  /** Those of a table's cells are read each for itself. */
  const cells: Piece[][] = [[]]
  const add = (text: string, { at, isTurned }: Sign) =>
    cells.at(-1)!.push(signPiece(text, at, isTurned))
  for (const [place, sign] of signs.entries()) {
    const before = signs[place - 1]
    // Joined letters may leave more free than a blank takes.
    const isJoined = hasBlanks && before && isOneWord(before, sign)
    const free = before && !isJoined ? (sign.x - before.end) / size : 0
    const isSmall = /^\d$/.test(sign.text) && isRaised(sign, y, size)
    const isCell = free > (hasBlanks ? CELLS : 2.5 * CELLS)
    if (isCell && !isBlank(sign) && !isBlank(before!)) cells.push([])
    else if (free > (hasBlanks && (isSmall || !isNewWord(before, sign)) ? CELLS : BLANK))
      add(' ', { ...sign, isTurned: false })
    const next = signs[place + 1]
    if (isBlank(sign)) {
      // Some are drawn below letters of another font.
      const isBelow =
        !isFromRight &&
        before &&
        !isBlank(before) &&
        before.block !== sign.block &&
        before.end > sign.end - 0.1
      if (!isBelow && (next?.x ?? sign.end) - sign.x > sign.size / 20) add(' ', sign)
    } else {
      const isMark = isRaised(sign, y, size) && touchesWord(signs, place, y, size, hasBlanks)
      add(isMark ? raised(sign.text) : sign.text, sign)
    }
  }
  const written = signs.filter((sign) => !isBlank(sign))
  const x = written.reduce((least, sign) => Math.min(least, sign.x), written[0]!.x)
  const end = written.reduce((most, sign) => Math.max(most, sign.end), x)
  const texts = cells.map((pieces) =>
    textOfPieces(pieces, isFromRight, isBelowArabic && cells.length === 1).trim(),
  )
  const text = (isFromRight ? texts.reverse() : texts).join(' ')
  return { text, x, y, width: end - x, size, isRightToLeft: false, endsLine: true }
}

/** Small figures that stand for themselves are no marks, as in a dashboard. */
function touchesWord(
  signs: readonly Sign[],
  place: number,
  y: number,
  size: number,
  hasBlanks: boolean,
): boolean {
  const most = (hasBlanks ? 2 : 1) * BLANK * size
  const reaches = (step: 1 | -1): boolean => {
    let at = place
    for (; signs[at + step]; at += step) {
      const [left, right] = step > 0 ? [signs[at]!, signs[at + 1]!] : [signs[at - 1]!, signs[at]!]
      const next = signs[at + step]!
      if (isBlank(next) || right.x - left.end > most) return false
      if (!isRaised(next, y, size)) return Math.abs(next.y - y) < 0.2 * size
    }
    return signs[place]!.size < 0.9 * size
  }
  return reaches(1) || reaches(-1)
}

const isOneWord = (before: Sign, sign: Sign): boolean =>
  before.block === sign.block && ARABIC.test(before.text) && ARABIC.test(sign.text)

const ENCLOSES = /^["'“”„‘’()[\]«»‹›–-]/

/** Of the text's size: office programs leave nearly as much beside other figures. */
const NEW_WORD = 0.22

/** Where the file has blanks, a narrow gap is one between two cells that were drawn each for itself. */
const isNewWord = (before: Sign | undefined, sign: Sign): boolean =>
  before !== undefined &&
  sign.x - before.end > NEW_WORD * sign.size &&
  before.block !== sign.block &&
  [before, sign].every(({ text }) => !ENCLOSES.test(text))

/** The mark of a footnote, or an exponent. LibreOffice may leave its figures as large as the others. */
const isRaised = (sign: Sign, y: number, size: number): boolean =>
  sign.size < 0.9 * size
    ? /^[\d+−-]+$/.test(sign.text) && sign.y - y > 0.2 * size
    : /^\d+$/.test(sign.text) && sign.y - y > 0.3 * size

/** Whether the letters that are read from the right were drawn from the left. */
function isDrawnFromLeft(signs: readonly Sign[]): boolean {
  const letters = signs.filter((sign) => !isMark(sign))
  let more = 0
  for (const [at, sign] of letters.entries()) {
    const before = letters[at - 1]
    if (before && FROM_RIGHT.test(before.text) && FROM_RIGHT.test(sign.text))
      more += Math.sign(sign.x - before.x)
  }
  return more > 0
}

/** Each letter with its accents: from the right, a line that is drawn from the left has them before it. */
function withMarks(signs: readonly Sign[], isFromLeft: boolean): Sign[] {
  const whole: Sign[] = []
  let waiting = ''
  let start = Number.POSITIVE_INFINITY
  const letters = signs.filter((sign) => !isMark(sign))
  let drawn = 0
  for (const sign of signs) {
    if (!isMark(sign)) {
      // What widens the word may stand between both.
      const isLetter = !waiting || FROM_RIGHT.test(sign.text)
      // A half blank may take some room.
      const x = Math.min(sign.x, start)
      whole.push(isLetter ? { ...sign, x, text: sign.text + waiting } : { ...sign })
      if (isLetter) [waiting, start] = ['', Number.POSITIVE_INFINITY]
      drawn++
      continue
    }
    const before = whole.at(-1)
    const next = letters.slice(drawn, drawn + 4).find(({ text }) => FROM_RIGHT.test(text))
    if (isFromLeft && next && Math.abs(next.x - sign.x) < 2 * sign.size)
      [waiting, start] = [sign.text + waiting, isJoiner(sign) ? sign.x : start]
    else if (before) {
      before.text += sign.text
      before.end = Math.max(before.end, sign.end)
    }
  }
  return whole
}

/**
 * From left to right: letters that lie above each other stay in the order in which they were drawn. So does what is
 * drawn over others, where the line is read from the left.
 */
function asSeen(signs: readonly Sign[], isFromRight: boolean): Sign[] {
  let place = Number.NEGATIVE_INFINITY
  const isOver = (sign: Sign, at: number) => {
    const middle = (sign.x + sign.end) / 2
    return signs
      .slice(Math.max(0, at - MOST_BEFORE), at)
      .some((other) => !isBlank(other) && other.x < middle && other.end > middle)
  }
  const placed = signs.map((sign, at) => {
    const isNext = sign.x > place - sign.size / 4 && sign.end > place + sign.size / 50
    if (isNext || (!isFromRight && !isBlank(sign) && isOver(sign, at)))
      place = Math.max(place, sign.x)
    else place = sign.x
    return { sign, place }
  })
  const room = ({ sign }: { sign: Sign }) => sign.end - sign.x
  const isSame = (one: number, other: number) => Math.abs(one - other) < 0.05
  return placed
    .sort((a, b) =>
      isSame(a.place, b.place) ? (isFromRight ? room(a) - room(b) : 0) : a.place - b.place,
    )
    .map(({ sign }) => sign)
}

/** As many signs before one may lie below it. */
const MOST_BEFORE = 60

/** Fonts draw a letter in no more. */
const MOST_PARTS = 8
/** Without blanks, as in yes/no. */
const STANDS_BETWEEN = /[-–—/.,:،؛؟·…"'“”„‘’()[\]{}«»‹›]/
/** Of such signs in a row. */
const MOST_WIDENING = 50
/** For once elsewhere, a figure must widen words more often. */
const SELDOM = 10
const ARABIC = /^(?=\p{L})\p{Script=Arabic}/u

/** Drawn twice, one partly over the other, which no text is. */
const isDoubled = (sign: Sign, other: Sign | undefined): boolean =>
  other?.text === sign.text && other.at === sign.at + 1 && sign.end - other.x > sign.size / 70

/**
 * What makes a word wider in a justified line is drawn as a sign, which may be called any letter, figure or blank:
 * one that stands nowhere but between Arabic letters, or in two that lie above each other.
 */
function withoutWidening(lines: SeenLine[]): SeenLine[] {
  const nameOf = ({ text, x, end, size }: Sign) => `${text} ${Math.round((50 * (end - x)) / size)}`
  const isBetween = (signs: readonly Sign[], at: number): boolean => {
    const isLike = (place: number) =>
      signs[place]?.text === signs[at]!.text && Math.abs(place - at) < MOST_WIDENING
    let [first, last] = [at - 1, at + 1]
    while (isLike(first)) first--
    while (isLike(last)) last++
    const [before, next] = [signs[first], signs[last]]
    if (!before || !next || !ARABIC.test(before.text) || !ARABIC.test(next.text)) return false
    return Math.abs(next.at - before.at) < MOST_PARTS + last - first
  }
  const isOverAnother = (signs: readonly Sign[], at: number): boolean =>
    isBetween(signs, at) &&
    (isDoubled(signs[at]!, signs[at + 1]) || (at > 0 && isDoubled(signs[at - 1]!, signs[at]!)))
  const isLongRow = (signs: readonly Sign[], at: number): boolean =>
    isBetween(signs, at) && [1, 2, 3].every((step) => signs[at + step]?.text === signs[at]!.text)
  const known = new Set<string>()
  const likely = new Map<string, number>()
  for (const { signs } of lines)
    for (const [at, sign] of signs.entries()) {
      if (ARABIC.test(sign.text) || isJoiner(sign) || isBlank(sign)) continue
      const name = nameOf(sign)
      if (isOverAnother(signs, at) || isLongRow(signs, at)) known.add(name)
      const isLikely = !STANDS_BETWEEN.test(sign.text) && isBetween(signs, at)
      likely.set(name, (likely.get(name) ?? 0) + (isLikely ? 1 : -SELDOM))
    }
  const isWidening = (signs: readonly Sign[], at: number): boolean => {
    const sign = signs[at]!
    // A blank's own width tells nothing.
    if (sign.text === 'ـ' || isBlank(sign)) return !isBlank(sign) || isOverAnother(signs, at)
    // A single figure or letter there may be meant.
    const enough = /[\p{L}\p{N}]/u.test(sign.text) ? 2 : 1
    return known.has(nameOf(sign)) || (likely.get(nameOf(sign)) ?? 0) >= enough
  }
  return lines.map((line) => {
    const signs: Sign[] = []
    for (const [at, sign] of line.signs.entries()) {
      const before = signs.at(-1)
      if (before && isWidening(line.signs, at))
        signs[signs.length - 1] = { ...before, end: sign.end }
      else signs.push(sign)
    }
    return { ...line, signs }
  })
}
