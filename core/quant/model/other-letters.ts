/** Chinese characters that scales have, as they are written in Taiwan, and the same in the usual way. */
const TRADITIONAL = '滿會從來沒總經較無點難簡單時幾個週頻極強對應該過還並'
const SIMPLIFIED = '满会从来没总经较无点难简单时几个周频极强对应该过还并'

/** Serbian has two alphabets, letter by letter. */
const CYRILLIC = 'абвгдђежзијклмнопрстћуфхцчш'
const LATIN = 'abvgdđežzijklmnoprstćufhcčš'
const PAIRS: Readonly<Record<string, string>> = { љ: 'lj', њ: 'nj', џ: 'dž' }

const LETTERS: ReadonlyMap<string, string> = new Map([
  ...[...TRADITIONAL].map((letter, at) => [letter, [...SIMPLIFIED][at]!] as const),
  ...[...CYRILLIC].map((letter, at) => [letter, LATIN[at]!] as const),
  ...Object.entries(PAIRS),
])

/** A text in the letters that our lists of words have; small, as `norm` gives it. */
export const inUsualLetters = (text: string): string =>
  [...text.toLowerCase()].map((letter) => LETTERS.get(letter) ?? letter).join('')

/** Letters that no other language writes, so that a text is Serbian or Macedonian. */
const SERBIAN = /[ђјљњћџ]/iu

export const inLatin = (text: string): string => (SERBIAN.test(text) ? inUsualLetters(text) : text)
