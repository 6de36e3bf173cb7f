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
const WINGDINGS: Record<number, string> = {
  74: '☺',
  76: '☹',
  108: '●',
  110: '■',
  111: '☐',
  167: '▪',
  168: '☐',
  171: '★',
  216: '➢',
  223: '←',
  224: '→',
  225: '↑',
  226: '↓',
  227: '↖',
  228: '↗',
  229: '↙',
  230: '↘',
  231: '←',
  232: '➔',
  240: '⇨',
  243: '⇔',
  251: '✗',
  252: '✓',
  253: '☒',
  254: '☑',
}
const WINGDINGS_2: Record<number, string> = {
  79: '✗',
  80: '✓',
  82: '☑',
  84: '☒',
  163: '☐',
}

const inSymbol = (place: number): string => SYMBOL[place - 0x20]?.trim() ?? ''

/** A sign that Word names by its font and its place there; empty for what isn't known. */
export function fontSign(font = '', place = ''): string {
  const at = Number.parseInt(place.slice(-2), 16)
  if (/^symbol$/i.test(font)) return inSymbol(at)
  if (/^wingdings$/i.test(font)) return WINGDINGS[at] ?? ''
  return /^wingdings 2$/i.test(font) ? (WINGDINGS_2[at] ?? '') : ''
}

/**
 * Other programs write them as letters that only the font has, and don't say which font. What would be a
 * letter in Symbol may as well be one of an ordinary font.
 */
export const withFontSigns = (text: string): string =>
  text.replace(/[\uf020-\uf0ff]/g, (letter) => {
    const at = letter.charCodeAt(0) & 0xff
    return WINGDINGS[at] || (at >= 0xa0 && inSymbol(at)) || letter
  })
