import type { PdfItem } from './pdf-extractor'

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
