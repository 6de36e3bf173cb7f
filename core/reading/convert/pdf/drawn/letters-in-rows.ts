import { type DrawnFont, LAST_SURE, type Letters, OTHER_ALPHABET } from './drawn-font'
import { UNREADABLE } from './unreadable'

/** How many letters before each seem to count up to it. */
export function placesInRows(map: Readonly<Letters>): number[] {
  const places: number[] = []
  for (const [code, told] of map.entries()) {
    const isNext =
      told?.length === 1 && map[code - 1] === String.fromCharCode(told.charCodeAt(0) - 1)
    places[code] = isNext ? places[code - 1]! + 1 : 0
  }
  return places
}

/**
 * Browsers draw some fonts letter by letter, in many parts: documents in which those of other alphabets were among
 * them, and the places that Latin ones have in all fonts of these.
 */
const strangers = new WeakSet<object>()
const LAST_LATIN = 0x17f

const PLACE = /^g[\dA-F]+$/
/** Further apart, two letters hardly stand in one row. */
const LONGEST_ROW = 100
/** So many letters of a row may be missing in a font, or be there twice. Of Korean, it has all. */
const MOST_MISSING = 4
const KOREAN = /[가-힣]/

interface Sure {
  letter: number
  place: number
}

/**
 * Fonts that keep their own numbers have the letters of an alphabet in their order. Where those on both sides that are
 * told for certain say the same, so is a row between them. In the parts of a font, one side has to do: there only rows
 * were lost, and mostly a single letter beside it can have become what is told.
 */
export function findInRows(
  font: DrawnFont,
  map: Letters,
  before: readonly number[],
  document: object,
): void {
  const placeOf = (code: number): number => {
    const name = font.differences?.[code] ?? ''
    if (font.composite) return code
    return PLACE.test(name) ? Number.parseInt(name.slice(1), 16) : 0
  }
  if (map.some((told) => told?.length === 1 && OTHER_ALPHABET.test(told))) strangers.add(document)
  const isInParts = font.isType3Font && strangers.has(document)
  const sure: Sure[] = []
  const rows: { code: number; place: number; told: number; length: number }[] = []
  for (const [code, told] of map.entries()) {
    const place = told?.length === 1 && placeOf(code)
    if (!place) continue
    // Some fonts call 一 a radical.
    if (told > LAST_SURE) sure.push({ letter: told.normalize('NFKC').charCodeAt(0), place })
    else if (before[code] === 0) rows.push({ code, place, told: told.charCodeAt(0), length: 1 })
    else if (rows.length > 0) rows.at(-1)!.length++
  }
  sure.sort((a, b) => a.place - b.place)
  for (const { code, place, told, length } of rows) {
    if (isInParts && length === 1) continue
    const above = sure.findLast((each) => each.place < place)
    const below = sure.find((each) => each.place > place)
    const mayBegin = (letter: number) =>
      ((letter >> 8) | (letter & 0xff)) === told &&
      letter > (above?.letter ?? 0) &&
      letter + length <= (below?.letter ?? 0xffff)
    const [first, second] = [above, below].flatMap((each) =>
      each && Math.abs(each.place - place) < LONGEST_ROW ? each.letter + place - each.place : [],
    )
    const starts = new Set<number>()
    if (first !== undefined && first === second) starts.add(first)
    else if (isInParts)
      for (const start of [first, second]) {
        if (start === undefined) continue
        const most = KOREAN.test(String.fromCharCode(start)) ? 0 : MOST_MISSING
        for (let each = start - most; each <= start + most; each++) starts.add(each)
      }
    const [start, other] = [...starts].filter(mayBegin)
    for (let next = 0; next < length; next++)
      if (start !== undefined && other === undefined)
        map[code + next] = String.fromCharCode(start + next)
      else if (isInParts && place > LAST_LATIN) map[code + next] = UNREADABLE
  }
}
