import { ARABIC, isBlank, isJoiner, isUntold, type Sign } from './drawn-signs'
import type { SeenLine } from './seen-lines'

/** Fonts draw a letter in no more. */
const MOST_PARTS = 8
/** Without blanks, as in yes/no. */
const STANDS_BETWEEN = /[-–—/.,:،؛؟·…"'“”„‘’()[\]{}«»‹›]/
/** Of such signs in a row. */
const MOST_WIDENING = 50
/** For once elsewhere, a figure must widen words more often. */
const SELDOM = 10

/** Drawn twice, one partly over the other, which no text is. */
const isDoubled = (sign: Sign, other: Sign | undefined): boolean =>
  other?.text === sign.text && other.at === sign.at + 1 && sign.end - other.x > sign.size / 70

/** Of the text's size: blanks that differ by less are the same. */
const LEAST = 0.005

/** Of the text's size: most letters are wider. */
const NARROWEST = 0.15

/** Of the text's size: a figure with as much free on both sides is a word of its own, where the file has no blanks. */
const FREE = 0.15

/** Of the text's size: no sign that is meant is as narrow, though it may be the only one of its page. */
const THINNEST = 0.1

const isThin = (sign: Sign): boolean =>
  roomOf(sign) > LEAST && roomOf(sign) < THINNEST && !/[\p{L}\p{N}]/u.test(sign.text)

const isQuoteSign = ({ text }: Sign): boolean => text === '"'

const roomOf = ({ x, end, size }: Sign): number => (end - x) / size

/** Of the other blanks of its line: a font has only one. */
const NARROW = 0.8
const ENOUGH = 2

/** Whether a sign that is called a blank is none, since those drawn with it are wider. */
const isNarrowBlank = (sign: Sign, signs: readonly Sign[]): boolean =>
  signs.filter(
    (other) =>
      isBlank(other) && other.block === sign.block && roomOf(sign) < NARROW * roomOf(other),
  ).length >= ENOUGH

const middleOf = (values: number[]): number =>
  values.sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? 0

/**
 * What makes a word wider in a justified line is drawn as a sign, which may be called any letter, figure or blank:
 * one that stands nowhere but between Arabic letters, or in two that lie above each other.
 */
export function withoutWidening(lines: SeenLine[]): SeenLine[] {
  const nameOf = ({ text, x, end, size }: Sign) => `${text} ${Math.round((50 * (end - x)) / size)}`
  const isBetween = (signs: readonly Sign[], at: number): boolean => {
    const isLike = (place: number) =>
      signs[place]?.text === signs[at]!.text && Math.abs(place - at) < MOST_WIDENING
    let [first, last] = [at - 1, at + 1]
    while (isLike(first)) first--
    while (isLike(last)) last++
    const [before, next] = [signs[first], signs[last]]
    if (!before || !next || !ARABIC.test(before.text) || !ARABIC.test(next.text)) return false
    const { text, size } = signs[at]!
    const free = Math.min(signs[first + 1]!.x - before.end, next.x - signs[last - 1]!.end)
    if (/\p{N}/u.test(text) && free > FREE * size) return false
    return Math.abs(next.at - before.at) < MOST_PARTS + last - first
  }
  const isOverAnother = (signs: readonly Sign[], at: number): boolean =>
    isBetween(signs, at) &&
    (isDoubled(signs[at]!, signs[at + 1]) || (at > 0 && isDoubled(signs[at - 1]!, signs[at]!)))
  const isLongRow = (signs: readonly Sign[], at: number): boolean =>
    isBetween(signs, at) && [1, 2, 3].every((step) => signs[at + step]?.text === signs[at]!.text)
  const known = new Set<string>()
  const likely = new Map<string, number>()
  const typedBlanks: number[] = []
  const wideningBlanks: number[] = []
  /** The letters and figures of other languages that were drawn in one go: what belongs to them widens nothing. */
  const others = new Map<number, Set<string>>()
  for (const { signs } of lines)
    for (const [at, sign] of signs.entries()) {
      if (ARABIC.test(sign.text) || isJoiner(sign)) continue
      if (isBlank(sign)) {
        ;(isOverAnother(signs, at) ? wideningBlanks : typedBlanks).push(roomOf(sign))
        continue
      }
      if (/[\p{L}\p{N}]/u.test(sign.text))
        others.set(sign.block, (others.get(sign.block) ?? new Set()).add(sign.text))
      const name = nameOf(sign)
      if (isOverAnother(signs, at) || isLongRow(signs, at)) known.add(name)
      const isLikely = !STANDS_BETWEEN.test(sign.text) && isBetween(signs, at)
      likely.set(name, (likely.get(name) ?? 0) + (isLikely ? 1 : -SELDOM))
    }
  const [typed = 0, widening = 0] = [typedBlanks, wideningBlanks].map(middleOf)
  const apart = Math.abs(typed - widening)
  /** A single one may have a width of its own. */
  const isAsWide = (blank: Sign): boolean =>
    widening > 0 &&
    apart > LEAST &&
    Math.abs(roomOf(blank) - widening) < apart / 2 &&
    roomOf(blank) > widening - LEAST
  /** In a file that has blanks, a line feed is none. */
  const hasBlanks = lines.some(({ signs }) => signs.some(({ text }) => text === ' '))
  const isWithinWord = (signs: readonly Sign[], at: number): boolean =>
    /^[\t-\r]$/.test(signs[at]!.text) && isBetween(signs, at)
  /** A quote has two. */
  const hasOneQuoteSign = lines.flatMap(({ signs }) => signs.filter(isQuoteSign)).length === 1
  const isWidening = (signs: readonly Sign[], at: number): boolean => {
    const sign = signs[at]!
    if (sign.text === 'ـ') return true
    if (isQuoteSign(sign) && hasOneQuoteSign && isBetween(signs, at)) return true
    if (isBlank(sign))
      return (
        isOverAnother(signs, at) ||
        (isBetween(signs, at) && isNarrowBlank(sign, signs)) ||
        (isAsWide(sign) && isBetween(signs, at)) ||
        (hasBlanks && sign.text !== ' ' && isWithinWord(signs, at))
      )
    if (isThin(sign) && isBetween(signs, at)) return true
    const beside = others.get(sign.block)
    const isAlone = beside?.size === 1 && beside.has(sign.text)
    // In some fonts, letters are as narrow.
    if (isAlone && roomOf(sign) > LEAST && roomOf(sign) < NARROWEST) return true
    if (isBetween(signs, at)) {
      const areOneText = signs[at - 1]?.block === sign.block && signs[at + 1]?.block === sign.block
      if (areOneText && /\p{Script=Latin}/u.test(sign.text)) return true
    } else {
      const isLetter = beside?.has(sign.text) && !isAlone
      // Fonts also call such a sign a full stop.
      const isStop = /^[.,:]$/.test(sign.text) && !isDoubled(sign, signs[at + 1])
      if (isLetter || (isStop && !(at > 0 && isDoubled(signs[at - 1]!, sign)))) return false
    }
    // One that its font doesn't tell may be a letter: لا stands between others in most words.
    if (isUntold(sign) && !known.has(nameOf(sign))) return false
    // A single figure or letter there may be meant.
    const enough = /[\p{L}\p{N}]/u.test(sign.text) ? 2 : 1
    return known.has(nameOf(sign)) || (likely.get(nameOf(sign)) ?? 0) >= enough
  }
  return lines.map((line) => {
    const signs: Sign[] = []
    for (const [at, sign] of line.signs.entries()) {
      const before = signs.at(-1)
      if (before && isWidening(line.signs, at))
        signs[signs.length - 1] = { ...before, end: sign.end }
      else signs.push(sign)
    }
    return { ...line, signs }
  })
}
