const PAIR = /(\p{Script=Hangul})(?=( ?)(\p{Script=Hangul}))/gu

/** Particles, and what verbs are made of: no word of their own. */
const ENDING =
  /^(?:[을를은는가의에와과로도며요고면다]|에서|에게|에는|으로|까지|부터|처럼|보다|들[은을이의]?|하(?:고|지|는|여|거나|려면)|합니다|했습니다|되(?:지|는|어|었습니다)|됩니다|습니다|입니다|니다)(?=[\s.,!?)]|$)/

/** Of the ends of lines that tell: in a text that parts no words, fewer seem to. */
const FEW = 0.15

/**
 * Korean has blanks between its words, but most programs end a line within one, and without a hyphen. Tells
 * whether two lines do so: the second begins with an ending; or by the text's other words: it has this one, or the
 * two syllables stand side by side in words and never where one ends.
 */
export function partedKorean(texts: readonly string[]): (above: string, line: string) => boolean {
  const words = new Set<string>()
  const inWords = new Set<string>()
  const between = new Set<string>()
  for (const text of texts) {
    const pairs = [...text.matchAll(PAIR)]
    if (pairs.length > 0) for (const word of text.split(' ').slice(1, -1)) words.add(word)
    for (const [, first, blank, second] of pairs) (blank ? between : inWords).add(first! + second!)
  }
  const isParted = (above: string, line: string): boolean => {
    const pair = above.slice(-1) + line.slice(0, 1)
    if (!/^\p{Script=Hangul}{2}$/u.test(pair)) return false
    const whole = above.slice(above.lastIndexOf(' ') + 1) + line.split(' ', 1)[0]!
    return ENDING.test(line) || words.has(whole) || (inWords.has(pair) && !between.has(pair))
  }
  if (inWords.size === 0) return () => false
  const ends = texts.slice(1).map((text, at) => isParted(texts[at]!, text))
  // Short paragraphs have few ends that tell.
  const isSure = texts.filter((text) => ENDING.test(text)).length > 1
  return isSure || ends.filter(Boolean).length > FEW * ends.length ? isParted : () => false
}
