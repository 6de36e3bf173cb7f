import { FONT_SIGNS } from './font-signs'

/** What is meant for Wingdings where no font is named: its boxes, dots, faces, hands, and the usual arrows. */
const USUAL_WINGDINGS =
  /[\uf028\uf02a\uf043\uf044\uf046\uf04a-\uf04c\uf06c\uf06e\uf06f\uf071\uf076\uf078\uf0a7\uf0a8\uf0ab\uf0d8\uf0df-\uf0e8\uf0f0\uf0f3\uf0fb-\uf0fe]/

const signAt = (font: string, code: number): string =>
  FONT_SIGNS.get(font.toLowerCase())?.[(code % 0x100) - 0x20]?.trim() ?? ''

/** A sign that Word names by its font and its place there; empty for what isn't known. */
export const fontSign = (font = '', place = ''): string => signAt(font, Number.parseInt(place, 16))

/**
 * Other programs write them as letters that only the font has, and often don't say which font. What would be
 * letters in Symbol may then as well be a word of an ordinary font; one alone is an α.
 */
export const withFontSigns = (text: string): string =>
  text.replace(/[\uf020-\uf0ff]+/g, (letters) =>
    Array.from(letters, (letter) => {
      const code = letter.charCodeAt(0)
      if (USUAL_WINGDINGS.test(letter)) return signAt('wingdings', code)
      return ((code >= 0xf0a0 || letters.length === 1) && signAt('symbol', code)) || letter
    }).join(''),
  )

/** The font of signs that a list of fonts begins with, or nothing. */
export const signFontOf = (fonts: string): string => {
  const first = /[^\s"',;][^"',;]*/.exec(fonts)?.[0].trim() ?? ''
  return FONT_SIGNS.has(first.toLowerCase()) ? first : ''
}

/** Text that such a font draws as signs, also where letters were typed: `à` is an arrow in Wingdings. */
export const inSignFont = (text: string, font: string): string =>
  text.replace(/[!-\u00ff\uf020-\uf0ff]/g, (letter) => signAt(font, letter.charCodeAt(0)) || letter)
