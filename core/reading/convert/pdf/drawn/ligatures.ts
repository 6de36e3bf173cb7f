import { type DrawnFont, type Letters, outlineAt, shapeAt } from './drawn-font'
import { difference, type LetterShape, shapeOfAll } from './letter-shapes'

const LIGATURES = ['ﬀ', 'ﬁ', 'ﬂ', 'ﬃ', 'ﬄ']
/** What Ghostscript calls them, whichever of them a row begins with. */
const TOLD = [...'ûüýþÿ']
const ACCENTED = /^[À-ú]$/

/** Whether a font has its accented letters in their usual order: then "û" and "ü" are among them. */
const isInOrder = (map: Letters, first: number): boolean =>
  map.some((told, code) => ACCENTED.test(told ?? '') && told!.charCodeAt(0) - code === 0xfb - first)

/** Puts right the rows of signs for "fi" and its likes: they look like the letters that the font draws for itself. */
export function findLigatures(font: DrawnFont, map: Letters): void {
  const besideEachOther = (sign: string): LetterShape | null => {
    const codes = Array.from(sign.normalize('NFKC'), (letter) => map.indexOf(letter))
    if (codes.includes(-1)) return null
    let end = 0
    return shapeOfAll(
      codes.map((code) => {
        const from = end
        end += (font.widths[code] ?? font.defaultWidth) / 1000
        return { outline: outlineAt(font, code), from }
      }),
    )
  }
  for (const [first, told] of map.entries()) {
    if (told !== TOLD[0] || map[first + 1] !== TOLD[1] || isInOrder(map, first)) continue
    const length = TOLD.findIndex((letter, at) => map[first + at] !== letter)
    const row = TOLD.slice(0, length < 0 ? TOLD.length : length).map((_, at) =>
      shapeAt(font, first + at),
    )
    const known = LIGATURES.map(besideEachOther)
    const apart = LIGATURES.slice(0, LIGATURES.length - row.length + 1).map((_, start) =>
      row.reduce((sum, shape, at) => {
        const own = known[start + at]
        return sum + (shape && own ? difference(shape, own) : 1)
      }, 0),
    )
    const least = Math.min(...apart)
    // A heading in bold letters may have no "f" of its own.
    if (least >= row.length) continue
    const start = apart.indexOf(least)
    for (const at of row.keys()) map[first + at] = LIGATURES[start + at]
  }
}
