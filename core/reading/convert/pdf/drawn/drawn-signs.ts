import { OpenPieces, type PieceOfText, type TextMark, type ToldElements } from '../told/told-parts'
import { UNREADABLE, UNTOLD } from './unreadable'

interface DrawnSign {
  sign: string
  /** How it is turned, how large, and where it begins, as a PDF writes that. */
  from: number[]
  end: [x: number, y: number]
  /** Those of one block were drawn in one go. */
  block: number
}

/** What the library tells of each sign, and of a part of the page, when it is asked for text as it stands. */
export type SignOrMark = DrawnSign | ToldElements | (TextMark & { actual?: string | null })

/** Their signs stand above, below and before each other, and don't lie in the file as they are read. */
const IS_COMPLEX =
  /[\p{Script=Hebrew}\p{Script=Arabic}\p{Script=Devanagari}\p{Script=Bengali}\p{Script=Tamil}\p{Script=Gurmukhi}\p{Script=Gujarati}\p{Script=Oriya}\p{Script=Telugu}\p{Script=Kannada}\p{Script=Malayalam}\p{Script=Sinhala}\p{Script=Ethiopic}\p{Script=Armenian}\p{Script=Georgian}\p{Script=Khmer}\p{Script=Myanmar}\p{Script=Lao}]/u
/** Looking for scripts takes ten times as long, and most texts have no sign beyond these. */
const BEYOND_LATIN = /[\u0530-\u1fff\u2c00-\uffff]/

export const isComplex = (text: string): boolean => BEYOND_LATIN.test(text) && IS_COMPLEX.test(text)

export const FROM_RIGHT = /(?=\p{L})[\p{Script=Hebrew}\p{Script=Arabic}]/u

/** Places are those of a page that is turned until the sign stands upright. */
export interface Sign extends Partial<PieceOfText> {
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
  /** In sixteenths of a full turn. */
  turn: number
  /** As the font has them, where the file says what they stand for. */
  drawn?: readonly Sign[]
}
export const ARABIC = /^(?=\p{L})\p{Script=Arabic}/u

export const isBlank = ({ text }: Sign): boolean => /^\s+$/.test(text)
export const isJoiner = ({ text }: { text: string }): boolean => /^[\u200c\u200d]$/.test(text)
export const isUntold = ({ text }: { text: string }): boolean =>
  text.codePointAt(0)! >= UNTOLD || text.startsWith(UNREADABLE)
/** What a font doesn't tell, and what takes no room, is an accent; WeasyPrint draws half of لا so. */
export const isMark = ({ text, x, end }: Sign): boolean =>
  /^[\p{M}\u200c\u200d]+$/u.test(text) || (end - x < 0.01 && text.codePointAt(0)! >= UNTOLD)

/** Where a part has a text that it stands for, its signs are that text. Null where the library told of none. */
export function signsOf(drawn: readonly SignOrMark[]): Sign[] | null {
  const signs: Sign[] = []
  let part: { text: string; first: number; inner: number } | null = null
  /** How many parts are open since one that is to be read from the right. */
  let turned = 0
  let at = 0
  const pieces = new OpenPieces()
  for (const each of drawn) {
    // A library that couldn't be mended tells of words instead.
    if ('str' in each) return null
    if ('sign' in each) {
      signs.push(signOf(each, at++, turned > 0, pieces.innermost))
      continue
    }
    pieces.see(each)
    if ('owners' in each) continue
    if (each.type.startsWith('begin')) {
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
  return withJoinersAsBlanks(signs)
}

/** Of the text's size: what joins or parts letters takes no room. */
const BLANK = 0.15

/** A font may have one sign for a blank and for what parts two letters of a Persian word: the next letter lies over that. */
function withJoinersAsBlanks(signs: Sign[]): Sign[] {
  const isOver = (other: Sign | undefined, place: number) =>
    other !== undefined && other.x < place && other.end > place
  for (const [at, sign] of signs.entries()) {
    if (sign.text !== '\u200c' || sign.end - sign.x < BLANK * sign.size) continue
    const middle = (sign.x + sign.end) / 2
    // The next letter may be the narrow end of one that reaches further.
    if (![-2, -1, 1, 2].some((step) => isOver(signs[at + step], middle))) sign.text = ' '
  }
  return signs
}

/** How high letters are drawn: those that a program slants for want of italic ones are no larger than others. */
export function drawnSize([across = 1, rise = 0, skew = 0, height = 0]: readonly number[]): number {
  const width = Math.hypot(across, rise)
  return width > 0 ? Math.abs(across * height - rise * skew) / width : Math.hypot(skew, height)
}

function signOf(
  { sign, from, end, block }: DrawnSign,
  at: number,
  isTurned: boolean,
  piece: PieceOfText | undefined,
): Sign {
  const [across = 1, rise = 0, skew = 0, height = 0, left = 0, bottom = 0] = from
  const isMirrored = across * height < rise * skew
  const angle = isMirrored ? Math.atan2(-rise, -across) : Math.atan2(rise, across)
  const [cos, sin] = angle === 0 ? [1, 0] : [Math.cos(angle), Math.sin(angle)]
  const [start, stop] = [left * cos + bottom * sin, end[0] * cos + end[1] * sin]
  return {
    text: sign,
    x: Math.min(start, stop),
    end: Math.max(start, stop),
    y: bottom * cos - left * sin,
    size: drawnSize(from),
    at,
    block,
    isTurned,
    turn: Math.round((8 * angle) / Math.PI),
    part: piece?.part,
    told: piece?.told ?? null,
  }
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
  return [{ ...widest, text, x, y, end: isJoiner({ text }) ? x : end, drawn: signs }]
}
