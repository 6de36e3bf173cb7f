import { knownShapes, type Outlines } from './known-shapes'
import { difference, type LetterShape } from './letter-shapes'

/** What a font draws, and what it says that this is. */
export interface Glyph {
  code: number
  told: string
  shape: LetterShape
}

/** How far a glyph looks from a letter that it may stand for. */
interface Guess {
  glyph: Glyph
  letter: string
  by: number
}

/** Any other letter than the one told, as long as a font isn't surely of another alphabet. */
const OTHER = 0.15
/** A letter that few languages have. */
const RARE = 0.3
const RARELY =
  /[ĈĉĊċĔĕĜĝĠġĤĥĦħĨĩĬĭĲĳĴĵĸĿŀŉŊŋŌōŎŏŔŕŜŝŢţŤŦŧŨũŬŭŴŵŶŷſЀЃЌЍЅѐѓќѝѕЂЋ‡‰‖‗‛≤≥£-©ª¬®¯±²³´¶·¸¹º¼½¾]/
/** With its strokes at both ends, an I looks like an ň, and П like Л. */
const CAPITAL_I = 0.6
const EL = 0.07

/** The newer signs of money have no known shape: a glyph is one where it looks this far from all others. */
const MONEY = [...'₽₴₺₹₸']
export const UNLIKE = 0.45

const ALPHABETS = [/[\u0100-\u024f]/, /[\u0370-\u03ff]/, /[\u0400-\u04ff]/] as const
const BEYOND_ASCII = /[\u0100-\u04ff]/

const sum = (guesses: Iterable<Guess>): number => [...guesses].reduce((all, { by }) => all + by, 0)
const median = (numbers: readonly number[]): number =>
  numbers.toSorted((a, b) => a - b)[numbers.length >> 1]!

function doubtOf(letter: string, told: string): number {
  if (letter === told) return RARELY.test(letter) ? OTHER : 0
  const isForI = told === 'I' && ALPHABETS[0].test(letter)
  return (
    (RARELY.test(letter) ? RARE : 0) + (isForI ? CAPITAL_I : 0) + (/[Лл]/.test(letter) ? EL : 0)
  )
}

/** The likeliest letters, one for each glyph. */
function likeliest(guesses: readonly Guess[]): Map<Glyph, Guess> {
  const letters = new Map<Glyph, Guess>()
  const taken = new Set<string>()
  for (const guess of guesses.toSorted((a, b) => a.by - b.by)) {
    if (letters.has(guess.glyph) || taken.has(guess.letter)) continue
    letters.set(guess.glyph, guess)
    taken.add(guess.letter)
  }
  return letters
}

/** What each glyph may stand for. Fonts are wider and higher than each other: the likeliest letters tell. */
function guessesFor(
  glyphs: readonly Glyph[],
  known: ReadonlyMap<string, LetterShape>,
  mayBe: (letter: string, glyph: Glyph) => boolean,
): Guess[] {
  const pairs = glyphs.flatMap((glyph) =>
    [...known]
      .filter(([letter]) => mayBe(letter, glyph))
      .map(([letter, shape]) => ({ glyph, letter, shape })),
  )
  const guesses = (wide: number, high: number, other: number) =>
    pairs.map(({ glyph, letter, shape: { filled, width, bottom, top } }) => {
      const shape = { filled, width: width * wide, bottom: bottom * high, top: top * high }
      const doubt = doubtOf(letter, glyph.told) + (letter === glyph.told ? 0 : other)
      return { glyph, letter, by: difference(glyph.shape, shape) + doubt }
    })
  const first = [...likeliest(guesses(1, 1, OTHER)).values()]
  const best = first.slice(0, Math.ceil(first.length / 2))
  const ratio = (of: (shape: LetterShape) => number) =>
    best.length > 1
      ? median(best.map(({ glyph, letter }) => of(glyph.shape) / of(known.get(letter)!)))
      : 1
  const money = glyphs.flatMap((glyph) =>
    MONEY.filter((sign) => mayBe(sign, glyph)).map((letter) => ({ glyph, letter, by: UNLIKE })),
  )
  return [
    ...guesses(
      ratio(({ width }) => width),
      ratio(({ top }) => top),
      0,
    ),
    ...money,
  ]
}

export interface Reading {
  letters: ReadonlyMap<Glyph, Guess>
  /** How far its glyphs look from them. */
  mean: number
}

/**
 * The letters that a font's glyphs look like, of those that each may be. `sure` are others of the same font. No text
 * is drawn in several alphabets beside ours.
 */
export async function lettersByLooks(
  font: string,
  glyphs: readonly Glyph[],
  sure: ReadonlySet<string>,
  mayBe: (letter: string, glyph: Glyph) => boolean,
  outlinesOf: (font: Uint8Array) => Outlines,
): Promise<Reading> {
  const known = await knownShapes(font, outlinesOf)
  const guesses = guessesFor(
    glyphs,
    known,
    (letter, glyph) => !sure.has(letter) && mayBe(letter, glyph),
  )
  const among = (alphabet: RegExp, other: number): Reading => {
    const own = guesses
      .filter(({ letter }) => !BEYOND_ASCII.test(letter) || alphabet.test(letter))
      .map((guess) =>
        guess.letter === guess.glyph.told ? guess : { ...guess, by: guess.by + other },
      )
    const letters = likeliest(own)
    const missing = glyphs.length - letters.size
    return { letters, mean: (sum(letters.values()) + missing) / glyphs.length }
  }
  const [latin, ...others] = ALPHABETS
  let best = among(latin, OTHER)
  for (const alphabet of others) {
    const reading = among(alphabet, OTHER)
    if (reading.mean < best.mean) best = among(alphabet, 0)
  }
  return best
}
