/** From 128 on, as TeX numbers the letters of all languages; up to 191, others than anybody else. */
const LETTERS =
  'ĂĄĆČĎĚĘĞĹĽŁŃŇŊŐŔŘŚŠŞŤŢŰŮŸŹŽŻĲİđ§ăąćčďěęğĺľłńňŋőŕřśšşťţűůÿźžżĳ¡¿£ÀÁÂÃÄÅÆÇÈÉÊËÌÍÎÏÐÑÒÓÔÕÖŒØÙÚÛÜÝÞẞàáâãäåæçèéêëìíîïðñòóôõöœøùúûüýþß'
const LIGATURES = ['ff', 'fi', 'fl', 'ffi', 'ffl']

const numbered = (from: number, signs: readonly string[]): Record<number, string> =>
  Object.fromEntries(signs.map((sign, at) => [from + at, sign]))

/** Both orders have them in the places of the straight ones. */
const QUOTES = { 39: '’', 96: '‘' }

/**
 * Fonts that TeX draws as pictures call their letters by number alone: "a28" is ﬁ. The older of its two orders, of
 * English texts, has that ligature at 12.
 */
export const TEX_LETTERS = {
  old: {
    ...QUOTES,
    ...numbered(11, LIGATURES),
    ...numbered(25, ['ß', 'æ', 'œ', 'ø', 'Æ', 'Œ', 'Ø']),
    ...{ 34: '”', 92: '“', 123: '–', 124: '—' },
  },
  all: {
    ...QUOTES,
    ...numbered(13, ['‚', '‹', '›', '“', '”', '„', '«', '»', '–', '—']),
    ...numbered(25, ['ı', 'ȷ', ...LIGATURES]),
    ...numbered(128, [...LETTERS]),
  },
  /** A font of signs alone, of which texts need few. */
  signs: { 191: '€' },
}
