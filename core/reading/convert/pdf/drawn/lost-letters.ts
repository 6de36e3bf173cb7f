import { type DrawnFont, LAST_SURE, type Letters, OTHER_ALPHABET, shapeAt } from './drawn-font'
import type { Outlines } from './known-shapes'
import { difference, shapeOf } from './letter-shapes'
import { type Glyph, lettersByLooks, type Reading, UNLIKE } from './letters-by-looks'
import { findInRows, placesInRows } from './letters-in-rows'
import { findLigatures } from './ligatures'
import { UNREADABLE } from './unreadable'

/** What the file says of a font's letters. */
interface Told {
  /** By their names. */
  fallbackToUnicode?: Readonly<Letters>
  hasIncludedToUnicodeMap: boolean
  hasEncoding: boolean
}

/**
 * Where a font's table told of several letters in a row, Ghostscript 10.00 wrote both halves of the first one's number
 * into each other, and counted on from there: "а", 0430, became 0034, a 4. `before` counts those that may stand before
 * the letter in its row.
 */
function mayBe(letter: string, told: string, before: number): boolean {
  const [high, low] = [letter.charCodeAt(0) >> 8, letter.charCodeAt(0) & 0xff]
  for (let place = 0; place <= Math.min(before, low); place++)
    if ((high | (low - place)) + place === told.charCodeAt(0)) return true
  return false
}

/** Where a sign is two letters, only the lower half of the second one's number is left, behind that of the first. */
function bothOf(told: string): string {
  const [first, second] = [told.charCodeAt(0), told.charCodeAt(1)]
  if (told.length !== 2 || first < 0x100 || second >> 8 !== (first & 0xff)) return told
  const letter = String.fromCharCode((first & 0xff00) | (second & 0xff))
  const isWhole = /\p{M}/u.test(told[0]!)
    ? /[\u0901-\u0903\u0e32]/.test(letter)
    : /[\u0900-\u0d7f]/.test(letter) || (told[0] === 'ل' && /[\u0621-\u064a]/.test(letter))
  // Of three, the sum of the first and the last one is left.
  return isWhole ? told[0] + letter : UNREADABLE
}

/** What the library's list of names lacks: TeX draws French quotes with them. */
const TEX_NAMES = new Map([
  ['lessmuch', '≪'],
  ['greatermuch', '≫'],
])

/** What a glyph is called that has no letter's name. */
const NUMBERED = /^(?:cid|glyph|gid|g)\d+$/i

/** Fonts of Chinese, Japanese and Korean number the signs of ASCII in its order, a blank being 1. */
const isAsNumbered = (name: string, told: string): boolean =>
  name.startsWith('cid') && Number(name.slice(3)) + 31 === told.charCodeAt(0)

/** Looking further from all letters, a font is of another alphabet. A few glyphs say less about it. */
const STRANGE = 0.6
const FEW = 5
const VERY_STRANGE = 0.7

/** The glyphs whose letters may be wrong: none that has a letter's name, and no blank. */
function glyphsOf(font: DrawnFont, map: Readonly<Letters>, isUntold: boolean): Glyph[] {
  if (font.isType3Font) return []
  const missing = shapeOf(font.renderer.getPathJs('\uffff'))
  return [...map.entries()].flatMap(([code, told]) => {
    if (told?.length !== 1 || told > LAST_SURE || told === '\t') return []
    const name = font.differences?.[code] ?? ''
    if (!font.composite && !isUntold && !NUMBERED.test(name)) return []
    if (isAsNumbered(name, told)) return []
    const shape = shapeAt(font, code)
    const isDrawn = shape && !(missing && difference(shape, missing) === 0)
    return isDrawn ? { code, told, shape } : []
  })
}

/** No letter is as small as a full stop, in parts of the text's size. */
const SMALLEST = 0.2
/** A figure of an Arabic font looks like any other. */
const ALIKE = 0.1

