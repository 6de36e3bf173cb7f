import { TextDecoder } from 'node:util'
import { computerLanguages } from '../system/computer-languages'
import { koreanText } from './korean-text'

/** In which a language's spreadsheets write plain texts, and its letters beyond a to z. */
interface Writing {
  encoding: string
  letters: RegExp
  /** What no word of the language has, but others do in its place: `Muńoz` is a Muñoz. */
  never?: RegExp
  /** Those of a script of its own stand in words of their own. */
  isScript?: true
}

const latin = (encoding: string, letters: string, never?: RegExp): Writing => ({
  encoding,
  letters: new RegExp(`[${letters}${letters.toUpperCase()}]`),
  ...(never && { never }),
})

const script = (encoding: string, ...scripts: string[]): Writing => ({
  encoding,
  letters: new RegExp(`[${scripts.map((name) => `\\p{Script=${name}}`).join('')}]`, 'u'),
  isScript: true,
})

const KOREAN = 'euc-kr'
const CYRILLIC = script('windows-1251', 'Cyrillic')
const ARABIC = script('windows-1256', 'Arabic')
const SOUTH_SLAVIC = latin('windows-1250', 'čćđšž')

const WRITINGS: Readonly<Record<string, Writing>> = {
  pl: latin('windows-1250', 'ąćęłńóśźż', /[ćńśź][aeiouyóąę]|v\p{L}?[ćę]/giu),
  cs: latin('windows-1250', 'áčďéěíňóřšťúůýž', /(?<![bdfmnptv])ě|[aeiou]ů|ď[nst]|ff[čň]/giu),
  sk: latin(
    'windows-1250',
    'áäčďéíĺľňóôŕšťúýž',
    /(?<!\p{L})[ĺŕ]|[ĺŕ](?!\p{L})|[ĺŕ][aeiou]|ď[nst]|ff[čň]/giu,
  ),
  hu: latin('windows-1250', 'áéíóöőúüű'),
  ro: latin('windows-1250', 'ăâîşţ'),
  sl: SOUTH_SLAVIC,
  hr: SOUTH_SLAVIC,
  bs: SOUTH_SLAVIC,
  tr: latin('windows-1254', 'çğıöşüâîûİ'),
  lt: latin('windows-1257', 'ąčęėįšųūž'),
  lv: latin('windows-1257', 'āčēģīķļņšūž'),
  et: latin('windows-1257', 'äõöüšž'),
  ru: CYRILLIC,
  uk: CYRILLIC,
  be: CYRILLIC,
  bg: CYRILLIC,
  mk: CYRILLIC,
  sr: CYRILLIC,
  el: script('windows-1253', 'Greek'),
  he: script('windows-1255', 'Hebrew'),
  ar: ARABIC,
  fa: ARABIC,
  th: script('windows-874', 'Thai'),
  ja: script('shift_jis', 'Han', 'Hiragana', 'Katakana'),
  ko: script(KOREAN, 'Hangul', 'Han'),
  zh: script('gb18030', 'Han'),
}
const TRADITIONAL_CHINESE = script('big5', 'Han')

const writingOf = (language: string): Writing | undefined =>
  /^zh.*(?:Hant|TW|HK)/.test(language) ? TRADITIONAL_CHINESE : WRITINGS[language.slice(0, 2)]

/** So many letters tell whose they are. */
const ENOUGH = 10_000

/**
 * Everyday words of Western Europe that are none in the languages above: a short table in Spanish may
 * have no more letters than a Polish one could have, too.
 */
const WESTERN_WORDS =
  /(?<!\p{L})(?:que|muy|porque|más|sí|años?|qué|está|también|che|non|della|sono|molto|sì|più|perché|però|può|già|così|città|qualità|vous|pour|avec|très|été|déjà|où|être|même|não|uma|você|são|muito|três|mãe|het|een|niet|voor|één|café|och|att|jag|inte|för|är|på|från|två|og|jeg|ikke|også|være|får|før)(?![\p{L}\x80-\x9f])/giu

const BEYOND_ASCII = /[^\0-\x7f]/g
const ANY_LETTER = /\p{L}/u
const IN_LATIN_WORD = /[A-Za-z]/

/**
 * Whether these are words of the language. `usual` is the same text as Windows has it in most of Europe: a
 * letter that it reads the same tells little, as the ü of a Müller in Łódź, and any other must be the language's.
 * One that stands alone tells nothing: in Poland the sign of £5 would be an Ł, in Greece a Portuguese é an ι.
 */
function isWrittenIn({ letters, never, isScript }: Writing, text: string, usual: string): boolean {
  let own = 0
  let others = 0
  let inLatinWords = 0
  let telling = 0
  for (const { 0: letter, index } of text.matchAll(BEYOND_ASCII)) {
    if (own + others > ENOUGH) break
    const beside = text.charAt(index - 1) + text.charAt(index + 1)
    const isOwn = letters.test(letter)
    if (isOwn && isScript && IN_LATIN_WORD.test(beside)) inLatinWords++
    if (isOwn && !(isScript ? letters : ANY_LETTER).test(beside)) continue
    if (isOwn && usual[index] !== letter) telling++
    if (isOwn) own++
    else if (!/[\p{L}\ufffd]/u.test(letter)) continue
    else if (isScript || usual[index] === letter) others++
    else return false
  }
  if (own === 0 || own < others || inLatinWords >= own / 2) return false
  const countOf = (words?: RegExp, of = text) => (words && of.match(words)?.length) || 0
  return isScript === true || telling > countOf(WESTERN_WORDS, usual) + countOf(never)
}

/** By the name that the runtime gives an encoding. */
export const decodeAs = (encoding: string, bytes: Uint8Array): string =>
  encoding === KOREAN ? koreanText(bytes) : new TextDecoder(encoding).decode(bytes)

/** The text of bytes that a program wrote in the encoding of this computer's language, or null. */
export function inOwnEncoding(bytes: Uint8Array, usual: string): string | null {
  for (const language of computerLanguages()) {
    const writing = writingOf(language)
    const text = writing && decodeAs(writing.encoding, bytes)
    if (text && isWrittenIn(writing, text, usual)) return text
  }
  return null
}

/** Whether a word of the computer's language may have each letter beyond a to z. */
export const areOwnLetters = (text: string): boolean =>
  computerLanguages().some((language) => {
    const writing = writingOf(language)
    const letters = text.match(BEYOND_ASCII)?.filter((sign) => ANY_LETTER.test(sign)) ?? []
    return writing !== undefined && letters.every((letter) => writing.letters.test(letter))
  })
