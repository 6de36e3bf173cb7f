import { ARABIC, isBlank, type Sign } from './drawn-signs'
import { type Piece, signPiece, textOfPieces } from './from-right'
import { raised } from './markdown-text'
import type { PdfItem } from './pdf-extractor'
import type { SeenLine } from './seen-lines'

/** Of the text's size: a gap as wide is a blank where the file has none … */
const BLANK = 0.15
/** … and where it has them, one between two cells. */
const CELLS = 0.6

export function itemOf(
  { signs, y, size, isFromRight }: SeenLine,
  hasBlanks: boolean,
  isPageFromRight: boolean,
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
      const free = (next?.x ?? sign.end) - sign.x
      const isFree =
        free > sign.size / 20 || (next && isWideStop(next)) || isLastOfBlock(signs, place)
      if (!isBelow && isFree && !isStep(sign, before, next)) add(' ', sign)
    } else {
      const isMark = isRaised(sign, y, size) && touchesWord(signs, place, y, size, hasBlanks)
      add(isMark ? raised(sign.text) : sign.text, sign)
    }
  }
  const written = signs.filter((sign) => !isBlank(sign))
  const x = written.reduce((least, sign) => Math.min(least, sign.x), written[0]!.x)
  const end = written.reduce((most, sign) => Math.max(most, sign.end), x)
  const isOneCell = cells.length === 1
  const texts = cells.map((pieces) =>
    textOfPieces(
      pieces,
      isOneCell ? isFromRight : isPageFromRight || isMostlyFromRight(pieces),
      isBelowArabic && isOneCell,
    ).trim(),
  )
  const text = (isPageFromRight ? texts.reverse() : texts).join(' ')
  return { text, x, y, width: end - x, size, isFromRight, endsLine: true }
}

/** Of the text's size: no blank is as narrow. */
const STEP = 0.1

/** Nastaliq letters may be drawn with several such signs between them, all called blanks. */
const isStep = (sign: Sign, ...beside: (Sign | undefined)[]): boolean =>
  [sign, ...beside].filter((each) => each && isBlank(each) && each.end - each.x < STEP * each.size)
    .length > 1

/** Letters that LibreOffice takes from another font may begin where the blank before them does. */
function isLastOfBlock(signs: readonly Sign[], place: number): boolean {
  const { block, x, end, size } = signs[place]!
  const next = signs[place + 1]
  return (
    end - x > size / 5 &&
    next !== undefined &&
    next.block === block + 1 &&
    !signs.slice(place + 1).some((sign) => sign.block === block)
  )
}

/** A stop of another font may have the room of the blank beside it, too. */
const isWideStop = ({ text, x, end, size }: Sign): boolean =>
  /^[.,:;!?]$/.test(text) && end - x > size / 2

const isMostlyFromRight = (pieces: readonly Piece[]): boolean =>
  pieces.reduce((more, { kind }) => more + (kind === 'R' ? 1 : kind === 'L' ? -1 : 0), 0) > 0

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
const NEW_WORD = 0.24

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
