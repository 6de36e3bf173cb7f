/*
 * Gives `heldBefore` lists of texts, the earliest first, and checks which one it returns. The
 * first test adds one word to either of two random texts and expects that text back; the others
 * fix single cases by hand.
 */
import { expect, test } from 'vitest'
import { Random, WORDS } from '../../scripts/endurance/random'
import { heldBefore } from './held-before'

test.each([' ', ''])(
  'who adds a word had read the text that it stands in, with “%s” between words',
  (gap) => {
    // With no gap, `WORD` counts each of these signs by itself, so six of them weigh as much as
    // six words.
    const signs = [...'日本語文字言葉人時間分年月火水木金土山川田中大小']
    for (let seed = 1; seed <= 2000; seed++) {
      const random = new Random(seed)
      const words = (count: number) =>
        Array.from({ length: count }, () => random.pick(gap ? WORDS : signs))
      const begun = [1, 2, 3].map(() => words(6))
      const at = random.below(3)
      const line = begun[at]!
      // At most 4, so that taking out two of six words always finds both.
      const place = random.below(5)
      const saved = begun.toSpliced(
        at,
        1,
        ...random.pick([
          [line.toSpliced(place, 0, ...words(3))],
          [line.toSpliced(place, 2)],
          [line, words(6)],
          [words(6)],
          [],
        ]),
      )
      const write = (lines: string[][]) => lines.map((line) => `${line.join(gap)}\n`).join('')
      const held = [begun, saved].map(write)
      for (const [from, lines] of [begun, saved].entries()) {
        const to = random.below(lines.length)
        const added = lines.with(
          to,
          lines[to]!.toSpliced(random.below(7), 0, gap ? 'theirs' : '私'),
        )
        expect(heldBefore(write(added), held), `${held.join('---\n')}---\n${write(added)}`).toBe(
          held[from],
        )
      }
    }
  },
)

test('a text in which the app has named the lines comes from the one that was saved', () => {
  const held = ['- Why?\n', '- How many \n- Why?\n']
  const named = '- How many <!-- rq-many -->\n- Why? <!-- rq-why -->\n'
  expect(heldBefore(named, held)).toBe(held[1])
})

test('a blank at a line’s end makes no text older', () => {
  // The first two say the same without blanks at line ends, so only the later is compared; `one`
  // isn't a line of the third, which rules that out.
  const held = ['one\n\ntwo\n', 'one \n\ntwo\n', 'one and more\n\ntwo\n']
  expect(heldBefore('one\n\ntheirs\n', held)).toBe(held[1])
})

test('who only takes a line out had read the text in which another was cut', () => {
  const held = ['one here\ntwo there\nthree\n', 'one here\nthree\n']
  // No line tells here, so `wentOn` decides: nothing was brought, and 0 is more than minus the two
  // words cut.
  expect(heldBefore('three\n', held)).toBe(held[1])
  // What was cut is still in the older one.
  expect(heldBefore('two there\nthree\n', held)).toBe(held[0])
  // Nor does it tell anything of a line that was shortened.
  expect(heldBefore('one\n', ['one\ntwo and more\n', 'one\ntwo\n'])).toBe('one\ntwo and more\n')
})