const isAsTold = (glyph: Glyph, { letters }: Reading): boolean => {
  const { width, top } = glyph.shape
  const guess = letters.get(glyph)
  return (
    (glyph.told === '.' && width < SMALLEST && top < SMALLEST) ||
    (guess?.letter === glyph.told && guess.by < ALIKE)
  )
}

const isOtherLetter = (told: string | undefined): boolean =>
  told?.length === 1 && OTHER_ALPHABET.test(told)

/** Of the glyphs around it in its row. */
const ENOUGH = 2

/**
 * Whether nothing speaks against what the table told: only rows of letters were lost, so one is right that stands in none
 * where others of its alphabet are, or in one whose other signs look as told. The "1" of an Arabic font has no foot.
 */
function isSurelyTold(
  { code, told }: Glyph,
  { letters }: Reading,
  map: Readonly<Letters>,
): boolean {
  const first = told.charCodeAt(0) - code
  const isInRow = (other: number) => map[other]?.charCodeAt(0) === first + other
  const isAlone = !isInRow(code - 1) && !isInRow(code + 1)
  if (isAlone)
    return (
      map.some(isOtherLetter) ||
      (told > '~' &&
        [...letters.values()].some(
          ({ glyph, letter }) =>
            glyph.told > '~' && glyph.code !== code && isInRow(glyph.code) && letter === glyph.told,
        ))
    )
  const alike = [...letters.values()].filter(
    ({ glyph, letter, by }) => isInRow(glyph.code) && letter === glyph.told && by < 2 * ALIKE,
  )
  return alike.length >= ENOUGH
}

/** Which glyphs are letters of an alphabet without known shapes, or none of those that the font seems to tell. */
function strangersIn({ letters, mean }: Reading, isUntold: boolean): (glyph: Glyph) => boolean {
  if (mean > (letters.size > FEW ? STRANGE : VERY_STRANGE) && !isUntold) return () => true
  const beyond = [...letters.values()].filter(({ glyph }) => glyph.told > '~')
  const apart = beyond.reduce((sum, { by }) => sum + by, 0) / beyond.length
  const areBeyond = isUntold || (beyond.length > FEW && apart > STRANGE)
  return (glyph) => areBeyond && glyph.told > '~' && (letters.get(glyph)?.by ?? 1) > UNLIKE
}

/**
 * Puts right which letters a font of Ghostscript's draws, as far as the file or their looks tell; the others are
 * unreadable. `named` are those that have a name.
 */
export async function findLostLetters(
  font: DrawnFont,
  { fallbackToUnicode: named, hasIncludedToUnicodeMap, hasEncoding }: Told,
  document: object,
  outlinesOf: (font: Uint8Array) => Outlines,
): Promise<void> {
  const map = font.toUnicode._map
  if (!map) return
  const before = placesInRows(map)
  map.forEach((told, code) => {
    const name = font.composite
      ? undefined
      : (named?.[code] ?? TEX_NAMES.get(font.differences?.[code] ?? ''))
    if (told)
      map[code] =
        name && told.length === 1 && mayBe(name, told, before[code]!) ? name : bothOf(told)
  })
  findInRows(font, map, before, document)
  findLigatures(font, map)
  const isUntold = !font.composite && !hasIncludedToUnicodeMap && !hasEncoding
  const glyphs = glyphsOf(font, map, isUntold)
  if (glyphs.length === 0) return
  const sure = new Set(map.flatMap((told) => (told?.length === 1 && told > LAST_SURE ? told : [])))
  const reading = await lettersByLooks(
    font.name,
    glyphs,
    sure,
    (letter, { code, told }) => (isUntold ? letter === told : mayBe(letter, told, before[code]!)),
    outlinesOf,
  )
  const isStranger = strangersIn(reading, isUntold)
  for (const glyph of glyphs) {
    if (isAsTold(glyph, reading) || (!isUntold && isSurelyTold(glyph, reading, map))) continue
    const letter = isStranger(glyph) ? UNREADABLE : reading.letters.get(glyph)?.letter
    if (!letter || letter === glyph.told) continue
    map[glyph.code] = letter
    font.isSeen ||= /\p{L}/u.test(letter)
  }
}
