import type { PrintedLine } from '../printed-lines'

/** Of Chinese and Japanese. */
export const LETTER = String.raw`[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}ー々、，。・]`
/** Brackets, colons and the like that are as wide as a letter. */
export const WIDE_SIGN = String.raw`[\u3001-\u303f\uff01-\uff60]`
/** Chinese and Japanese have no blanks between words, so a line ends anywhere, also beside `12` or `PC`. */
const UNSPACED = new RegExp(`${LETTER}$|${WIDE_SIGN}$|^${LETTER}|^${WIDE_SIGN}`, 'u')
/** These end a line behind a word. */
export const WHOLE_WORDS = /^[\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]{2}$/u
const ASIAN =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u
/** Looking for scripts takes ten times as long, and most texts have no sign beyond these. */
export const BEYOND_LATIN = /[\u0e00-\u1fff\u2e80-\uffff]/
export const isAsian = (text: string): boolean => BEYOND_LATIN.test(text) && ASIAN.test(text)

/** Of a letter's size: what a Latin letter takes, or one of Thai. */
const LATIN = 0.6

const NOT_PARTED = /^[\p{Script=Latin}\p{N}\p{M}.,%@:/-]*/u
/** No line ends with these. */
const OPENING = /^[「『（“《【〈([]*/
/** Nor does one begin with these: the letter before them had no room, either. Some programs part nothing beside “”. */
const FOLLOWING = /^.(?:[ーッャュョァィゥェォっゃゅょぁぃぅぇぉ、。，．！？）」』]|[“”].?)+/

/** How much room a line's first word takes that can't be parted. */
export function roomOfFirst({ text, size }: PrintedLine): number {
  const opening = OPENING.exec(text)![0].length
  const start = text.slice(opening, opening + LONGEST_WORD)
  const word = WHOLE_WORDS.test(start.slice(0, 2)) ? firstWhole(start) : NOT_PARTED.exec(start)![0]
  const following = (FOLLOWING.exec(start)?.[0].length ?? 1) - 1
  return size * (opening + following + LATIN * word.replace(/\p{M}/gu, '').length)
}

/** In letters: many programs part no compound that begins with such a word, as "children", ลูกหลาน. */
const SHORT = 3

function firstWhole(line: string): string {
  const [first = '', next = ''] = Array.from(asianWords(line), ({ segment }) => segment)
  return first.replace(/\p{M}/gu, '').length > SHORT ? first : first + next.trim()
}

const LONGEST_WORD = 40
let words: Intl.Segmenter | undefined

/** Those of Chinese, Japanese, Thai and its like: it knows all of them at once. */
export function asianWords(text: string): Intl.Segments {
  words ??= new Intl.Segmenter('th', { granularity: 'word' })
  return words.segment(text)
}

/** Whether no blank is missing where one line of text goes on in the next. */
export function isUnspaced(above: string, line: string): boolean {
  const [last, first] = [above.slice(-1), line.slice(0, 1)]
  return UNSPACED.test(last) || UNSPACED.test(first) || isWordsEnd(above, line)
}

/** Whether both are Thai or alike. */
export const isWordsEnd = (above: string, line: string): boolean =>
  WHOLE_WORDS.test(above.slice(-1) + line.slice(0, 1))

/** With a letter that the next one may be parted from. */
const BEGINS_ANYWHERE = new RegExp(`${OPENING.source}${LETTER}`, 'u')

/**
 * How much room the first word of `line` would take behind the line above it, its blank with it. `letters` is for
 * languages whose lines end anywhere.
 */
export function roomOfNext(above: PrintedLine, line: PrintedLine, letters: number): number {
  if (isUnspaced(above.text, line.text) || WHOLE_WORDS.test(line.text.slice(0, 2)))
    return roomOfFirst(line) + (BEGINS_ANYWHERE.test(line.text) ? letters * line.size : 0)
  const [word = ''] = line.text.split(' ', 1)
  return ((line.end - line.x) * (word.length + 1)) / line.text.length
}

/** With which a line begins, where the one above it ends within a word. */
export function restOfWord(above: string, line: string): string {
  const [start, end] = [above.slice(-LONGEST_WORD), line.slice(0, LONGEST_WORD)]
  if (!isUnspaced(above, line)) return /^\S*/.exec(line)![0]
  const { segment, index } = asianWords(start + end).containing(start.length)!
  return index < start.length ? segment.slice(start.length - index) : ''
}
