import { expect, test } from 'vitest'
import { sentenceAround } from './sentence'

const LETTERS = ['a', 'e', 'M', 'n', 'r', 't', 'ü']
/** All of two to four of these letters, and some that end with other signs. */
const WORDS = [1, 2, 3].reduce<string[][]>(
  (words) => [...words, words.at(-1)!.flatMap((word) => LETTERS.map((letter) => word + letter))],
  [LETTERS],
)
const SHORT = ['Mr', 'Mrs', 'Dr', 'Prof', 'St', 'Hr', 'Mme', 'e.g', 'z.B', 'J', 'No 3', 'Feb']
const MARK = 'Mark the tasks (all of them) by 5 p.m. on Monday.'

test('a sentence is the same whatever stands around it', () => {
  const around = (line: string) => {
    const start = line.indexOf('Mark')
    const { before, after } = sentenceAround(line, start, start + 4)
    return `${before}Mark${after}`
  }
  const ends = [...WORDS.slice(1).flat(), 'in May', 'in 2024', 'no', 'said “no', 'of it)', 'wait..']
  const missed = ends.filter((end) => around(`We talk ${end}. ${MARK} ${end}. We do.`) !== MARK)
  // Of all these, the short forms that belong to the name behind them.
  expect([...new Set(missed.map((end) => end.toLowerCase()))].sort()).toEqual([
    ...['mm', 'mme', 'mr', 'nr'],
  ])
  for (const sign of ['!', '?', '…', '.”', '.**', '!)'])
    expect(around(`So it is${sign} ${MARK} And so on.`)).toBe(MARK)
  for (const short of SHORT)
    expect(around(`We met ${short}. Mark today. He left.`)).toBe(`We met ${short}. Mark today.`)
})
