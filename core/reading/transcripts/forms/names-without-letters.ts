import { withPlainDigits } from '../../../base/digits'
import { withoutMarks } from '../lines/marks'
import { takingTurns } from '../lines/named-line'
import { AHEAD, usualTurns } from '../lines/turn'

/** Stands before such a name, so that it counts as one. Nobody writes that. */
const LETTER = 'Ꙫ'

/** `#4: words`, `0:05 2: words`, `?: words`; the mark of what is bold may stand around it. */
const NUMBER = new RegExp(
  `(?<=^\\p{Co}*${AHEAD}?)(?:#?\\p{Nd}{1,2}|\\?{1,3})(?=\\p{Co}*\\s?(?::\\p{Co}*\\s|：))`,
  'u',
)
/** Around names, and what stays of it */
const AROUND: [sign: RegExp, name: string][] = [
  // `🎤 Ana: words`
  [/^(?:\p{Extended_Pictographic}\ufe0f?\u200d?)+\s*(?=\p{L}[^:：]{0,60}[:：])/u, ''],
  // `"Ana": words`
  [/^["“”„«]([^"“”„«»:：]{1,60})["“”»](?=\s?[:：])/u, '$1'],
]

const FEWEST = 3

const numberOf = (name = ''): number => Number(withPlainDigits(name))

const withBareNames = (written: readonly string[]): readonly string[] =>
  AROUND.reduce(
    (lines, [sign, name]) =>
      lines.filter((line) => sign.test(line)).length < FEWEST
        ? lines
        : lines.map((line) => line.replace(sign, name)),
    written,
  )

/**
 * Seats of a focus group speak as `2` and `4` beside `M`, and somebody whom the typist didn't know as `?`. What is
 * counted, as "1: price", "2: time", stands in one row instead.
 */
export function withLettersInNames(written: readonly string[]): readonly string[] {
  const lines = withBareNames(written)
  const numbers = lines.map((line) => NUMBER.exec(line)?.[0] ?? null)
  const found = numbers.filter((number) => number !== null)
  const again = takingTurns(found)
  if (
    found.length < FEWEST ||
    again.size === 0 ||
    usualTurns(lines.map(withoutMarks)).size < FEWEST
  )
    return lines
  const inRow = found.filter(
    (number, at) => numberOf(number) === numberOf(found[at - 1]) + 1,
  ).length
  return inRow * 2 > found.length ? lines : lines.map((line) => line.replace(NUMBER, `${LETTER}$&`))
}

export const withoutLetters = (text: string): string => text.replaceAll(LETTER, '')
