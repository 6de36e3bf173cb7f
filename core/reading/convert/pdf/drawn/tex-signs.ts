import type { PdfItem } from './pdf-item'

/** What TeX draws with its own fonts, unless told otherwise. */
export const TEX_SIGN = /[\u0084\u0088≪≫]/g

const SIGNS = new Map([
  ['\u0084', '†'],
  ['\u0088', '•'],
])
/** French quotes are two signs for numbers, of which a formula has one. */
const WITH_QUOTES = new Map([...SIGNS, ['≪', '«'], ['≫', '»']])

/** What those signs mean on a page. */
export function signsOfTex(items: readonly PdfItem[]): ReadonlyMap<string, string> {
  const has = (sign: string) => items.some(({ text }) => text.includes(sign))
  return has('≪') && has('≫') ? WITH_QUOTES : SIGNS
}

/** Behind these apostrophes no French word goes on, and before "l’" no other. */
const CARON = /([dtlL])’(?![\p{Lu}aeiouhyàâéèêîô])|(?<=\p{Ll})(l)’(?=\p{Ll})/gu

/** Where its fonts have no ď, ť and ľ, TeX draws an apostrophe for the caron: on a Czech or Slovak page that has none. */
export function withCarons(items: readonly PdfItem[]): (line: string) => string {
  const has = (sign: RegExp) => items.some(({ text }) => sign.test(text))
  if (!has(/[dtlL]’/) || has(/[ďťľ]/) || !(has(/[ěřů]/) || (has(/ô/) && has(/[čšž]/))))
    return (line) => line
  return (line) =>
    line.replace(CARON, (_, letter, within) => `${letter ?? within}\u030c`.normalize('NFC'))
}
