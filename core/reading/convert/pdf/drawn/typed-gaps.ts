import { ARABIC, FROM_RIGHT, isBlank, type Sign } from './drawn-signs'
import { isRaised, NOTE_FIGURE } from './raised-signs'
import type { SeenLine } from './seen-lines'

/** Of the text's size: a gap as wide is a blank where the file has none … */
const BLANK = 0.15
/** … and where it has them, one between two cells. */
const CELLS = 0.6
/** Where it has none, one between two cells is wider than any blank: TeX leaves as much in a table of large type. */
const CELLS_WITHOUT_BLANKS = 0.96

/** Of the text's size: joined letters leave no more between them. */
const WIDEST_JOINED = 1

/** What stands before a sign where the file has no blank. */
export function gapBefore(
  line: SeenLine,
  place: number,
  hasBlanks: boolean,
): 'cell' | 'blank' | null {
  const [before, sign] = [line.signs[place - 1], line.signs[place]!]
  if (!before) return null
  const free = (sign.x - before.end) / line.size
  if (hasBlanks && free < STRETCHED && isStretchedWithin(line, place)) return null
  // Joined letters may leave more free than a blank takes. Ghostscript may draw a table's whole row in one go.
  if (hasBlanks && free < WIDEST_JOINED && isOneWord(before, sign)) return null
  const isSmall = NOTE_FIGURE.test(sign.text) && isRaised(sign, line)
  const isApart = hasBlanks && !isSmall && isNewWord(line, place)
  const isCell = isApart || free > (hasBlanks ? CELLS : CELLS_WITHOUT_BLANKS)
  if (isCell && !isBlank(sign) && !isBlank(before)) return 'cell'
  return free > (hasBlanks && !isApart ? CELLS : BLANK) ? 'blank' : null
}

/** Whether a blank that the file has was typed: some only fill the place of other signs. */
export function isTyped({ signs, isFromRight }: SeenLine, place: number): boolean {
  const [before, blank, next] = [signs[place - 1], signs[place]!, signs[place + 1]]
  // Some are drawn below letters of another font.
  const isBelow =
    !isFromRight &&
    before &&
    !isBlank(before) &&
    before.block !== blank.block &&
    before.end > blank.end - 0.1
  const hasRoom =
    (next?.x ?? blank.end) - blank.x > blank.size / 20 ||
    (next && isWideStop(next)) ||
    isLastOfBlock(signs, place)
  return !isBelow && hasRoom && !isStep(blank, before, next)
}

const isOneWord = (before: Sign, sign: Sign): boolean =>
  before.block === sign.block && ARABIC.test(before.text) && ARABIC.test(sign.text)

const ENCLOSES = /^["'“”„‘’()[\]«»‹›]/

/** A stroke beside a figure is its minus, and one beside a letter joins both, as in כ-60. */
const isOfBoth = ({ text }: Sign, beside: Sign | undefined): boolean =>
  ENCLOSES.test(text) || (/^[–-]/.test(text) && !/^\p{N}/u.test(beside?.text ?? ''))

/** Of the text's size: a tab leaves more. */
const STRETCHED = 1.5

/** A justified line is stretched between a stroke and the figure behind it, too, as in ל-1,200. */
function isStretchedWithin({ signs }: SeenLine, place: number): boolean {
  const [figure, stroke, letter] = signs.slice(place - 1, place + 2)
  return (
    /^\p{N}/u.test(figure!.text) &&
    stroke!.text === '-' &&
    FROM_RIGHT.test(letter?.text ?? '') &&
    Boolean(stroke!.told) &&
    stroke!.told!.id === figure!.told?.id
  )
}

/** Of the text's size: office programs leave nearly as much beside other figures. */
const NEW_WORD = 0.24

/** Where the file has blanks, a narrow gap is one between two cells that were drawn each for itself. */
function isNewWord({ signs }: SeenLine, place: number): boolean {
  const [before, sign] = [signs[place - 1]!, signs[place]!]
  return (
    sign.x - before.end > NEW_WORD * sign.size &&
    before.block !== sign.block &&
    !isOfBoth(before, signs[place - 2]) &&
    !isOfBoth(sign, signs[place + 1])
  )
}

/** Of the text's size: no blank is as narrow. */
const STEP = 0.1

/** Nastaliq letters may be drawn with several such signs between them, all called blanks. */
const isStep = (sign: Sign, ...beside: (Sign | undefined)[]): boolean =>
  [sign, ...beside].filter((each) => each && isBlank(each) && each.end - each.x < STEP * each.size)
    .length > 1

/** In signs. */
const FURTHEST = 200

/** Letters that LibreOffice takes from another font may begin where the blank before them does. */
function isLastOfBlock(signs: readonly Sign[], place: number): boolean {
  const { block, x, end, size } = signs[place]!
  const next = signs[place + 1]
  return (
    end - x > size / 5 &&
    next !== undefined &&
    next.block === block + 1 &&
    !signs.slice(place + 1, place + FURTHEST).some((sign) => sign.block === block)
  )
}

/** A stop of another font may have the room of the blank beside it, too. */
const isWideStop = ({ text, x, end, size }: Sign): boolean =>
  /^[.,:;!?]$/.test(text) && end - x > size / 2
