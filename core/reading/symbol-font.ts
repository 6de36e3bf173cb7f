/** What the font Symbol draws from its place 0x20 on; blanks where it has nothing of its own. */
const SYMBOL = [
  ' !∀#∃%&∋()∗+,−./0123456789:;<=>?',
  '≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_',
  ' αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼ ',
  ' '.repeat(32),
  '€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…   ',
  'ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓',
  '◊〈®©™∑           〉∫             ',
].join('')

/** The usual signs of Wingdings: those of forms, of lists, and the arrows that Word puts for `-->`. */
const WINGDINGS: Record<string, string> = {
  '28': '☎',
  '2A': '✉',
  '43': '👍',
  '44': '👎',
  '46': '☞',
  '4A': '☺',
  '4B': '😐',
  '4C': '☹',
  '6C': '●',
  '6E': '■',
  '6F': '☐',
  '71': '❑',
  '76': '❖',
  '78': '☒',
  '95': '•',
  A7: '▪',
  A8: '☐',
  AB: '★',
  D8: '➢',
  DF: '←',
  E0: '→',
  E1: '↑',
  E2: '↓',
  E3: '↖',
  E4: '↗',
  E5: '↙',
  E6: '↘',
  E7: '←',
  E8: '➔',
  F0: '⇨',
  F3: '⇔',
  FB: '✗',
  FC: '✓',
  FD: '☒',
  FE: '☑',
}
const WINGDINGS_2: Record<string, string> = {
  '4F': '✗',
  '50': '✓',
  '52': '☑',
  '54': '☒',
  A3: '☐',
}

const inSymbol = (place: string): string => SYMBOL[Number.parseInt(place, 16) - 0x20]?.trim() ?? ''

/** A sign that Word names by its font and its place there; empty for what isn't known. */
export function fontSign(font = '', place = ''): string {
  const at = place.slice(-2).toUpperCase()
  if (/^symbol$/i.test(font)) return inSymbol(at)
  if (/^wingdings$/i.test(font)) return WINGDINGS[at] ?? ''
  return /^wingdings 2$/i.test(font) ? (WINGDINGS_2[at] ?? '') : ''
}

/**
 * Other programs write them as letters that only the font has, and often don't say which font. What would be
 * letters in Symbol may then as well be a word of an ordinary font; one alone is an α.
 */
export const withFontSigns = (text: string, font = ''): string =>
  text.replace(/[\uf020-\uf0ff]+/g, (letters) =>
    Array.from(letters, (letter) => {
      const at = letter.charCodeAt(0).toString(16).slice(-2).toUpperCase()
      const isSure = !/^wingdings/i.test(font) && (at >= 'A0' || letters.length === 1)
      return fontSign(font, at) || WINGDINGS[at] || (isSure && inSymbol(at)) || letter
    }).join(''),
  )

const SIGN_FONT = /\b(?:symbol|wingdings(?: 2)?)(?=["',;]|$)/i

/** The font of signs that a list of fonts begins with, or nothing. */
export const signFontOf = (fonts: string): string => SIGN_FONT.exec(fonts)?.[0] ?? ''

/** Text that such a font draws as signs, also where letters were typed: `à` is an arrow in Wingdings. */
export const inSignFont = (text: string, font: string): string =>
  text.replace(
    /[!-\u00ff\uf020-\uf0ff]/g,
    (letter) => fontSign(font, letter.charCodeAt(0).toString(16)) || letter,
  )
