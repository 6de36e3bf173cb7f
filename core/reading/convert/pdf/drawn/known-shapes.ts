import { readFile } from '../../../../system/read-file'
import { inLibrary } from './in-library'
import { difference, type LetterShape, type Outline, shapeOf } from './letter-shapes'

export interface Outlines {
  getPathJs(letter: string): Outline
}

/** Letters and signs of the fonts that the library brings along, from their first to their last number. */
const KNOWN = [
  [0x21, 0x17f],
  [0x218, 0x21b],
  [0x386, 0x3ce],
  [0x401, 0x45f],
  [0x490, 0x491],
  [0x2010, 0x203a],
  [0x20ac, 0x20ac],
  [0x2116, 0x2122],
  [0x2190, 0x2193],
  [0x2260, 0x2265],
  [0x25a0, 0x25a1],
  [0x25cb, 0x25cf],
] as const

const shapes = new Map<string, ReadonlyMap<string, LetterShape>>()

/** What letters look like in a font as bold and as slanted as the one of this name. */
export async function knownShapes(
  name: string,
  outlinesOf: (font: Uint8Array) => Outlines,
): Promise<ReadonlyMap<string, LetterShape>> {
  const bold = /bold|black|heavy|demi/i.test(name) ? 'Bold' : ''
  const style = bold + (/italic|oblique/i.test(name) ? 'Italic' : '') || 'Regular'
  const before = shapes.get(style)
  if (before) return before
  const font = await readFile(inLibrary(`standard_fonts/LiberationSans-${style}.ttf`))
  const outlines = outlinesOf(withFirstNames(font))
  const missing = shapeOf(outlines.getPathJs('\uffff'))
  const known = new Map<string, LetterShape>()
  for (const [first, last] of KNOWN)
    for (let code = first; code <= last; code++) {
      const letter = String.fromCharCode(code)
      const shape = shapeOf(outlines.getPathJs(letter))
      if (shape && !(missing && difference(shape, missing) === 0)) known.set(letter, shape)
    }
  const box = known.get('□')
  if (box) known.set('☐', box)
  shapes.set(style, known)
  return known
}

/** Where a font has several tables of its letters' numbers, the library reads the second one; the first has all. */
function withFirstNames(font: Buffer): Buffer {
  for (let at = 12; at < 12 + 16 * font.readUInt16BE(4); at += 16)
    if (font.toString('latin1', at, at + 4) === 'cmap')
      font.writeUInt16BE(1, font.readUInt32BE(at + 8) + 2)
  return font
}
