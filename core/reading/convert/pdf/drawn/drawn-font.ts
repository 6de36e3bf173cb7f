import type { Outlines } from './known-shapes'
import { type LetterShape, type Outline, shapeOf } from './letter-shapes'

/** By the numbers that a text has for them. */
export type Letters = (string | undefined)[]

/** What the library knows of a font, as far as it is asked here. */
export interface DrawnFont {
  name: string
  composite: boolean
  isType3Font: boolean
  toUnicode: { _map?: Letters }
  /** The names of its letters. */
  differences?: Letters
  toFontChar: (number | undefined)[]
  /** Of its letters, in thousandths of the text's size. */
  widths: (number | undefined)[]
  defaultWidth: number
  renderer: Outlines
  /** Whether letters were told by what they look like. */
  isSeen?: boolean
}

/** Letters without known shapes, and the number of the last one that has one. */
export const OTHER_ALPHABET = /(?=\p{L})[\u0530-\u1dff\u2e80-\ufaff]/u
export const LAST_SURE = '\xff'

export const outlineAt = (font: DrawnFont, code: number): Outline =>
  font.renderer.getPathJs(String.fromCodePoint(font.toFontChar[code] ?? code))
export const shapeAt = (font: DrawnFont, code: number): LetterShape | null =>
  shapeOf(outlineAt(font, code))
